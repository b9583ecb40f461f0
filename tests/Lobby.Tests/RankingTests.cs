using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Rankings;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class RankingTests
{
    [Theory]
    [InlineData("1 2 3", "2 4 9 -1", "1 2 3 4 |9 |-1")]
    [InlineData("1 2 3", "-1 -1", "1 2 3 |-1 -1")]
    [InlineData("", "7 3 -1", "7 |-1")]
    [InlineData("", "", "")]
    [InlineData("1", "0 2", "1 2")]
    public void Friends_follow_the_best_each_once_with_a_gap_where_others_stand_between(string best, string friends, string expected)
    {
        var lines = RankingLines.Of(Ranks(best), [.. Ranks(friends), null]);
        Assert.Equal(expected, string.Join(' ', lines.Select(line => $"{(line.FollowsGap ? "|" : "")}{line.Score.Ranking}")));
    }

    /// <summary>Whoever is named first is better.</summary>
    private static GameRatingDTO[] Ranks(string all) =>
        [.. all.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select((rank, i) => new GameRatingDTO { Ranking = int.Parse(rank), Rating = 1000 - i })];
}
