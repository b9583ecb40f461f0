/*
 * Polls a callback for pairs of title and text, and draws each pair as a box in a column. Open
 * puts the panel on an object of its own; once created, it calls Show directly and then on a
 * timer. Show remembers the last pairs, and rebuilds the boxes only when they differ.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>Shows developers how their connections are doing, in front of everything and out of the pointer's way.</summary>
internal sealed class KcpDebugPanel(Func<IEnumerable<(string Title, string Lines)>> describe) : Component
{
    private readonly List<(string Title, string Lines)> shown = [];

    public static KcpDebugPanel Open(SceneObject screen, Func<IEnumerable<(string Title, string Lines)>> describe) =>
        new SceneObject("network", screen)
        {
            AnchorMin = Vector2.UnitY,
            AnchorMax = Vector2.UnitY,
            Pivot = Vector2.UnitY,
            Offset = new Vector2(5, 0),
            Size = new Vector2(300, 300),
            Order = int.MaxValue,
            LetsPressesThrough = true,
            SurvivesSceneChange = true,
        }.Add(new KcpDebugPanel(describe));

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 4, Stretch = true, Alignment = Align.UpperLeft });
        Show();
        Every(0.25, Show);
    }

    private void Show()
    {
        // Copied once, because the pairs are read several times below, and a lazy sequence would
        // run again each time.
        var boxes = describe().ToArray();
        // Compares texts and order, so one changed digit rebuilds all boxes.
        if (boxes.SequenceEqual(shown))
            return;
        shown.Clear();
        shown.AddRange(boxes);
        // Takes all children, so anything else placed under this object would vanish at the next
        // change.
        Object.DestroyChildren();
        foreach (var (title, lines) in boxes)
        {
            var box = new SceneObject(title, Object);
            box.Add(new Box { Fill = Theme.Plate, Radius = 8 });
            box.Add(new Column { Padding = 8, Stretch = true });
            new SceneObject("title", box).Add(new Label { Style = TextStyle.Strong }).SetPlain(title);
            new SceneObject("lines", box).Add(new Label { Style = TextStyle.Note }).SetPlain(lines);
        }
    }
}
