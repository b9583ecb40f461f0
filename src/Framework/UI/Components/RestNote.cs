using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Says above a part of the screen what there is to know of it: to whoever rests the pointer there, and at once to whoever presses.</summary>
/// <param name="explain">Answers which part an element under the pointer belongs to, and what to say of it; null if nothing.</param>
public sealed class RestNote(Func<PointerTarget, (SceneObject Part, string Words)?> explain) : Component, IUpdated
{
    private const double RestSeconds = 0.4;

    /// <summary>Clear of a card that is held up a little.</summary>
    private const float Distance = 14;

    private readonly Label words = Label(TextStyle.Small with { Color = Theme.Text, Weight = FontWeight.SemiBold }).OnOneLine();
    private readonly SceneObject plate = Bar(Theme.Plate.Fade(0.96f), radius: 12, padding: new Insets(14, 7));
    private readonly UiItem item = new() { UiAnimation = UiAnimation.Fade(0.12f) };
    private SceneObject? part;
    private Vector2 place;
    private double since;

    public void Update()
    {
        var pointer = GameLoop.Current.Pointer;
        var hasMoved = pointer.Position != place;
        place = pointer.Position;
        var met = pointer.Hovered.Exists() ? explain(pointer.Hovered) : null;
        // Who has just played a card, and left the pointer there, asks for nothing.
        if (met?.Part != part)
            (part, since) = (met?.Part, hasMoved ? Clock.Time : double.PositiveInfinity);
        else if (hasMoved)
            since = Clock.Time;
        if (met is not { } note)
        {
            if (item.Visible)
                item.SetVisibility(false);
            return;
        }
        // Once it is there, it goes along with the pointer.
        if (item.Visible || pointer.IsDown || Clock.Time - since >= RestSeconds)
            Show(note.Part, note.Words);
    }

    protected override void Created()
    {
        plate.Get<Box>()!.Shadow = Shadow.Soft;
        (plate.AnchorMin, plate.AnchorMax, plate.Pivot) = (Vector2.Zero, Vector2.Zero, Align.Lower);
        plate.Add(item).SetInstantVisibility(false);
        Object.LetsPressesThrough = true;
        Object.Filling().With(plate.With(words));
    }

    private void Show(SceneObject above, string said)
    {
        words.Text = said;
        var top = Object.FromWorld(above.ToWorld(new(above.Area.Centre.X, above.Area.Max.Y)));
        plate.Offset = top - Object.Area.Min + new Vector2(0, Distance);
        if (!item.Visible)
            item.SetVisibility(true);
    }
}
