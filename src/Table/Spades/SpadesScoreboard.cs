using System.Globalization;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Spades;

/// <summary>The score sheet of both teams, and who has won. The local player and team stand first.</summary>
public sealed class SpadesScoreboard
{
    private const string Labels = "view.maingame.scoreboard.";

    private readonly TablePlayers players;
    private readonly int[] teams;
    private readonly uint[][] members;

    public SpadesScoreboard(SpadesData start, TablePlayers players)
    {
        this.players = players;
        var local = start.GetPlayerTeamId(players.Local);
        teams = [local, local == SpadesData.Team1 ? SpadesData.Team2 : SpadesData.Team1];
        members = [.. teams.Select(team =>
            start.PlayerIds.Where(player => start.GetPlayerTeamId(player) == team).OrderBy(player => player != players.Local).ToArray())];
        Boards = new RoundBoards(players, winners: 2, Columns);
        Update(start);
    }

    public RoundBoards Boards { get; }

    public void Update(SpadesData data)
    {
        var scores = Array.ConvertAll(teams, data.GetTeamScore);
        var rounds = Enumerable.Range(0, scores[0].RoundResults.Count).Select(round =>
            scores.Select(score => ScoreAndBags(score.RoundResults[round].DeltaScore, score.RoundResults[round].Bags))).ToList();
        Boards.ShowScores(
            rounds,
            Array.ConvertAll(scores, score => ScoreAndBags(score.TotalScore, score.CurrentBags)),
            rounds.Count == 0 ? [] : Array.ConvertAll(scores, score => score.GetScoreText().TrimEnd()));
        ShowWinners(scores[0].TotalScore - scores[1].TotalScore);
    }

    public IReadOnlyList<(string Name, Color Color)> Sides => [.. members.Select((team, i) =>
        (string.Join(" & ", team.Select(players.YouOrName)), i == 0 ? Theme.OwnTeam : Theme.OtherTeam))];

    /// <summary>Bags decide games, so they stand beside the points.</summary>
    public IEnumerable<(int Points, string Note)> GetPoints(SpadesData data) => teams.Select(team => data.GetTeamScore(team))
        .Select(score => (score.TotalScore, score.CurrentBags == 0 ? "" : (Labels + "bags").LocaliseAndFormat(score.CurrentBags)));

    private static string ScoreAndBags(int score, int bags) => bags == 0
        ? score.ToString(CultureInfo.InvariantCulture)
        : (Labels + "score_and_bags").LocaliseAndFormat(score, bags);

    private IEnumerable<(SceneObject Head, Color Color)> Columns() => members.Select((team, i) =>
    {
        var avatars = new SceneObject("team").Add(new ScoreboardTeamAvatars());
        avatars.Init(players[team[0]], players[team[1]]);
        return (avatars.Object, i == 0 ? Theme.OwnTeam : Theme.OtherTeam);
    });

    /// <summary>After a tie everybody sees the own team.</summary>
    private void ShowWinners(int lead)
    {
        var winners = members[lead < 0 ? 1 : 0];
        var text = lead == 0
            ? (Labels + "label.tie").Localise()
            : string.Join(" & ", winners.Select(player => players.InColor(player, players.YouOrName(player)))) + " won!";
        Boards.ShowWinners(text, winners);
    }
}
