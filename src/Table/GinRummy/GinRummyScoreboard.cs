using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>The points of both players in each round, and the winner.</summary>
public sealed class GinRummyScoreboard
{
    private const string Texts = "view.maingame.gin_rummy.round.";

    /// <summary>The totals after each round.</summary>
    private readonly SortedDictionary<int, int[]> rounds = new() { [0] = [0, 0] };

    private readonly TablePlayers players;
    private readonly PlayerBoards boards;

    public GinRummyScoreboard(TablePlayers players)
    {
        this.players = players;
        boards = new PlayerBoards(players);
        ShowScores();
    }

    public RoundBoards Boards => boards.Boards;

    /// <summary>Adds the round that has just ended.</summary>
    public void Update(GinRummyData data)
    {
        rounds[data.PlayedRounds] = [.. players.LocalFirst.Select(player => data.RoundScore[player])];
        ShowScores(TellRound(data.ScoreData));
        boards.ShowWinner(data.GetScorePositions());
    }

    /// <summary>Tells which player has scored how much, and why.</summary>
    private string TellRound(GinRummyScoreData score)
    {
        if (score.Attacker == GameData.NoPlayer)
            return (Texts + "tie").Localise();
        var (winner, loser) = score.DidAttackerWin ? (score.Attacker, score.Defender) : (score.Defender, score.Attacker);
        var key = score.BonusScore switch
        {
            GinRummyBonusScore.Gin => "gin",
            GinRummyBonusScore.BigGin => "big_gin",
            GinRummyBonusScore.Undercut => "undercut",
            _ => "knock",
        };
        return (Texts + key).LocaliseAndFormat(
            players.MarkedName(winner), score.GetBaseScore(winner) + score.BonusScoreValue,
            DeadwoodOf(winner), DeadwoodOf(loser), score.BonusScoreValue);

        int DeadwoodOf(uint player) => score.GetPostPassDeadwood(player).GetDeadwoodScoreOfCards();
    }

    private void ShowScores(params string[] notes)
    {
        Boards.ShowScores(rounds.Values, Text, notes);
        var totals = rounds.Values.Last();
        Boards.MarkTotals(totals);
    }

    private static string Text(int total, int gain) =>
        total.ToText() + (gain == 0 ? "" : $" (+{gain})");
}
