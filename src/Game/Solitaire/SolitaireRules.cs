using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>
/// The foundations are built up in suit from the ace, the tableaus down in alternating colours from the king. An open
/// card takes all cards that lie on it along.
/// </summary>
public static class SolitaireRules
{
    public const int MaxFoundationPileCards = 13;

    public static bool HasWon(this SolitaireData data) =>
        FoundationPiles.All(region => data.Cards.In(region).Length >= MaxFoundationPileCards);

    /// <summary>The cards that lie on an open card of a tableau.</summary>
    public static ImmutableArray<Card> GetAllAttachedToMe(this SolitaireData data, Card card)
    {
        if (!IsTableau(card.Region))
            return [];
        var pile = data.Cards.In(card.Region);
        return pile[(pile.IndexOf(card) + 1)..];
    }

    /// <summary>Only the last card of a tableau can be turned up.</summary>
    public static bool CanFlipCard(this SolitaireData data, int cardId)
    {
        var card = data.Cards.GetCard(cardId);
        return !card.IsKnown && IsTableau(card.Region) && IsLast(data, card);
    }

    public static bool IsLastCardInTalon(this SolitaireData data, Card card) => card.Region == TalonPile && IsLast(data, card);

    /// <summary>Whether a card, with all that lies on it, may go from its place to another region.</summary>
    public static bool CanPlayCard(this SolitaireData data, int cardId, byte toRegion)
    {
        var card = data.Cards.GetCard(cardId);
        if (!card.IsKnown || card.Region == toRegion || card.Region is DealPile or StockPile)
            return false;
        // Of the talon and the foundations only the last card can be taken.
        if (!IsTableau(card.Region) && !IsLast(data, card))
            return false;
        return (data.CanPlayToFoundation(toRegion, card) && !IsFoundation(card.Region)) || data.CanPlayToTableau(toRegion, card);
    }

    /// <summary>Only a single card goes to a foundation.</summary>
    public static bool CanPlayToFoundation(this SolitaireData data, byte region, Card card) =>
        data.ContinuesFoundation(region, card) && data.GetAllAttachedToMe(card).IsEmpty;

    public static bool CanPlayToTableau(this SolitaireData data, byte region, Card card) => IsTableau(region) && data.Cards.In(region) switch
    {
        [] => card.Face == CardFace.King,
        [.., var last] => last.IsKnown && IsSuitOtherColor(last.Suit, card.Suit) && IsFaceOneHigherThan(last.Face, card.Face),
    };

    /// <summary>The first foundation that takes a card, or no region.</summary>
    public static byte CanPlayToAnyFoundation(this SolitaireData data, Card card) =>
        FoundationPiles.FirstOrDefault(region => data.CanPlayToFoundation(region, card), Card.NoRegion);

    /// <summary>The first tableau that takes a card, or no region.</summary>
    public static byte CanPlayToAnyTableau(this SolitaireData data, Card card) =>
        TableauPiles.FirstOrDefault(region => data.CanPlayToTableau(region, card), Card.NoRegion);

    /// <summary>
    /// Where a card goes when it is tapped: a stock card to the talon, a card that can be turned up to its own region, any
    /// other to a foundation or else to a tableau. No region when there is nothing to do.
    /// </summary>
    public static byte GetOptimalMove(this SolitaireData data, int cardId)
    {
        var card = data.Cards.GetCard(cardId);
        if (card.Region == StockPile)
            return TalonPile;
        if (data.CanFlipCard(cardId))
            return card.Region;
        if (!card.IsKnown || card.Region == DealPile || (!IsTableau(card.Region) && !IsLast(data, card)))
            return Card.NoRegion;
        var foundation = IsFoundation(card.Region) ? Card.NoRegion : data.CanPlayToAnyFoundation(card);
        return foundation != Card.NoRegion ? foundation : data.CanPlayToAnyTableau(card);
    }

    /// <summary>Whether a card is the next one of a foundation, even if other cards still lie on it.</summary>
    internal static bool ContinuesFoundation(this SolitaireData data, byte region, Card card) =>
        IsFoundation(region) && data.Cards.In(region) switch
        {
            [] => card.Face == CardFace.Ace,
            [var first, ..] and [.., var last] => card.Suit == first.Suit && IsFaceOneHigherThan(card.Face, last.Face),
        };

    private static bool IsLast(SolitaireData data, Card card) => data.Cards.In(card.Region) is [.., var last] && last == card;

    private static bool IsFaceOneHigherThan(CardFace higherFace, CardFace lowerFace) => higherFace == lowerFace + 1;

    private static bool IsSuitOtherColor(CardSuit suit1, CardSuit suit2) => (IsBlack(suit1) && IsRed(suit2)) || (IsRed(suit1) && IsBlack(suit2));

    private static bool IsBlack(CardSuit suit) => suit is CardSuit.Clubs or CardSuit.Spades;

    private static bool IsRed(CardSuit suit) => suit is CardSuit.Diamonds or CardSuit.Hearts;
}
