using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The suit that beats or hurts most at this table, inlaid in the middle of the cloth.</summary>
public sealed class TableEmblem : Component
{
    private const float Size = 190;
    private const double FadeSeconds = 0.4;

    private readonly Sprite picture = new();

    /// <summary>What is seen or about to be.</summary>
    public CardSuit Suit { get; private set; }

    /// <summary>Shows a suit, or plain cloth for none.</summary>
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
