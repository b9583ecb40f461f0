/*
 * Builds two pages of running tweens. Eases makes a cell for each value of Ease, where a Curve
 * draws the function and two tweens move a dot over the same square. Cards gives nine cards a
 * sequence each, with staggered starts. The tweens are only started here and the loop advances
 * them, so a page's Seconds decide which moment its picture shows.
 */
using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>The eases with a dot that rides along each, and the tweens that cards are moved with.</summary>
internal sealed class MotionPages : IGalleryPages
{
    /// <summary>
    /// At 0.75 s, card 3 has just landed (0.24 s delay and 0.5 s glide), while cards 4 to 8 are
    /// still on their way.
    /// </summary>
    public IEnumerable<GalleryPage> Pages =>
    [
        new("motion/eases", Eases) { Seconds = 0.7 },
        new("motion/cards", Cards) { Seconds = 0.75 },
    ];

    private static void Eases(SceneObject root)
    {
        var page = new SceneObject("eases", root).Fill();
        page.Add(new Box { Fill = Theme.Night });
        // Four rows fill the window's height of 720: 4 * 155 + 3 * 12 + 2 * 32.
        page.Add(new Grid { Padding = 32, Columns = 9, Spacing = 12, CellHeight = 155, Stretch = true });
        foreach (var ease in Enum.GetValues<Ease>())
        {
            var cell = new SceneObject($"{ease}", page);
            cell.Add(new Box { Fill = Theme.Panel, Radius = 14 });
            var name = new SceneObject("name", cell).Fill(8);
            name.Add(new Label { Text = $"{ease}", Style = TextStyle.Note, Align = Align.Lower });
            var curve = new SceneObject("curve", cell) { Size = new(60), Offset = new(0, 12) };
            curve.Add(new Curve(ease) { Color = Theme.TextQuiet });

            var dot = new SceneObject("dot", curve) { Size = new(12), Position = new(-30, -30) };
            dot.Add(new Box { Fill = Theme.Accent, Radius = 6 });
            // Linear across and eased upwards over the same second, the dot stays on the drawn
            // curve. Its way from -30 to 30 must match the curve's size of 60.
            Tween.To(dot, Property.X, 30, 1).With(Ease.Linear).BackAndForth();
            Tween.To(dot, Property.Y, 30, 1).With(ease).BackAndForth();
        }
    }

    /// <summary>A hand dealt from the corner, card after card, in the middle of its way.</summary>
    private static void Cards(SceneObject root)
    {
        var table = new SceneObject("table", root).Fill();
        table.Add(new Box { Fill = Theme.Felt });
        for (var i = 0; i < 9; i++)
        {
            var card = new SceneObject("card", table) { Size = new(110, 154), Rotation = 200 };
            card.Add(new Box { Fill = Theme.Paper, Radius = 10, Shadow = Shadow.Soft });
            new SceneObject("mark", card) { Size = new(60) }.Add(new Box { Fill = i % 2 == 0 ? Theme.Warn : Theme.Ink, Radius = 30 });
            // The places form an arc: card 0 goes to (-312, -104), card 4 to (0, -40) and card 8
            // to (312, -104).
            var place = new Vector2((i - 4) * 78, -40 - ((i - 4) * (i - 4) * 4));
            new Sequence()
                .Append(card.GlideTo(place, 0.5).From(new(520, 260)))
                .Join(card.TurnTo((4 - i) * 4, 0.5))
                .Append(card.ScaleTo(1.08f, 0.1).BackAndForth(2))
                .After(i * 0.08);
        }
    }

    private sealed class Curve(Ease ease) : Graphic
    {
        protected internal override void Draw(Painter painter, SKRect box)
        {
            using var builder = new SKPathBuilder();
            builder.MoveTo(box.Left, box.Bottom);
            // Skia's y grows downwards, so the value is taken off the bottom. An ease that passes
            // 1 is drawn above the box.
            for (var i = 1; i <= 100; i++)
                builder.LineTo(box.Left + (box.Width * i / 100), box.Bottom - (box.Height * (float)ease.At(i / 100.0)));
            using var path = builder.Detach();
            painter.Canvas.DrawPath(path, painter.Stroke(Color, 2));
        }
    }
}
