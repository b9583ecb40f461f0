using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>The score sheet of the four players, and the winner: the player with the fewest points.</summary>
public sealed class HeartsScoreboard : PlayerBoards
{
    public HeartsScoreboard(TablePlayers players)
        : base(players) => Boards.FewestWin = true;
}
