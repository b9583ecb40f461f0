using System.Collections.Immutable;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.GinRummy;

/// <summary>Scores a round and a game.</summary>
public static class GinRummyScoring
{
    /// <summary>
    /// The player with less deadwood gets the difference. Before that, the defender lays cards off onto the knocker's melds, even
    /// those of a gin hand. If the defender has no more deadwood than the knocker, the defender wins. Without a knock, there are no points.
    /// </summary>
    public static GinRummyData CalculateScore(this GinRummyData data)
    {
        if (!data.KnockingDecision.HasAccepted)
            return data;

        var attacker = data.KnockingDecision.Knocker;
        var defender = data.GetNextPlayerId(attacker);
        var melds = data.Melds[attacker];
        ImmutableArray<Card> attackerDeadwood = [.. data.GetDeadwoodCards(attacker)];
        ImmutableArray<Card> defenderDeadwood = [.. data.GetDeadwoodCards(defender)];
        var (meldsAfter, defenderDeadwoodLeft) = GinRummyRules.GetDeadwoodDump(melds, defenderDeadwood);

        var lead = defenderDeadwoodLeft.GetDeadwoodScoreOfCards() - attackerDeadwood.GetDeadwoodScoreOfCards();
        var bonus = lead <= 0 ? GinRummyBonusScore.Undercut
            : !attackerDeadwood.IsEmpty ? GinRummyBonusScore.None
            : melds.Sum(meld => meld.Cards.Length) >= GinRummyRules.CardsForBigGin ? GinRummyBonusScore.BigGin
            : GinRummyBonusScore.Gin;
        var score = new GinRummyScoreData
        {
            Attacker = attacker,
            Defender = defender,
            AttackerMeldsPrePass = melds,
            AttackerDeadwoodPrePass = attackerDeadwood,
            DefenderMeldsPrePass = data.Melds[defender],
            DefenderDeadwoodPrePass = defenderDeadwood,
            AttackerMeldsPostPass = meldsAfter,
            DefenderDeadwoodPostPass = defenderDeadwoodLeft,
            AttackerScore = Math.Max(lead, 0),
            DefenderScore = Math.Max(-lead, 0),
            BonusScore = bonus,
            BonusScoreValue = GinRummyRules.GetBonusScoreValue(bonus),
        };
        var winner = score.DidAttackerWin ? attacker : defender;
        var points = score.GetBaseScore(winner) + score.BonusScoreValue;
        return data with { ScoreData = score, RoundScore = data.RoundScore.With(winner, data.RoundScore[winner] + points) };
    }

    /// <summary>Whether the round ended without a knock.</summary>
    public static bool HasEndedOnTie(this GinRummyData data) => data.ScoreData.Attacker == GameData.NoPlayer && data.IsDrawPileEmpty();

    public static bool HasEnded(this GinRummyData data, GameLength length) =>
        length.IsReached(data.PlayedRounds, data.RoundScore.Values.Max());

    /// <summary>0 for the winner and 1 for the other, or 0 for both on a tie.</summary>
    public static SeatTable<int> GetScorePositions(this GinRummyData data) =>
        new(data.PlayerIds, player => data.RoundScore.Values.Count(other => other > data.RoundScore[player]));

    /// <summary><see cref="GameData.NoPlayer"/> on a tie.</summary>
    public static uint GetWinner(this GinRummyData data)
    {
        var best = data.RoundScore.MaxBy(score => score.Value);
        return data.RoundScore.Values.Count(score => score == best.Value) == 1 ? best.Key : GameData.NoPlayer;
    }
}
