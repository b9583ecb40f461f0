using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The boards of a game of two against two. The local player's team comes first.</summary>
public sealed class TeamBoards
{
    private const string Labels = "view.maingame.scoreboard.label.";

    private readonly TablePlayers players;

    public TeamBoards(TablePlayers players)
    {
        this.players = players;
        var seats = players.All.ToList();
        Teams = [.. players.LocalFirst.GroupBy(player => seats.IndexOf(player) % 2, (_, team) => team.ToArray())];
        Boards = new RoundBoards(players, winners: 2, Columns);
    }

    public RoundBoards Boards { get; }

    /// <summary>The players of each team. Partners sit opposite each other.</summary>
    public IReadOnlyList<uint[]> Teams { get; }

    /// <summary>The teams' names and colours for the score in the corner of the table.</summary>
    public IReadOnlyList<(string Name, Color[] Colors)> Sides =>
        [.. Teams.Select(team => (string.Join(" & ", team.Select(players.YouOrName)), Array.ConvertAll(team, players.ColorOf)))];

    /// <summary>Names the winners. After a tie, the two players are only shown.</summary>
    public void ShowWinners(bool isTie, uint first, uint second) => Boards.ShowWinners(
        isTie ? (Labels + "tie").Localise() : (Labels + "winners").LocaliseAndFormat(players.MarkedName(first), players.MarkedName(second)),
        isTie,
        first,
        second);

    private IEnumerable<(SceneObject Head, Color Color)> Columns() => Teams.Select(team =>
    {
        var avatars = new SceneObject("team").Add(new ScoreboardTeamAvatars());
        avatars.Init(players[team[0]], players[team[1]]);
        return (avatars.Object, players.ColorOf(team[0]));
    });
}
