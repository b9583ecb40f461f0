/*
 * Builds both discs hidden in the constructor, attaches them in Created, and from then on changes
 * them only through Show. Callers pass the complete state each time, and a disc is animated only
 * if its visibility differs from what was asked for.
 */
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Two marks at the lower edge of a player's picture: one for the dealer, and one for the player who has made a suit trump.</summary>
public sealed class RoleMarks : Component
{
    private const float Size = 30;

    private readonly Sprite suit = new();
    private readonly UiItem dealer;
    private readonly UiItem maker;

    public RoleMarks()
    {
        var letter = Label(
            TextStyle.Button with { Size = 17, Weight = FontWeight.ExtraBold, Color = Theme.Ink }, "view.maingame.dealer.letter", Align.Centre);
        dealer = Disc("dealer", -1, letter.Filling().Object);
        maker = Disc("maker", 1, new SceneObject("suit").Filling(6).Add(suit).Object);
    }

    /// <summary>The suit that the player has made trump; the default for none.</summary>
    public CardSuit Trump { get; private set; }

    /// <summary>
    /// Read from the disc itself, so there is no separate flag to keep in step.
    /// </summary>
    public bool IsDealer => dealer.Visible;

    public void Show(bool isDealer, CardSuit trump)
    {
        Trump = trump;
        // Without a trump the old artwork stays, so the disc still carries its suit while it
        // shrinks away.
        if (trump != CardSuit.DEFAULT)
            suit.Artwork = Artworks.Of(trump, CardFaceSet.Classic.ColoursOf(trump).Ink);
        Show(dealer, isDealer);
        Show(maker, trump != CardSuit.DEFAULT);
    }

    protected override void Created() => Object.With(dealer, maker);

    private static void Show(UiItem disc, bool visible)
    {
        // Repeating the same state must not start the animation again.
        if (disc.Visible != visible)
            disc.SetVisibility(visible);
    }

    /// <summary>
    /// The side is -1 for left or 1 for right, which puts the centre at -33 or 33.
    /// </summary>
    private static UiItem Disc(string name, int side, SceneObject content)
    {
        var disc = new SceneObject(name) { Size = new(Size), Offset = new(side * 33, -17) }.With(content);
        disc.Add(new Box { Fill = Theme.Paper, Radius = Size / 2, BorderWidth = 2, BorderColor = Theme.Accent, Shadow = Shadow.Soft });
        var item = disc.Add(new UiItem { UiAnimation = UiAnimation.Scale().Lasting(0.25f, Ease.OutBack) });
        item.SetInstantVisibility(false);
        return item;
    }
}
