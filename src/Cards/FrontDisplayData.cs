using System.Collections.Immutable;

namespace Tavorin.Zorvik.Cards;

/// <summary>Which cards the preview of a card front shows, suit by suit.</summary>
public sealed class FrontDisplayData
{
    private FrontDisplayData(Func<CardSuit, IEnumerable<CardFace>> faces) =>
        Order = [.. CardOrders.HeartsSuitOrder.Select(suit => KeyValuePair.Create(suit, faces(suit).ToImmutableArray()))];

    public ImmutableArray<KeyValuePair<CardSuit, ImmutableArray<CardFace>>> Order { get; }

    public int Amount => Order.Sum(suit => suit.Value.Length);

    /// <summary>All 52 cards. Two suits run from ace to king, the other two from king to ace.</summary>
    public static FrontDisplayData WholeDeck { get; } = new(suit =>
        suit is CardSuit.Spades or CardSuit.Diamonds ? CardOrders.AceLow : CardOrders.AceLow.Reverse());

    /// <summary>A short row with the ace of spades. Each suit has the same number of cards, the others chosen at random.</summary>
    public static FrontDisplayData Row(int displayedCards)
    {
        var perSuit = (displayedCards + 3) / 4;
        return new FrontDisplayData(suit =>
            CardOrders.AceLow.Shuffle().OrderByDescending(face => suit == CardSuit.Spades && face == CardFace.Ace).Take(perSuit));
    }
}
