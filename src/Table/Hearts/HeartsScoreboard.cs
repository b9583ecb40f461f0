using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>The score sheet of the four players, and the winner: the player with the fewest points.</summary>
public sealed class HeartsScoreboard
{
    private readonly TablePlayers players;
    private readonly PlayerBoards boards;
    private readonly SortedDictionary<int, IEnumerable<string>> rounds = [];

    public HeartsScoreboard(TablePlayers players)
    {
        this.players = players;
        boards = new PlayerBoards(players);
        Boards.ShowScores([], [.. players.All.Select(_ => Text(0))]);
    }

    public RoundBoards Boards => boards.Boards;

    /// <summary>Adds the round that has just ended.</summary>
    public void Update(HeartsData data)
    {
        rounds[data.PlayedRounds] = [.. players.LocalFirst.Select(player => Text(data.GetRoundPoints(player)))];
        var totals = players.LocalFirst.Select(player => data.RoundScore[player]).ToList();
        Boards.ShowScores([.. rounds.Values], totals.ConvertAll(Text));
        Boards.MarkTotals(totals, fewestWin: true);
        boards.ShowWinner(data.GetScorePositions());
    }

    private static string Text(int points) => points.ToText();
}
