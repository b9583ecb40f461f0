using System.Collections.Immutable;
using static Tavorin.Zorvik.Cards.CardFace;
using static Tavorin.Zorvik.Cards.CardSuit;

namespace Tavorin.Zorvik.Cards;

/// <summary>The orders of faces and suits, lowest first. A card's rank is its place in one of them.</summary>
public static class CardOrders
{
    public static readonly ImmutableArray<CardFace> AceLow =
        [Ace, Two, Three, Four, Five, Six, Seven, Eight, Nine, Ten, Jack, Queen, King];

    public static readonly ImmutableArray<CardFace> AceHigh =
        [Two, Three, Four, Five, Six, Seven, Eight, Nine, Ten, Jack, Queen, King, Ace];

    public static readonly ImmutableArray<CardFace> KingLowAceHigh = [.. AceLow.Reverse()];

    public static readonly ImmutableArray<CardSuit> ClubsLowHeartsHigh = [Clubs, Diamonds, Spades, Hearts];
    public static readonly ImmutableArray<CardSuit> SpadesLowDiamondsHigh = [Spades, Hearts, Clubs, Diamonds];

    /// <summary>The order of the suits in a hand of Spades.</summary>
    public static readonly ImmutableArray<CardSuit> SpadesSuitOrder = [Diamonds, Clubs, Hearts, Spades];

    /// <summary>The order of the suits in a hand of Euchre, and in the store's card fronts.</summary>
    public static readonly ImmutableArray<CardSuit> HeartsSuitOrder = [Spades, Diamonds, Clubs, Hearts];

    /// <summary>The place of a face in an order; a face that is not in it ranks lowest.</summary>
    public static int Rank(this ImmutableArray<CardFace> order, CardFace face) => Math.Max(order.IndexOf(face), 0);
}
