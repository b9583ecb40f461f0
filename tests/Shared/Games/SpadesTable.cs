/*
 * Builds spades states for tests, starting from New and chaining extensions that each return a
 * changed copy. WithTrick plays its cards through the real PlayCard rule, pairing them with the
 * players from the leader on; with fewer than four cards, the trick stays unfinished. WithBids
 * only fills in the numbers, while WithRound also has them scored.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Tables in the middle of a round. The players are 11 to 14, and 14 has dealt.</summary>
internal static class SpadesTable
{
    public static readonly SpadesData New = new([11, 12, 13, 14], CardUtils.GenerateDeck()) { DealerId = 14, Phase = SpadesPhase.Play };

    public static SpadesData WithHand(this SpadesData data, uint player, string cards) => data with
    {
        Cards = data.Cards.Move(CardNames.Ids(cards).Select(data.Cards.GetCard), Regions.Hand(data.SeatOf(player)), faceUp: true),
    };

    /// <summary>A trick, led by 11 unless told otherwise.</summary>
    public static SpadesData WithTrick(this SpadesData data, string cards, uint leader = 11) => data
        .PlayersFrom(leader)
        .Zip(CardNames.Ids(cards))
        .Aggregate(data, (table, play) => SpadesRules.PlayCard.Apply(table, play.First, play.Second));

    /// <summary>Bids and tricks taken, in seat order.</summary>
    public static SpadesData WithBids(this SpadesData data, int[] bids, int[] tricks) => data with
    {
        Bids = new SeatTable<int>(data.PlayerIds.Zip(bids, KeyValuePair.Create)),
        TrickScore = new SeatTable<int>(data.PlayerIds.Zip(tricks, KeyValuePair.Create)),
    };

    /// <summary>
    /// Can be chained to play several rounds, since score and round count carry over to the next
    /// call.
    /// </summary>
    public static SpadesData WithRound(this SpadesData data, int[] bids, int[] tricks)
    {
        // AwardRound reads the bids and tricks, so they have to be set first.
        var scored = data.WithBids(bids, tricks).AwardRound();
        return scored with { PlayedRounds = scored.PlayedRounds + 1 };
    }
}
