using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Layouts;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>Three empty places in the middle of the table, for the cards to pass. An arrow points to the player who will get them.</summary>
internal sealed class PassTray(TablePlayers players) : Component
{
    private const float Scale = TableOfFour.TrickScale;

    /// <summary>The distance from card to card, as a part of the card's width.</summary>
    private const float Step = 1.12f;

    /// <summary>The region of the cards to pass, which lie on these places.</summary>
    public static readonly RegionData Region = new(
        "pass_self",
        RegionData.Between(0.36f, 0.48f, 0.64f, 0.69f),
        // Tab comes to the hand first.
        new LinearLayout { Spacing = Step, Scale = Scale, Places = 3, StartZOrder = 52 },
        Behaviour: "basic");

    private static readonly Vector2 PlaceSize = new Vector2(CardFaces.Width, CardFaces.Height)
        * (Scale * TableOfFour.Description.CardHeight * Canvas.ReferenceSize.Y / CardFaces.Height);

    private readonly IconPicture arrow = Icon(Icons.Next, size: 64);
    private readonly UiItem item = new() { UiAnimation = UiAnimation.Fade(0.2f) };

    /// <param name="receiver">The player who will get the cards.</param>
    /// <param name="side">The direction to the receiver's seat.</param>
    public void Show(uint receiver, Vector2 side)
    {
        arrow.Color = players.ColorOf(receiver);
        arrow.Object.Rotation = float.RadiansToDegrees(MathF.Atan2(side.Y, side.X));
        arrow.Object.Offset = side * ((PlaceSize * new Vector2(1 + (2 * Step), 1) / 2) + new Vector2(36));
        item.SetVisibility(true);
    }

    public void Hide()
    {
        if (item.Visible)
            item.SetVisibility(false);
    }

    protected override void Created()
    {
        Object.AnchorMin = Object.AnchorMax = Region.Rect.Centre;
        arrow.LineWidth = 3.5f;
        Object.With([arrow.Object, .. Enumerable.Range(-1, HeartsRules.CardsToPass).Select(Place)]);
        Object.Add(item).SetInstantVisibility(false);
    }

    private static SceneObject Place(int index)
    {
        var place = new SceneObject("place") { Size = PlaceSize, Offset = new(index * Step * PlaceSize.X, 0) };
        place.Add(new Box { Fill = Theme.Plate.Fade(0.25f), Radius = 8, BorderWidth = 2, BorderColor = Theme.TextOnTable.Fade(0.5f) });
        return place;
    }
}
