/*
 * Checks that two teams of two get alternating seats, so that 7 3|9 2 gives 3 2 7 9, and that
 * other splits keep the fallback order.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class SeatOrderTests : LoopTest
{
    [Theory]
    [InlineData("two pairs", "7 3|9 2", "3 2 7 9")]
    [InlineData("three against one", "7 3 9|2", "2 3 7 9")]
    [InlineData("one team", "7 3", "2 3 7 9")]
    [InlineData("a player without a team", "7 3|9 4", "2 3 7 9")]
    public void Partners_sit_opposite_each_other(string story, string teams, string seats)
    {
        // The place of a team in the text becomes its key.
        var members = teams.Split('|').Index().ToDictionary(
            team => team.Index.ToString(), IReadOnlyList<uint> (team) => [.. team.Item.Split(' ').Select(uint.Parse)]);

        var order = SeatOrder.SortPlayersByTeam(members, fallback: [2, 3, 7, 9]);

        Assert.True(seats == string.Join(' ', order), story);
    }
}
