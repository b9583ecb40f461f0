using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>The moves of a player.</summary>
public static class GinRummyMoves
{
    /// <summary>Whether to take the first open card.</summary>
    public static readonly Move<GinRummyData, bool?> TakeUpCard = new(
        Read: (answer, _) => answer.UpCardDecision.HasDecided ? answer.UpCardDecision.HasAccepted : null,
        IsAllowed: (_, _, takes) => takes is not null,
        Apply: (data, player, takes) => takes == true ? data.TakeUpCard(player) : data.DeclineUpCard(player));

    /// <summary>The card that is drawn: the newest one in the hand.</summary>
    public static readonly Move<GinRummyData, int> DrawCard = new(
        Read: (answer, player) => answer.GetPlayerHand(player)[^1].ID,
        IsAllowed: (data, _, cardId) => cardId == data.GetTopPlayPileCard().ID || cardId == data.GetTopDrawPileCard().ID,
        Apply: (data, player, cardId) =>
            cardId == data.GetTopPlayPileCard().ID ? data.DrawFromPlayPile(player) : data.DrawFromDrawPile(player));

    /// <summary>The card that is thrown.</summary>
    public static readonly Move<GinRummyData, int> DiscardCard = new(
        Read: (answer, _) => answer.LastDiscardedCard,
        IsAllowed: CanDiscard,
        Apply: (data, player, cardId) => data.Discard(player, cardId))
    {
        WhyNot = (_, _, _) => CardRule.JustTaken,
    };

    /// <summary>To knock, or else the card that is thrown.</summary>
    public static readonly Move<GinRummyData, (bool Knocks, int CardId)> Knock = new(
        Read: (answer, _) => (answer.KnockingDecision.HasAccepted, answer.LastDiscardedCard),
        IsAllowed: (data, player, choice) => choice.Knocks || CanDiscard(data, player, choice.CardId),
        Apply: (data, player, choice) => choice.Knocks ? data.AcceptKnock(player) : data.DeclineKnock(player, choice.CardId));

    /// <summary>Draws from the stock, throws the most expensive card, and never knocks.</summary>
    public static GinRummyData MakeSimplestMove(this GinRummyData data, uint player) => data.Phase switch
    {
        GinRummyPhase.TakeUpCard => data.DeclineUpCard(player),
        GinRummyPhase.DrawCard => data.DrawFromDrawPile(player),
        GinRummyPhase.Knock => data.DeclineKnock(player, data.GetDiscardableCards(player).GetHighestScoreCard().ID),
        _ => data.Discard(player, data.GetDiscardableCards(player).GetHighestScoreCard().ID),
    };

    private static bool CanDiscard(GinRummyData data, uint player, int cardId) =>
        data.GetDiscardableCards(player).Exists(card => card.ID == cardId);
}
