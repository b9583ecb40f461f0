using System.Globalization;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>What each round has brought both players, and who has won.</summary>
public sealed class GinRummyScoreboard
{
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

    /// <summary>Adds the round that was just scored.</summary>
    public void Update(GinRummyData data)
    {
        rounds[data.PlayedRounds] = [.. players.LocalFirst.Select(player => data.RoundScore[player])];
        ShowScores();
        boards.ShowWinner(data.GetScorePositions());
    }

    private void ShowScores()
    {
        var totals = rounds.Values.ToList();
        Boards.ShowScores(
            [.. totals.Zip(totals.Skip(1), (before, after) => after.Zip(before, (now, then) => Text(now, now - then)))],
            [.. totals[^1].Select(total => Text(total, 0))]);
        boards.MarkTotals(totals[^1], best: totals[^1].Max(), worst: totals[^1].Min());
    }

    private static string Text(int total, int gain) =>
        string.Create(CultureInfo.InvariantCulture, $"{total}{(gain == 0 ? "" : $" (+{gain})")}");
}
