using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The boards of a game in rounds in which everyone plays alone. The local player comes first.</summary>
public class PlayerBoards
{
    private readonly Label winnerText = Label(TextStyle.Strong, align: Align.Centre).OnOneLine();

    public PlayerBoards(TablePlayers players)
    {
        Players = players;
        Boards = new RoundBoards(players, winners: players.All.Count(), Columns, winnerText);
    }

    public RoundBoards Boards { get; }

    protected TablePlayers Players { get; }

    /// <summary>Adds the round that has just ended, and shows who has won if it is the last. Several winners share the first place.</summary>
    /// <param name="round">The number of the round.</param>
    /// <param name="scores">The totals after it.</param>
    /// <param name="positions">The players' positions after it; 0 for the first.</param>
    public void Update(int round, SeatTable<int> scores, SeatTable<int> positions)
    {
        Boards.AddRound(round, Players.LocalFirst.Select(player => scores[player]));
        var winners = Players.LocalFirst.Where(player => positions[player] == 0).ToList();
        var names = winners.ConvertAll(Players.MarkedName);
        var isTie = names.Count == Players.All.Count();
        Boards.ShowWinners(names.Count == 1 ? names[0] : $"{string.Join(", ", names[..^1])} &\u00a0{names[^1]}", isTie, winners);
        winnerText.Text = ("view.maingame.scoreboard.label."
            + (names.Count == 1 ? "generic_win" : isTie ? "tie" : "shared_win")).Localise();
    }

    private IEnumerable<(SceneObject Head, Color Color)> Columns() => Players.LocalFirst.Select(player =>
    {
        var avatar = new SceneObject("player").Add(new PlayerAvatar(48));
        avatar.Init(Players[player]);
        var name = Label(TextStyle.Small, align: Align.Centre).OnOneLine();
        name.Text = Players.MarkedName(player);
        return (Column(spacing: 6, align: Align.Upper).With(avatar.Object, name), Players.ColorOf(player));
    });
}
