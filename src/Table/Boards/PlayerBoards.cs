using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The boards of a game in which everyone plays alone. The local player comes first.</summary>
public sealed class PlayerBoards
{
    private readonly TablePlayers players;
    private readonly Label winnerText = Label(TextStyle.Strong, align: Align.Centre).OnOneLine();

    public PlayerBoards(TablePlayers players)
    {
        this.players = players;
        Boards = new RoundBoards(players, winners: players.All.Count(), Columns, winnerText);
    }

    public RoundBoards Boards { get; }

    /// <summary>Shows who has won. Several winners share the first place.</summary>
    public void ShowWinner(SeatTable<int> positions)
    {
        var winners = players.LocalFirst.Where(player => positions[player] == 0).ToList();
        var names = winners.ConvertAll(players.MarkedName);
        var isTie = names.Count == players.All.Count();
        Boards.ShowWinners(names.Count == 1 ? names[0] : $"{string.Join(", ", names[..^1])} &\u00a0{names[^1]}", isTie, winners);
        winnerText.Text = ("view.maingame.scoreboard.label."
            + (names.Count == 1 ? "generic_win" : isTie ? "tie" : "shared_win")).Localise();
    }

    private IEnumerable<(SceneObject Head, Color Color)> Columns() => players.LocalFirst.Select(player =>
    {
        var avatar = new SceneObject("player").Add(new PlayerAvatar(48));
        avatar.Init(players[player]);
        var name = Label(TextStyle.Small, align: Align.Centre).OnOneLine();
        name.Text = players.MarkedName(player);
        return (Column(spacing: 6, align: Align.Upper).With(avatar.Object, name), players.ColorOf(player));
    });
}
