using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

/// <summary>
/// Plays from its own hand and from the cards that were played in this round; it never looks into another hand.
/// </summary>
public sealed class SpadesComputerPlayer(IDelay delay, Random random) : TrickComputerPlayer<SpadesData>(delay)
{
    private const double BidDelay = 0.5;
    private const double PlayDelay = 0.75;

    /// <summary>If its sure tricks come so close to the highest possible bid, it bids that.</summary>
    private const int ConfidenceThreshold = 2;

    protected override CardSuit GetTrump(SpadesData data) => CardSuit.Spades;

    protected override (SpadesData Next, double Seconds) Choose(SpadesData data, uint player) => data.Phase == SpadesPhase.Bid
        ? (SpadesRules.Bid.Apply(data, player, ChooseBid(data, player)), BidDelay)
        : (SpadesRules.PlayCard.Apply(data, player, new SpadesCardChoice(data, player, Memory).Choose().ID), PlayDelay);

    protected override SpadesData MakeSimplestMove(SpadesData data, uint player) => data.Phase == SpadesPhase.Bid
        ? SpadesRules.Bid.Apply(data, player, Math.Min(1, data.GetMaxBid(player)))
        : SpadesRules.PlayCard.Apply(data, player, data.GetPlayableCards(player).LastMinBy(SpadesRules.GetRankingOfCard).ID);

    private int ChooseBid(SpadesData data, uint player)
    {
        var hand = data.GetPlayerHand(player);
        if (!hand.Exists(card => card.Suit == CardSuit.Spades || card.Face is CardFace.Ace or >= CardFace.Jack))
            return 0;

        var most = data.GetMaxBid(player);
        var sure = hand.Count(card => card.Face is CardFace.Ace or CardFace.King
            || (card.Suit == CardSuit.Spades && card.Face is CardFace.Queen or CardFace.Jack));
        if (sure + ConfidenceThreshold >= most)
            return most;

        var bid = random.Next(1, 3) + hand.GroupBy(card => card.Suit).Sum(suit => Worth(suit.Key, [.. suit.Select(card => card.Face)]));
        return Math.Min(bid, most);
    }

    /// <summary>How much the high cards of a suit add to a bid. Together they are worth more, and most in spades.</summary>
    private static int Worth(CardSuit suit, HashSet<CardFace> faces)
    {
        var (ace, king, queen, jack) = (
            faces.Contains(CardFace.Ace), faces.Contains(CardFace.King), faces.Contains(CardFace.Queen), faces.Contains(CardFace.Jack));
        var trump = suit == CardSuit.Spades ? 1 : 0;
        return ace && king && queen && jack ? 3 + trump
            : ace && king && queen ? 2 + trump
            : king && (queen || ace) ? 1 + trump
            : ace ? 1 : 0;
    }
}
