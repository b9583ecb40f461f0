/*
 * Compares two states and writes what is new as lines of text: the base class's facts, then bids,
 * then both scores after a finished round.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Spades;

public sealed class SpadesRecord(TextWriter output) : TrickGameRecord<SpadesData>(output)
{
    protected override IEnumerable<string> Facts(SpadesData before, SpadesData now)
    {
        foreach (var fact in base.Facts(before, now))
            yield return fact;
        // HasBid tells a nil from no bid, so a bid of 0 is written too.
        foreach (var player in now.PlayerIds.Where(player => now.HasBid(player) && !before.HasBid(player)))
            yield return $"bid {now.SeatOf(player)} {now.Bids[player]}";
        if (now.PlayerRoundResults.Length > before.PlayerRoundResults.Length)
        {
            foreach (var team in new[] { SpadesData.Team1, SpadesData.Team2 })
            {
                var score = now.GetTeamScore(team);
                // Teams are numbered from 0 here: 72 points and 2 bags for Team1 give "score 0 72
                // 2".
                yield return $"score {team - SpadesData.Team1} {score.TotalScore} {score.CurrentBags}";
            }
        }
    }
}
