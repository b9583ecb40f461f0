/*
 * Adds the passed cards and the scores of Hearts to the facts that the base class reports, by
 * comparing the state before with the one now.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

public sealed class HeartsRecord(TextWriter output) : TrickGameRecord<HeartsData>(output)
{
    protected override IEnumerable<string> Facts(HeartsData before, HeartsData now)
    {
        foreach (var fact in base.Facts(before, now))
            yield return fact;
        foreach (var (seat, player) in now.PlayerIds.Index())
        {
            if (now.Phase == HeartsPhase.PassedCards)
            {
                var receiver = now.GetPlayerToPassTo(player);
                // A passed card is one that the receiver holds now and the giver held in the state
                // before.
                var passed = now.GetPlayerHand(receiver).Intersect(before.GetPlayerHand(player));
                yield return $"pass {seat} {Names(passed)} {now.SeatOf(receiver)}";
            }
            // RoundScore is the total of all finished rounds, not the points of this one alone.
            if (now.Phase == HeartsPhase.EndRound)
                yield return $"score {seat} {now.RoundScore[player]}";
        }
    }
}
