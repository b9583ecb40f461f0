/*
 * Fills the score sheet after a round and adds a note on how the round was won: Update hands the
 * figures to the inherited overload, and TellRound turns the round's score data into the text.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>The points of both players in each round, and the winner.</summary>
public sealed class GinRummyScoreboard : PlayerBoards
{
    private const string Texts = "view.maingame.gin_rummy.round.";

    public GinRummyScoreboard(TablePlayers players)
        : base(players) => Boards.TellsTotals = true;

    /// <summary>Adds the round that has just ended.</summary>
    public void Update(GinRummyData data)
    {
        Update(data.PlayedRounds, data.RoundScore, data.GetScorePositions());
        Boards.ShowNotes(TellRound(data.ScoreData));
    }

    /// <summary>Tells which player has scored how much, and why.</summary>
    private string TellRound(GinRummyScoreData score)
    {
        // Without an attacker there is no winner or loser to name, so a tie leaves before they are
        // worked out.
        if (score.Attacker == GameData.NoPlayer)
            return (Texts + "tie").Localise();
        // The defender counts as the winner whenever the attacker didn't win.
        var (winner, loser) = score.DidAttackerWin ? (score.Attacker, score.Defender) : (score.Defender, score.Attacker);
        var key = score.BonusScore switch
        {
            GinRummyBonusScore.Gin => "gin",
            GinRummyBonusScore.BigGin => "big_gin",
            GinRummyBonusScore.Undercut => "undercut",
            _ => "knock",
        };
        // The base score leaves out the bonus, so the two are added: a base of 12 and a bonus of
        // 20 are told as 32, with the 20 named again at the end.
        return (Texts + key).LocaliseAndFormat(
            Players.MarkedName(winner), score.GetBaseScore(winner) + score.BonusScoreValue,
            DeadwoodOf(winner), DeadwoodOf(loser), score.BonusScoreValue);

        int DeadwoodOf(uint player) => score.GetPostPassDeadwood(player).GetDeadwoodScoreOfCards();
    }
}
