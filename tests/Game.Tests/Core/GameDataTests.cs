/*
 * Pins down small rules of the data that the games share: the order of play, the time limit of an
 * unknown player, and seat tables that keep their order.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class GameDataTests
{
    /// <summary>
    /// Player 9 has no seat, yet leads the list. The list still has four players, so 14 drops out.
    /// </summary>
    [Theory]
    [InlineData(13, "13 14 11 12")]
    [InlineData(11, "11 12 13 14")]
    [InlineData(9, "9 11 12 13")]
    public void Play_goes_once_around_the_table(uint first, string players) =>
        Assert.Equal(players, string.Join(' ', SpadesTable.New.PlayersFrom(first)));

    [Fact]
    public void A_player_without_a_limit_has_all_the_time_in_the_world() =>
        Assert.Equal(3.4028235e38f, SpadesTable.New.GetTimeLimit(99));

    /// <summary>
    /// The keys stay in the order 7, 3, 9 and are not sorted.
    /// </summary>
    [Fact]
    public void A_table_keeps_its_seats_in_order_and_never_changes()
    {
        var table = new SeatTable<int>([7, 3, 9], 0);

        var next = table.With(3, 5);

        Assert.Equal([(7u, 0), (3u, 5), (9u, 0)], next.Select(seat => (seat.Key, seat.Value)));
        Assert.Equal(0, table[3]);
        Assert.Throws<KeyNotFoundException>(() => table[8]);
    }
}
