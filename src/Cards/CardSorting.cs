using System.Collections.Immutable;

namespace Tavorin.Zorvik.Cards;

/// <summary>The orders in which the cards of a region lie.</summary>
public static class CardSorting
{
    /// <summary>By suit, then by face. Hidden cards come first, in the order in which they were moved.</summary>
    public static Comparison<Card> BySuitAndFace(ImmutableArray<CardFace> faces, ImmutableArray<CardSuit> suits) => (first, second) =>
    {
        var bySuit = suits.IndexOf(first.Suit).CompareTo(suits.IndexOf(second.Suit));
        if (bySuit != 0)
            return bySuit;
        var byFace = faces.IndexOf(first.Face).CompareTo(faces.IndexOf(second.Face));
        return byFace != 0 ? byFace : SortRecent(first, second);
    };

    public static int SortRecent(Card first, Card second) => first.LastPlayedOrder.CompareTo(second.LastPlayedOrder);
}
