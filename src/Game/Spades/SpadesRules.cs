using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

/// <summary>
/// Four players, two against two; spades are trump. Every player bids how many of the thirteen tricks to take, and a
/// team scores when it takes as many as its players bid together.
/// </summary>
public static class SpadesRules
{
    public const int CardsToDeal = 13;
    public const int MaxBid = 13;

    public static readonly GameLength NormalLength = new(MaxRounds: 4, MaxScore: 250);
    public static readonly GameLength QuickLength = new(MaxRounds: 1, MaxScore: 10);

    /// <summary>A bid is made once and holds for the round.</summary>
    public static readonly Move<SpadesData, int> Bid = new(
        Read: (answer, player) => answer.Bids[player],
        IsAllowed: (data, player, bid) => bid >= 0 && bid <= data.GetMaxBid(player),
        Apply: (data, player, bid) => data with { Bids = data.Bids.With(player, bid) });

    public static readonly Move<SpadesData, int> PlayCard = TrickGame.PlayCard<SpadesData>(
        GetCardChoice, (data, card) => data with { IsSpadesBroken = data.IsSpadesBroken || card.Suit == CardSuit.Spades });

    /// <summary>All tricks but those that the partner has bid.</summary>
    public static int GetMaxBid(this SpadesData data, uint player)
    {
        var partner = data.GetPartnerPlayerId(player);
        return MaxBid - (data.HasBid(partner) ? data.Bids[partner] : 0);
    }

    /// <summary>
    /// Follow suit if you can, otherwise play anything. Lead anything but spades, until they are broken or you hold nothing else.
    /// </summary>
    public static CardChoice GetCardChoice(this SpadesData data, uint player)
    {
        var hand = data.GetPlayerHand(player);
        var ledSuit = data.LedSuit;
        return ledSuit != CardSuit.DEFAULT ? CardChoice.Only(hand, CardRule.FollowSuit, card => card.Suit == ledSuit)
            : data.IsSpadesBroken ? new(hand)
            : CardChoice.Only(hand, CardRule.SpadesNotBroken, card => card.Suit != CardSuit.Spades);
    }

    public static List<Card> GetPlayableCards(this SpadesData data, uint player) => data.GetCardChoice(player).Cards;

    /// <summary>From 0 for a two to 12 for an ace.</summary>
    public static int GetRankingOfCard(Card card) => CardOrders.AceHigh.Rank(card.Face);

    public static SpadesData StartRound(this SpadesData data) => data.CollectCards() with
    {
        Phase = SpadesPhase.StartingRound,
        IsSpadesBroken = false,
        Bids = data.Bids.WithAll(GameData.Nothing),
    };

    /// <summary>The highest spade takes the trick, or without one the highest card of the suit that was led.</summary>
    public static SpadesData AwardTrick(this SpadesData data)
    {
        var ledSuit = data.LedSuit;
        var winner = data.StrongestPlayer(card =>
            card.Suit == CardSuit.Spades ? 100 + GetRankingOfCard(card)
            : card.Suit == ledSuit ? GetRankingOfCard(card)
            : -1);
        return data.CollectTrick(winner, worth: 1) with { Phase = SpadesPhase.AwardTrick };
    }

    /// <summary>Adds every player's bid and tricks to the results.</summary>
    public static SpadesData AwardRound(this SpadesData data) => data with
    {
        PlayerRoundResults = data.PlayerRoundResults.AddRange(data.PlayerIds.Select(player => new SpadesPlayerRoundResult(
            player, data.GetPlayerTeamId(player), data.PlayedRounds + 1, data.Bids[player], data.TrickScore[player]))),
    };

    /// <summary>A game also ends when a team is as far below 0 as it would have to be above. A capped game, too, ends at its score.</summary>
    public static bool HasEnded(this SpadesData data, GameLength length) =>
        (length.CapRounds && data.PlayedRounds >= length.MaxRounds)
        || Math.Abs(data.GetTeamScore(SpadesData.Team1).TotalScore) >= length.MaxScore
        || Math.Abs(data.GetTeamScore(SpadesData.Team2).TotalScore) >= length.MaxScore;

    /// <summary>1 for the winners and 2 for the losers. On a tie, 0 for all.</summary>
    public static SeatTable<int> GetScorePositions(this SpadesData data)
    {
        var lead = data.GetTeamScore(SpadesData.Team1).TotalScore - data.GetTeamScore(SpadesData.Team2).TotalScore;
        var winner = lead > 0 ? SpadesData.Team1 : SpadesData.Team2;
        return new(data.PlayerIds, player => lead == 0 ? 0 : data.GetPlayerTeamId(player) == winner ? 1 : 2);
    }
}
