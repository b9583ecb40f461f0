using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Why a card may not be played now.</summary>
public enum CardRule
{
    None,
    FollowSuit,

    /// <summary>The card looks as if it followed suit, but counts as one of another suit, like the left bower in Euchre.</summary>
    CountsAsOther,
    TwoOfClubsFirst,
    NoPointsInFirstTrick,
    HeartsNotBroken,
    SpadesNotBroken,
    JustTaken,
}

/// <summary>The cards that a player may choose from now, and the rule that keeps the others back.</summary>
public sealed record CardChoice(List<Card> Cards, CardRule Rule = CardRule.None)
{
    /// <summary>Only cards of one kind may be played. A player who holds none may play any card.</summary>
    public static CardChoice Only(List<Card> hand, CardRule rule, Predicate<Card> kind) =>
        hand.FindAll(kind) is { Count: > 0 } allowed ? new(allowed, rule) : new(hand);
}
