using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>The score sheet of both teams, and the winners.</summary>
public sealed class EuchreScoreboard
{
    private const string Texts = "view.maingame.euchre.scoreboard.";

    /// <summary>The points of both teams after each round.</summary>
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

    /// <summary>Adds the round that has just ended.</summary>
    public void Update(EuchreData data)
    {
        var before = rounds.Last(round => round.Key < data.PlayedRounds).Value;
        var after = rounds[data.PlayedRounds] = [.. GetPoints(data)];
        ShowScores(TellRound(data, [.. after.Zip(before, (now, then) => now - then)]));

        Teams.Boards.MarkTotals(after);

        // Each player sees their own picture first, if they have won.
        var positions = data.GetScorePositions();
        var winners = players.LocalFirst.Where(player => positions[player] == 0).ToList();
        Teams.ShowWinners(isTie: winners.Count == positions.Count, winners[0], winners[1]);
    }

    /// <summary>Tells which team has scored how much, and why.</summary>
    private string[] TellRound(EuchreData data, int[] gains)
    {
        var (gain, side) = gains.Select((gain, side) => (gain, side)).Max();
        if (gain == 0)
            return [];
        var maker = data.Trump.PlayerId;
        var (key, who) = data.LatestRoundInfo switch
        {
            RoundResultInfo.Euchred => ("euchred", Team()),
            RoundResultInfo.March => ("march", Team()),
            RoundResultInfo.Lone => ("lone", players.MarkedName(maker)),
            RoundResultInfo.LoneMarch => ("lone_march", players.MarkedName(maker)),
            _ => ("picker", Team()),
        };
        var tricks = data.TrickScore[maker] + data.TrickScore[data.GetPartnerPlayerId(maker)];
        return [(Texts + "round." + key).LocaliseAndFormat(who, gain, tricks)];

        string Team() => string.Join(" & ", Teams.Teams[side].Select(players.MarkedName));
    }

    private void ShowScores(params string[] notes) => Teams.Boards.ShowScores(rounds.Values, ScoreAndGain, notes);

    private static string ScoreAndGain(int score, int gain) =>
        (Texts + (gain == 0 ? "score" : "score_and_gain")).LocaliseAndFormat(score, gain);
}
