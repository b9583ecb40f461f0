using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Keeps its deadwood low, and in the middle of a round knocks only when it is very low.</summary>
public sealed class GinRummyComputerPlayer(IDelay delay, Random random) : ComputerPlayer<GinRummyData>(delay)
{
    private const int SafeKnockThreshold = 5;

    protected override (GinRummyData Next, double Seconds) Choose(GinRummyData data, uint player)
    {
        var isDrawing = data.Phase is GinRummyPhase.TakeUpCard or GinRummyPhase.DrawCard;
        return (Move(data, player), (isDrawing ? 0.5 : 0.75) + (random.NextDouble() * 0.5));
    }

    protected override GinRummyData MakeSimplestMove(GinRummyData data, uint player) => data.MakeSimplestMove(player);

    private static GinRummyData Move(GinRummyData data, uint player) => data.Phase switch
    {
        GinRummyPhase.TakeUpCard => ShouldDrawFromPlayPile(data, player) ? data.TakeUpCard(player) : data.DeclineUpCard(player),
        GinRummyPhase.DrawCard => ShouldDrawFromPlayPile(data, player) ? data.DrawFromPlayPile(player) : data.DrawFromDrawPile(player),
        GinRummyPhase.Knock when ShouldKnock(data, player) => data.AcceptKnock(player),
        GinRummyPhase.Knock => data.DeclineKnock(player, GetCardToDiscard(data, player).ID),
        _ => data.Discard(player, GetCardToDiscard(data, player).ID),
    };

    /// <summary>Whether the open card leaves less deadwood, once the most expensive deadwood card is thrown.</summary>
    private static bool ShouldDrawFromPlayPile(GinRummyData data, uint player)
    {
        var hand = data.GetPlayerHand(player);
        var deadwood = GetDeadwood([.. hand, data.GetTopPlayPileCard()]);
        var thrown = GinRummyRules.GetDeadwoodScoreOfCard(deadwood.GetHighestScoreCard().Face);
        return GetDeadwood(hand).GetDeadwoodScoreOfCards() > deadwood.GetDeadwoodScoreOfCards() - thrown;
    }

    /// <summary>
    /// Knocks with little deadwood only in the middle of a round. Early, the other player still holds much deadwood; late, waiting brings nothing.
    /// </summary>
    private static bool ShouldKnock(GinRummyData data, uint player)
    {
        var threshold = data.DrawPile.Count is >= 4 and <= 20 ? SafeKnockThreshold : GinRummyRules.KnockScoreThreshold;
        return data.GetDeadwoodScoreAfterDump(player) <= threshold;
    }

    /// <summary>The most expensive deadwood card, or else one from the cheapest meld.</summary>
    private static Card GetCardToDiscard(GinRummyData data, uint player)
    {
        var discardable = data.GetDiscardableCards(player);
        var deadwood = discardable.FindAll(card => !data.Melds[player].IsInMeld(card));
        return deadwood.Count > 0
            ? deadwood.GetHighestScoreCard()
            : data.Melds[player].MinBy(meld => meld.Value)!.Cards.Intersect(discardable).GetHighestScoreCard();
    }

    private static List<Card> GetDeadwood(List<Card> cards)
    {
        var melds = GinRummyRules.GetBestMelds(cards);
        return cards.FindAll(card => !melds.IsInMeld(card));
    }
}
