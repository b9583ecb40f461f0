using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The most important suit of the game, such as trump, drawn in the middle of the cloth.</summary>
public sealed class TableEmblem : Component
{
    private const float Size = 190;
    private const double FadeSeconds = 0.4;

    private readonly Sprite picture = new();

    /// <summary>The suit that is shown, or is just fading in.</summary>
    public CardSuit Suit { get; private set; }

    /// <summary>Shows a suit; the default leaves the cloth plain.</summary>
    public void Show(CardSuit suit)
    {
        if (suit == Suit)
            return;
        Suit = suit;
        if (suit != CardSuit.DEFAULT)
            picture.Artwork = Artworks.EmblemOf(suit);
        Object.StopTweens();
        Object.FadeTo(suit == CardSuit.DEFAULT ? 0 : 1, FadeSeconds);
    }

    protected override void Created()
    {
        Object.Size = new(Size);
        Object.Opacity = 0;
        Object.Add(picture);
    }
}
