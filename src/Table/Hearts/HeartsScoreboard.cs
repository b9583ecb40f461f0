using System.Globalization;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>The score sheet of the four players, and who has won. The local player stands first.</summary>
public sealed class HeartsScoreboard
{
    private readonly TablePlayers players;
    private readonly SortedDictionary<int, IEnumerable<string>> rounds = [];
    private readonly Label winnerText = Label(TextStyle.Strong, align: Align.Centre).OnOneLine();

    public HeartsScoreboard(TablePlayers players)
    {
        this.players = players;
        Boards = new RoundBoards(players, winners: 1, Columns, winnerText);
        Boards.ShowScores([], [.. players.All.Select(_ => Text(0))]);
    }

    public RoundBoards Boards { get; }

    /// <summary>Adds the round that was just scored.</summary>
    public void Update(HeartsData data)
    {
        rounds[data.PlayedRounds] = [.. players.LocalFirst.Select(player => Text(data.GetRoundPoints(player)))];
        var totals = players.LocalFirst.Select(player => data.RoundScore[player]).ToList();
        Boards.ShowScores([.. rounds.Values], totals.ConvertAll(Text));
        foreach (var (item, total) in Boards.Totals.SelectMany(line => line.Items.Zip(totals)))
        {
            if (total == totals.Min())
                item.HighlightAsWinner();
            else if (total == totals.Max())
                item.FadeAsLoser();
            else
                item.SetColored();
        }
        ShowWinner([.. data.GetScorePositions().Where(player => player.Value == 0).Select(player => player.Key)]);
    }

    private static string Text(int points) => points.ToString(CultureInfo.InvariantCulture);

    private IEnumerable<(SceneObject Head, Color Color)> Columns() => players.LocalFirst.Select(player =>
    {
        var avatar = new SceneObject("player").Add(new PlayerAvatar(48));
        avatar.Init(players[player]);
        var name = Label(TextStyle.Small, align: Align.Centre).OnOneLine();
        name.Text = NameOf(player);
        return (Column(spacing: 6, align: Align.Upper).With(avatar.Object, name), players.ColorOf(player));
    });

    private string NameOf(uint player) => players.InColor(player, players.YouOrName(player));

    /// <summary>Of several winners, everybody sees himself if he is one of them.</summary>
    private void ShowWinner(uint[] winners)
    {
        var shown = winners.Contains(players.Local) ? players.Local : Random.Shared.GetItems(winners, 1)[0];
        Boards.ShowWinners(NameOf(shown), shown);
        winnerText.Text = ("view.maingame.scoreboard.label." + (winners.Length == players.All.Count() ? "tie" : "generic_win")).Localise();
    }
}
