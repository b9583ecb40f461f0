using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>The score sheet of both teams, and who has won.</summary>
public sealed class EuchreScoreboard
{
    private const string Texts = "view.maingame.euchre.scoreboard.";

    /// <summary>Where both teams stood after each round.</summary>
    private readonly SortedDictionary<int, int[]> rounds = new() { [0] = [0, 0] };

    private readonly TablePlayers players;

    public EuchreScoreboard(TablePlayers players)
    {
        this.players = players;
        Teams = new TeamBoards(players);
        ShowScores();
    }

    public TeamBoards Teams { get; }

    public IEnumerable<int> GetPoints(EuchreData data) => Teams.Teams.Select(team => data.RoundScore[team[0]]);

    /// <summary>Adds the round that was just scored.</summary>
    public void Update(EuchreData data)
    {
        rounds[data.PlayedRounds] = [.. GetPoints(data)];
        ShowScores();

        // Everybody sees himself if he is one of the winners.
        var positions = data.GetScorePositions();
        var winners = players.LocalFirst.Where(player => positions[player] == 0).ToList();
        Teams.ShowWinners(isTie: winners.Count == positions.Count, winners[0], winners[1]);
    }

    private void ShowScores()
    {
        var totals = rounds.Values.ToList();
        Teams.Boards.ShowScores(
            [.. totals.Zip(totals.Skip(1), (before, after) => after.Zip(before, (now, then) => ScoreAndGain(now, now - then)))],
            [.. totals[^1].Select(total => ScoreAndGain(total, 0))]);
    }

    private static string ScoreAndGain(int score, int gain) =>
        (Texts + (gain == 0 ? "score" : "score_and_gain")).LocaliseAndFormat(score, gain);
}
