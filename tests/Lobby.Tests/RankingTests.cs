/*
 * Checks which lines RankingLines makes of the best players and the user's friends, and how the
 * rankings page behaves when the boards come late or one of them fails.
 */
using System.Globalization;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Rankings;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class RankingTests : LobbyTest
{
    [Theory]
    [InlineData("1 2 3", "2 4 9 -1", "1 2 3 4 |9 |-1")]
    [InlineData("1 2", "2 2b 6 6b", "1 2 2 |6 6")]
    [InlineData("1 2 2", "4 4b 6 8", "1 2 2 4 4 6 |8")]
    [InlineData("1 2 3", "-1 -1b", "1 2 3 |-1 -1")]
    [InlineData("-1", "-1b", "-1 -1")]
    [InlineData("", "7 -1", "7 |-1")]
    [InlineData("", "", "")]
    public void Friends_follow_the_best_each_once_with_a_gap_where_others_stand_between(string best, string friends, string expected)
    {
        // Equal texts have equal hash codes, so "2" in both lists is one user and "2b" is another
        // who shares the place. With "1 2 3" and "2 4 9 -1", the friend 2 isn't repeated, 4
        // follows 3 directly, and 9 and -1 each follow a gap. The null added to the friends must
        // yield no line.
        var lines = RankingLines.Of(Ranks(best), [.. Ranks(friends), null]);
        Assert.Equal(expected, string.Join(' ', lines.Select(line => (line.FollowsGap ? "|" : "") + line.Score.Ranking.ToString(CultureInfo.InvariantCulture))));
    }

    [Fact]
    public void The_page_can_be_closed_before_the_boards_come_and_a_missing_board_hides_no_other()
    {
        Start("Rowan");
        Network.Held = "/leaderboard";
        var visit = Visit();
        Assert.Empty(Seen<MyLeaderboardControl>());
        Press("close");
        Loop.Step(1);
        Assert.Equal(new(new Link.Games()), visit.Result);
        Network.LetGo();

        // Solitaire has no ranking.
        Network.Lost = "/leaderboard/11";
        Visit();
        // Games for one player are left out by the filter, and the lost board takes away one more.
        Assert.Equal(App.Games.GameList.Count(game => game.PlayersMax > 1) - 1, Seen<MyLeaderboardControl>().Count());
    }

    /// <summary>
    /// Returns the running task without waiting for its end, so that a test can act on the open
    /// page and read the result later.
    /// </summary>
    private Task<LandingSubFlowResult> Visit()
    {
        var visit = new RankingsFlow(App, Header).Execute(default);
        Loop.Step(1);
        return visit;
    }

    /// <summary>Players with these places. Of two players who share a place, the second has a "b". Their ratings fall from the first to the last.</summary>
    private static GameRatingDTO[] Ranks(string all) =>
    [
        .. all.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select((player, i) => new GameRatingDTO
        {
            UserProfilePublic = new() { UserId = player.GetHashCode() },
            Ranking = int.Parse(player.TrimEnd('b'), CultureInfo.InvariantCulture),
            Rating = 1000 - i,
        }),
    ];
}
