/*
 * Writes a game as lines of text, worked out by comparing the state before with the state now.
 * Deals and round ends are read from the new state alone, while other phases go through Turn for
 * each player. A seat is the player's index in PlayerIds.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

public sealed class GinRummyRecord(TextWriter output) : GameRecord<GinRummyData>(output)
{
    protected override IEnumerable<string> Facts(GinRummyData before, GinRummyData now) => now.Phase switch
    {
        GinRummyPhase.Deal =>
        [
            .. now.PlayerIds.Select((player, seat) => $"deal {seat} {Names(now.GetPlayerHand(player))}"),
            $"up {Name(now.GetTopPlayPileCard())}",
        ],
        GinRummyPhase.EndRound =>
        [
            .. LayOff(now.ScoreData, now),
            .. now.PlayerIds.Select((player, seat) => $"score {seat} {now.RoundScore[player]}"),
        ],
        _ => now.PlayerIds.SelectMany((player, seat) => Turn(before, now, player, seat)),
    };

    private static IEnumerable<string> LayOff(GinRummyScoreData score, GinRummyData data)
    {
        // Without a knock both lists are empty, so no seat is looked up for a missing defender.
        var laidOff = score.DefenderDeadwoodPrePass.Except(score.DefenderDeadwoodPostPass).ToList();
        if (laidOff.Count > 0)
            yield return $"layoff {data.SeatOf(score.Defender)} {Names(laidOff)}";
    }

    private static IEnumerable<string> Turn(GinRummyData before, GinRummyData now, uint player, int seat)
    {
        // Later states still carry the decision, so only a change is written.
        if (now.UpCardDecision != before.UpCardDecision && now.UpCardDecision == UpCardDecisionData.Decline(player))
            yield return $"decline {seat}";
        foreach (var card in now.GetPlayerHand(player).Except(before.GetPlayerHand(player)))
            yield return $"draw {seat} {(before.DrawPile.Contains(card) ? "stock" : "pile")} {Name(card)}";
        // Knocking throws a card in the same step, so the knock line comes before its discard.
        if (now.KnockingDecision != before.KnockingDecision && now.KnockingDecision == KnockingDecisionData.Accept(player))
            yield return $"knock {seat}";
        foreach (var card in before.GetPlayerHand(player).Except(now.GetPlayerHand(player)))
            yield return $"discard {seat} {Name(card)}";
    }
}
