using System.Collections.Immutable;

namespace Tavorin.Zorvik.Cards;

/// <summary>
/// Which cards the preview of a card front shows, suit by suit. <see cref="CardFace.DEFAULT"/> stands for any face.
/// </summary>
public sealed class FrontDisplayData
{
    private FrontDisplayData(Func<CardSuit, IEnumerable<CardFace>> faces) =>
        Order = [.. CardOrders.HeartsSuitOrder.Select(suit => KeyValuePair.Create(suit, faces(suit).ToImmutableArray()))];

    public ImmutableArray<KeyValuePair<CardSuit, ImmutableArray<CardFace>>> Order { get; }

    public int Amount => Order.Sum(suit => suit.Value.Length);

    /// <summary>All 52 cards; the suits run up and down in turns.</summary>
    public static FrontDisplayData WholeDeck { get; } = new(suit =>
        suit is CardSuit.Spades or CardSuit.Diamonds ? CardOrders.AceLow : CardOrders.AceLow.Reverse());

    /// <summary>A short row with the ace of spades, filled up to the same number of cards in every suit.</summary>
    public static FrontDisplayData Row(int displayedCards)
    {
        var perSuit = (displayedCards + 3) / 4;
        return new FrontDisplayData(suit => Enumerable.Range(0, perSuit)
            .Select(i => suit == CardSuit.Spades && i == 0 ? CardFace.Ace : CardFace.DEFAULT));
    }
}
