using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>Shows above a card why it can't be played: at once when the card is pressed, and when the pointer rests on it.</summary>
public sealed class CardNote : Component, IUpdated
{
    private const double RestSeconds = 0.4;

    /// <summary>The distance from the card, which also clears a card that is raised a little.</summary>
    private const float Distance = 14;

    private readonly Label words = Label(TextStyle.Small with { Color = Theme.Text, Weight = FontWeight.SemiBold }).OnOneLine();
    private readonly SceneObject plate = Bar(Theme.Plate.Fade(0.96f), radius: 12, padding: new Insets(14, 7));
    private readonly UiItem item = new() { UiAnimation = UiAnimation.Fade(0.12f) };
    private CardVisual? card;
    private Vector2 place;
    private double since;

    public void Update()
    {
        var pointer = GameLoop.Current.Pointer;
        var hasMoved = pointer.Position != place;
        place = pointer.Position;
        var met = pointer.Hovered is CardVisual { Behaviour.Reason.Length: > 0 } wondered ? wondered : null;
        // If the cards have moved under a still pointer, such as after the player's last move, there is no note.
        if (met != card)
            (card, since) = (met, hasMoved ? Clock.Time : double.PositiveInfinity);
        else if (hasMoved)
            since = Clock.Time;
        if (card is null)
        {
            if (item.Visible)
                item.SetVisibility(false);
            return;
        }
        // A note that is visible already follows the pointer to the next card.
        if (item.Visible || pointer.IsDown || Clock.Time - since >= RestSeconds)
            ShowAbove(card);
    }

    protected override void Created()
    {
        plate.Get<Box>()!.Shadow = Shadow.Soft;
        (plate.AnchorMin, plate.AnchorMax, plate.Pivot) = (Vector2.Zero, Vector2.Zero, Align.Lower);
        plate.Add(item).SetInstantVisibility(false);
        Object.LetsPressesThrough = true;
        Object.Filling().With(plate.With(words));
    }

    private void ShowAbove(CardVisual above)
    {
        words.Text = above.Behaviour.Reason;
        var top = Object.FromWorld(above.Object.ToWorld(new(0, above.Size.Y / 2)));
        plate.Offset = top - Object.Area.Min + new Vector2(0, Distance);
        if (!item.Visible)
            item.SetVisibility(true);
    }
}
