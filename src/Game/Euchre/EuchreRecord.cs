/*
 * Turns the step from one Euchre state to the next into lines of text. What happened is found by
 * comparing the two states, so a line about a decision appears only where that decision changes
 * between them.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

public sealed class EuchreRecord(TextWriter output) : TrickGameRecord<EuchreData>(output)
{
    protected override IEnumerable<string> Facts(EuchreData before, EuchreData now)
    {
        foreach (var fact in base.Facts(before, now))
            yield return fact;
        if (now.Phase == EuchrePhase.Deal)
            yield return $"up {Name(now.TopPlayPileCard)}";
        // The turn may have moved on already, so the player who passed is taken from the state
        // before.
        if (now.Trump == TrumpData.Passed && before.Trump != TrumpData.Passed)
            yield return $"trump {now.SeatOf(before.InTurnId)} pass";
        // After making trump, the player says whether to play alone. Both stand in one line.
        if (before.Alone.IsOpen && !now.Alone.IsOpen)
            yield return $"trump {now.SeatOf(now.Trump.PlayerId)} {Name(now.Trump.Suit)}{(now.AnyGoingAlone ? " alone" : "")}";
        if (before.Phase == EuchrePhase.DiscardCard && before.InTurnId is var taker and not GameData.NoPlayer)
            yield return $"discard {now.SeatOf(taker)} {Names(before.GetPlayerHand(taker).Except(now.GetPlayerHand(taker)))}";
        if (now.Phase == EuchrePhase.EndRound)
            yield return "passed";
        if (now.Phase == EuchrePhase.EndPlayedRound)
        {
            // AwardRound gives partners equal points, so the first two seats can stand for teams 0
            // and 1.
            foreach (var (team, player) in now.PlayerIds.Take(2).Index())
                yield return $"score {team} {now.RoundScore[player]}";
        }
    }
}
