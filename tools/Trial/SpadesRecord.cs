/*
 * Derives the lines of a spades record by comparing two states of the game. A line is due when
 * something holds in now but didn't in before, so a state that repeats adds nothing. Seats are
 * positions in PlayerIds, counted from 0, and the lines of the seats precede those for the trick
 * and the score.
 */
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Trial;

internal sealed class SpadesRecord(TextWriter output) : GameRecord<SpadesData>(output)
{
    protected override IEnumerable<string> Facts(SpadesData before, SpadesData now)
    {
        foreach (var (player, seat) in now.PlayerIds.Select((player, seat) => (player, seat)))
        {
            if (now.Phase == SpadesPhase.Deal && before.Phase != SpadesPhase.Deal)
                yield return $"deal {seat} {string.Join(' ', now.GetPlayerHand(player).Select(Name))}";
            if (now.HasBid(player) && !before.HasBid(player))
                yield return $"bid {seat} {now.Bids[player]}";
            if (now.HasPlayedCard(player) && !before.HasPlayedCard(player))
                yield return $"play {seat} {Name(now.Cards.GetCard(now.PlayedCards[player]))}";
        }
        if (now.Phase == SpadesPhase.AwardTrick && before.Phase == SpadesPhase.Play)
            yield return $"trick {now.SeatOf(now.TrickWinner)}";
        if (now.PlayerRoundResults.Length > before.PlayerRoundResults.Length)
        {
            foreach (var team in new[] { SpadesData.Team1, SpadesData.Team2 })
            {
                var score = now.GetTeamScore(team);
                // Teams are told by their distance from Team1, so the first is 0.
                yield return $"score {team - SpadesData.Team1} {score.TotalScore} {score.CurrentBags}";
            }
        }
    }
}
