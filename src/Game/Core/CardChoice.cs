using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The rules that keep a card in the hand.</summary>
public enum CardRule
{
    None,
    FollowSuit,

    /// <summary>The card counts as one of another suit than the one printed on it, and that is not the one to follow.</summary>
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
    /// <summary>Only cards of one kind may be played; who holds none is free.</summary>
    public static CardChoice Only(List<Card> hand, CardRule rule, Predicate<Card> kind) =>
        hand.FindAll(kind) is { Count: > 0 } allowed ? new(allowed, rule) : new(hand);
}
