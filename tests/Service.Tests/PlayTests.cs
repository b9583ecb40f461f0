/*
 * Checks a game backend from outside, calling its API as the apps of its users and as a game
 * server, and reading back ratings, ranks, rewards, coins and store items. Nearly every test
 * starts a service of its own, creates people in it, and either seats them in one room with Meet
 * or lets one person play offline or shop. For online games the game server then reports the end,
 * mostly after a start, and the test reads what changed. Time is service.Time, which moves when a
 * test advances it, so days and deadlines pass at once. Two tests skip the service and call
 * EloCalculator directly.
 */
using System.Globalization;
using Dapper;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Service.Play;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>
/// Some numbers recur in the expectations below. A player without a rating in a game counts as 400,
/// a new user owns 250 coins (a deck for 100 leaves 150), and a rank of -1 means no place in the
/// ranking. Tests that take a Door run once in process and once over HTTP, with the same
/// expectations for both.
/// </summary>
public class PlayTests
{
    /// <summary>
    /// Follows one room through two deals: start, a player who leaves, end, the same end reported
    /// again, and then a second start and end. It also reads the result through each kind of
    /// leaderboard call, so a change to how ratings are stored or shown is likely to show up here.
    /// </summary>
    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_game_played_online_is_rated_once_and_frees_its_players(Door door)
    {
        await using var service = await Start(door);
        List<Person> people =
        [
            await service.Member("0@example.org"), await service.Member("1@example.org"),
            await service.Member("2@example.org"), await service.Member("3@example.org"),
        ];
        var room = await Meet(Games.Spades, people);
        // Reporting the start of a game is reserved for game servers. The same call made by a
        // player's app must be refused, or players could report their own games.
        Assert.Equal("Unauthorized", await Refusal(people[0].App.Call(GameserverApi.EventStartedGame.With(room))));

        var server = service.GameServer();
        // The joined players are compared as a sequence, so the room must list them in the order
        // in which Meet let them join.
        Assert.Equal(people.Select(person => person.Id), (await server.Call(RoomApi.GetRoom.With(room))).Players!.Joined!.Select(player => player.UserId));
        await server.Call(GameserverApi.EventStartedGame.With(room));
        Assert.Equal(UserStatusEnumDTO.InGame, (await people[0].App.Call(UserApi.GetCurrentUser)).UserStatus);
        // The game counts for a player who leaves before its end.
        await people[3].App.Call(RoomApi.LeaveRoom.With(-1, new()));

        // Positions are keyed by the user's id as text, and the lower number is the better place.
        // The first two people share position 1 and the last two position 2, which makes
        // neighbours in the order of joining partners in Spades.
        var end = new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = people.ToDictionary(person => $"{person.Id}", person => people.IndexOf(person) < 2 ? 1 : 2),
        };
        var result = await server.Call(GameserverApi.EventEndedGame.With(room, end));
        // Each tuple holds old rating, new rating and new rank. Equal ratings share a rank and the
        // next rank skips ahead: two players at 410 are both 1, so the two at 390 are 3, not 2.
        Assert.Equal([(400, 410, 1), (400, 410, 1), (400, 390, 3), (400, 390, 3)], people.Select(person =>
        {
            var score = result.UserNewHighScoreMap![$"{person.Id}"];
            return ((int)score.OldRating, (int)score.NewRating, score.NewRank);
        }));
        // A game server may send its report twice. The second answer must equal the first, old
        // ratings included, which would not hold if the game were rated again from 410 and 390.
        Assert.Equal(result, await server.Call(GameserverApi.EventEndedGame.With(room, end)));
        // The end of the game must clear the room of its players, or they could not be matched
        // anew.
        Assert.Null((await people[0].App.Call(UserApi.GetCurrentUser)).RoomId);

        var rating = await people[0].App.Call(LeaderboardApi.GetLeaderboardUserGameRating.With(Games.Spades, people[2].Id));
        Assert.Equal((390, 3, true), (rating!.Rating, rating.Ranking, rating.ShowRating));
        // A game that the user has not played yields null rather than a rating of 400, so callers
        // have to handle both.
        Assert.Null(await people[0].App.Call(LeaderboardApi.GetLeaderboardUserGameRating.With(Games.Hearts, people[2].Id)));
        Assert.Equal([410, 410, 390, 390],
            (await people[0].App.Call(LeaderboardApi.GetLeaderboardTopX.With(Games.Spades))).Scores!.Select(score => score.Rating));
        // The list has one board for the one game that was played, and no entries for the others.
        var board = Assert.Single(await people[0].App.Call(LeaderboardApi.GetUserLeaderboards.With(people[0].Id)));
        Assert.Equal(("SPADES", 410, 0), (board.Game!.GameCode, board.MyScore!.Rating, board.FriendScores!.Count));

        // The next deal in the same room.
        await server.Call(GameserverApi.EventStartedGame.With(room));
        Assert.Equal(UserStatusEnumDTO.InGame, (await people[0].App.Call(UserApi.GetCurrentUser)).UserStatus);
        // The same report object is reused with its old positions, and just the end method
        // differs. A room error must leave the ratings at 410 and 390, although the positions
        // would name winners, and the answer still lists all four players.
        end.EndMethod = RoomEndMethodEnumDTO.Roomerror;
        Assert.Equal([410.0, 410, 390, 390],
            (await server.Call(GameserverApi.EventEndedGame.With(room, end))).UserNewHighScoreMap!.Values.Select(score => score.NewRating));
        Assert.Equal(410, (await people[0].App.Call(LeaderboardApi.GetLeaderboardUserRating.With(people[0].Id))).Single().Rating!.Rating);
    }

    /// <summary>The positions, the player who has left before the end, and the new ratings. The other seats are those of computer players.</summary>
    [Theory]
    [InlineData(Games.Hearts, "0 1 1 2", null, "410 402 402 390")]
    [InlineData(Games.Hearts, "0 1 1 2", 1, "400 390 400 400")]
    [InlineData(Games.Hearts, "1 3", null, "410 390")]
    [InlineData(Games.GinRummy, "0 1", null, "410 390")]
    [InlineData(Games.GinRummy, "0 0", null, "400 400")]
    [InlineData(Games.Spades, "1 1 2", null, "410 410 390")]
    [InlineData(Games.Euchre, "1 1 0", null, "390 390 410")]
    [InlineData(Games.Euchre, "0 0", null, "400 400")]
    [InlineData(Games.Spades, "1 1 2 2", 0, "390 400 400 400")]
    [InlineData(Games.Spades, "2 2 1 1", 0, "390 400 400 400")]
    [InlineData(Games.Spades, "1 1 2 2", 3, "400 400 400 390")]
    [InlineData(Games.Spades, "0 0 0", 2, "400 400 390")]
    [InlineData(Games.Spades, "", 1, "400 390 400 400")]
    public async Task Places_count_for_all_players_but_if_one_leaves_only_that_one_has_lost(long game, string positions, int? leaver, string after)
    {
        // In the rows with a leaver, the positions must have no effect. For Spades with "1 1 2 2"
        // and leaver 0, the first player drops to 390 despite holding the better position, while
        // partner and opponents stay at 400.
        await using var service = await Start(Door.InProcess);
        var people = new List<Person>();
        // The number of people comes from the expected ratings, because the positions can be
        // empty. The last row has no positions at all, but its four ratings still seat four
        // people.
        foreach (var _ in after.Split(' '))
            people.Add(await service.Person());
        var room = await Meet(game, people);
        var server = service.GameServer();
        await server.Call(GameserverApi.EventStartedGame.With(room));
        // Without a leaver the game is reported as finished and the disconnected user is 0, which
        // stands for nobody. Empty entries are removed from the split because splitting an empty
        // text would otherwise give one empty position, and int.Parse would throw on it.
        await server.Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
        {
            EndMethod = leaver is null ? RoomEndMethodEnumDTO.Gamefinished : RoomEndMethodEnumDTO.Playerdisconnected,
            PlayerPositions = positions.Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select((position, i) => ($"{people[i].Id}", int.Parse(position))).ToDictionary(),
            DisconnectedUserId = leaver is { } left ? people[left].Id : 0,
        }));

        // Someone whose rating was not touched may have none stored, so null is read as the
        // starting value of 400. The expected text therefore does not tell an unchanged rating
        // from a missing one.
        var ratings = new List<int>();
        foreach (var person in people)
            ratings.Add((await person.App.Call(LeaderboardApi.GetLeaderboardUserGameRating.With(game, person.Id)))?.Rating ?? 400);
        Assert.Equal(after, string.Join(' ', ratings));
    }

    /// <summary>All players are at the table, but the beginning of the game is not reported yet.</summary>
    [Theory]
    [InlineData("3", false)]
    [InlineData("3", true)]
    [InlineData("0 1 2 3", false)]
    public async Task Leaving_the_room_before_the_game_does_not_save_a_player_from_losing_it(string leaving, bool isReplaced)
    {
        await using var service = await Start(Door.InProcess);
        Person[] people = [await service.Person(), await service.Person(), await service.Person(), await service.Person()];
        var room = await Meet(Games.Spades, people);
        // Each index in the text names a person who leaves. The row "0 1 2 3" empties the room of
        // its people before the start is reported.
        foreach (var i in leaving.Split(' '))
            await people[int.Parse(i)].App.Call(RoomApi.LeaveRoom.With(-1, new()));
        // A newcomer who looks for the same game could be given the free seat. The loss must still
        // go to the person who left it, not to the one who came later.
        if (isReplaced)
            await (await service.Person()).App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));

        var server = service.GameServer();
        await server.Call(GameserverApi.EventStartedGame.With(room));
        var result = await server.Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Playerdisconnected,
            PlayerPositions = people.ToDictionary(person => $"{person.Id}", _ => 1),
            DisconnectedUserId = people[3].Id,
        }));
        // The report gives all four the same position, but the answer may hold one entry alone:
        // the player named as disconnected, who falls from 400 to 390.
        var (user, score) = Assert.Single(result.UserNewHighScoreMap!);
        Assert.Equal(($"{people[3].Id}", 390), (user, score.NewRating));
    }

    [Fact]
    public async Task A_game_counts_even_if_its_beginning_was_not_reported()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Person(), await service.Person());
        var room = await Meet(Games.Spades, ada, bob);
        var end = new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = new() { [$"{ada.Id}"] = 1, [$"{bob.Id}"] = 2 },
        };
        // The end is sent without a start before it, as when that report got lost. The room and
        // its joined players must be enough to rate the game.
        var result = await service.GameServer().Call(GameserverApi.EventEndedGame.With(room, end));
        Assert.True(result.UserNewHighScoreMap![$"{ada.Id}"].NewRating > result.UserNewHighScoreMap[$"{bob.Id}"].NewRating);
    }

    [Fact]
    public async Task Guests_have_no_place_and_neither_has_a_game_for_one_player()
    {
        await using var service = await Start(Door.InProcess);
        var people = new[] { await Of(await service.Guest()), await service.Member("bob@example.org"), await service.Member("cleo@example.org") };
        var (guest, bob, cleo) = (people[0], people[1], people[2]);
        await service.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777" }));
        await Play(Games.Spades, people);
        await Play(Games.Solitaire, bob);
        // The guest has won, but gets -1, and the members behind move up to 1 and 2. The ranks
        // skip the guest instead of leaving a gap.
        Assert.Equal([-1, 1, 2], await Places(Games.Spades));
        Assert.Equal([bob.Id, cleo.Id], await Top(Games.Spades));
        Assert.Equal(-1, (await bob.App.Call(LeaderboardApi.GetLeaderboardUserGameRating.With(Games.Solitaire, bob.Id)))!.Ranking);
        Assert.Empty(await Top(Games.Solitaire));
        // The app expects at least one line in a user's ranking.
        var board = (await bob.App.Call(LeaderboardApi.GetUserLeaderboards.With(bob.Id))).Single(board => board.Game!.GameId == Games.Solitaire);
        Assert.Equal(board.MyScore, Assert.Single(board.Scores!));

        // The rating was kept while the user was a guest. Once the account is upgraded, it enters
        // the ranking without another game, and the other two move down by one.
        await guest.App.Call(AuthApi.UpgradeGuestUser.With(new() { Email = "ada@example.org", Password = "pw" }));
        Assert.Equal([1, 2, 3], await Places(Games.Spades));

        // The order of the arguments decides the result: the first player gets position 1, the
        // next one 2, and so on. No start is reported here.
        async Task Play(long game, params Person[] players)
        {
            var room = await Meet(game, players);
            await service.GameServer().Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
            {
                EndMethod = RoomEndMethodEnumDTO.Gamefinished,
                PlayerPositions = players.Index().ToDictionary(player => $"{player.Item.Id}", player => player.Index + 1),
            }));
        }

        // The requests run side by side, but Task.WhenAll returns the results in the order of the
        // people, so the ranks can be compared as a list.
        async Task<IEnumerable<int>> Places(long game) => await Task.WhenAll(people.Select(async person =>
            (await service.App().Call(LeaderboardApi.GetLeaderboardUserGameRating.With(game, person.Id)))!.Ranking));

        async Task<IEnumerable<long>> Top(long game) => (await service.App().Call(LeaderboardApi.GetLeaderboardTopX.With(game))).Scores!
            .Select(score => score.UserProfilePublic!.UserId);
    }

    [Fact]
    public async Task A_place_in_the_ranking_needs_a_finished_game()
    {
        await using var service = await Start(Door.InProcess);
        Person[] people = [await service.Member("ada@example.org"), await service.Member("bob@example.org")];
        // The first person is named as the one who left and drops to 390. The room error that
        // follows changes nothing, so after two games there is a rating of 390 but still no place,
        // and the top list is empty.
        await Play(RoomEndMethodEnumDTO.Playerdisconnected);
        await Play(RoomEndMethodEnumDTO.Roomerror);
        Assert.Empty((await service.App().Call(LeaderboardApi.GetLeaderboardTopX.With(Games.GinRummy))).Scores!);
        Assert.Equal((390, -1), await Standing(people[0]));
        await Play(RoomEndMethodEnumDTO.Gamefinished);
        // The first finished game brings both players into the ranking. The first person wins from
        // 390 and the second loses from 400, so the two swap ratings.
        Assert.Equal([(400, 1), (390, 2)], [await Standing(people[0]), await Standing(people[1])]);
        // A later game that breaks off takes no place away.
        await Play(RoomEndMethodEnumDTO.Roomerror);
        Assert.Equal([(400, 1), (390, 2)], [await Standing(people[0]), await Standing(people[1])]);

        // An account that is closed during a game stays until its end, but without a place.
        await service.GameServer().Call(GameserverApi.EventStartedGame.With(await Meet(Games.GinRummy, people)));
        await people[0].App.Call(AuthApi.DisableAccount.With(people[0].Id));
        // Closing the account takes the place away at once, while the rating of 400 can still be
        // read because the game is running. The other player moves up from 2 to 1.
        Assert.Equal([(400, -1), (390, 1)], [await Standing(people[0]), await Standing(people[1])]);

        // All games have the same positions, with the first person ahead, and name that person as
        // disconnected, even when the game is finished or has a room error. The end method alone
        // decides which of these facts count.
        async Task Play(RoomEndMethodEnumDTO end)
        {
            var room = await Meet(Games.GinRummy, people);
            await service.GameServer().Call(GameserverApi.EventStartedGame.With(room));
            await service.GameServer().Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
            {
                EndMethod = end,
                PlayerPositions = people.Index().ToDictionary(player => $"{player.Item.Id}", player => player.Index),
                DisconnectedUserId = people[0].Id,
            }));
        }

        async Task<(int, int)> Standing(Person person)
        {
            var rating = await service.App().Call(LeaderboardApi.GetLeaderboardUserGameRating.With(Games.GinRummy, person.Id));
            return (rating!.Rating, rating.Ranking);
        }
    }

    /// <summary>The positions of the people, who sit side by side. The other seats are those of computer players.</summary>
    [Theory]
    [InlineData(Games.Spades, "1 1", false)]
    [InlineData(Games.Spades, "0 0", false)]
    [InlineData(Games.Spades, "0 0 0", true)]
    [InlineData(Games.Spades, "1 1 0 0", true)]
    [InlineData(Games.Hearts, "3", false)]
    [InlineData(Games.Hearts, "0 0", true)]
    public async Task A_place_in_the_ranking_needs_people_on_several_sides(long game, string positions, bool hasPlace)
    {
        // In Spades two neighbours are partners, so "1 1" is one side against computer players and
        // earns no place, while a third person sits on the other side. In Hearts everyone plays
        // alone, so two people are enough. Ties count too: "0 0 0" changes no rating but still
        // gives places.
        await using var service = await Start(Door.InProcess);
        var people = new List<Person>();
        foreach (var _ in positions.Split(' '))
            people.Add(await service.Person());
        var result = await service.GameServer().Call(GameserverApi.EventEndedGame.With(await Meet(game, people), new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = people.Zip(positions.Split(' ')).ToDictionary(player => $"{player.First.Id}", player => int.Parse(player.Second)),
        }));
        Assert.All(result.UserNewHighScoreMap!.Values, score => Assert.Equal(hasPlace, score.NewRank > 0));
    }

    [Fact]
    public async Task Nobody_loses_a_game_by_leaving_it_for_an_update()
    {
        await using var service = await Start(Door.InProcess);
        Announce(inSeconds: 60);
        // The update is still 60 seconds away, so leaving costs the usual 10 points. The next call
        // comes exactly at its start, when leaving is free.
        Assert.Equal(390, await Leave());
        service.Time.Advance(60);
        Assert.Equal(400, await Leave());

        // For half a minute, apps may not have heard yet that the update begins later.
        Announce(inSeconds: 3600);
        service.Time.Advance(15);
        // The update has been put off by an hour, but 15 seconds after that notice leaving is
        // still free. After 35 seconds the grace of half a minute is over, and a loss counts
        // again.
        Assert.Equal(400, await Leave());
        service.Time.Advance(20);
        Assert.Equal(390, await Leave());

        // While the service is away, other game servers can't report, and their players go, too.
        service.Time.Advance(3600);
        // This moment lies 60 seconds before the restart. A game that ended then is forgiven when
        // reported afterwards, while one that ends at the time of the restart is a loss again. The
        // reported end time decides, not the time at which the report arrives.
        var left = service.Time.GetUtcNow().UtcDateTime;
        service.Time.Advance(60);
        await service.Restart();
        Assert.Equal(400, await Leave(left));
        Assert.Equal(390, await Leave(service.Time.GetUtcNow().UtcDateTime));

        // With two dollar signs, single braces are plain JSON and double braces insert a value.
        // The format O writes the time with its UTC mark, so it is not read as local time. Each
        // call replaces the whole file, and so the earlier notice.
        void Announce(int inSeconds) => File.WriteAllText(
            Path.Combine(service.Folder, "notices.json"),
            $$"""{"plannedUpdates": [{"id": 1, "updateStartDateUtc": "{{service.Time.GetUtcNow().UtcDateTime.AddSeconds(inSeconds):O}}"}]}""");

        // Each call uses two new people, so that earlier losses don't add up, and the result is
        // either 390 or 400. Without a time, the report leaves EndedAt null.
        async Task<int> Leave(DateTime? at = null)
        {
            Person[] people = [await service.Person(), await service.Person()];
            var room = await Meet(Games.GinRummy, people);
            await service.GameServer().Call(GameserverApi.EventStartedGame.With(room));
            await service.GameServer().Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
            {
                EndMethod = RoomEndMethodEnumDTO.Playerdisconnected,
                DisconnectedUserId = people[0].Id,
                EndedAt = at,
            }));
            return (await service.App().Call(LeaderboardApi.GetLeaderboardUserGameRating.With(Games.GinRummy, people[0].Id)))?.Rating ?? 400;
        }
    }

    [Fact]
    public async Task Offline_games_that_are_too_short_do_not_count()
    {
        await using var service = await Start(Door.InProcess);
        var ada = await service.Person();
        // No time passes between the beginning and the end of these games, so even 50 reported
        // wins give no progress.
        for (var i = 0; i < 50; i++)
            await End(await Begin());
        Assert.Equal(0, await Wins());

        // Games that run at the same time don't count, either.
        var games = new List<SoloGameResultDTO>();
        for (var i = 0; i < 50; i++)
            games.Add(await Begin());
        service.Time.Advance(60);
        foreach (var game in games)
            await End(game);
        // All 50 games lasted a minute, but over the same minute, so one win counts. The goal asks
        // for 3 wins, so the 1 is not caused by reaching its limit.
        Assert.Equal(1, await Wins());

        Task<SoloGameResultDTO> Begin() => ada.App.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Hearts }));

        async Task End(SoloGameResultDTO game)
        {
            game.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "win", ["GameCode"] = "HEARTS" };
            await ada.App.Call(GameApi.UpdateSoloGameResult.With(game));
        }

        // Goal 5 counts the wins of a day. Its progress can be null, which is read as 0.
        async Task<int> Wins() => (await ada.App.Call(ProgressionApi.GetEventGoalsAndProgress.With(ada.Id)))
            .Single(goal => goal.EventGoal!.Id == 5).EventProgress?.Value ?? 0;
    }

    /// <summary>The size of a team, positions, old ratings and new ones. Where users are missing in a team, it has computer players.</summary>
    [Theory]
    [InlineData(1, "1 2 3 4", "1000 1000 1000 1000", "1010 1003 997 990")]
    [InlineData(1, "1 2", "1200 1000", "1205 995")]
    [InlineData(1, "2 1", "1200 1000", "1185 1015")]
    [InlineData(1, "1 2", "-100 0", "-74 -13")]
    [InlineData(1, "0 0 1 2", "400 400 400 400", "408 408 397 390")]
    [InlineData(1, "0 1 1 1", "400 400 400 400", "410 400 400 400")]
    [InlineData(1, "0 0 0 0", "600 1000 2010 900", "600 1000 2010 900")]
    [InlineData(1, "2", "400", "400")]
    [InlineData(2, "1 1 2 2", "1000 1000 1000 1000", "1010 1010 990 990")]
    [InlineData(2, "1 1 2 2", "5000 5000 5000 5000", "5005 5005 4995 4995")]
    [InlineData(2, "0 0 0 0", "600 1000 2010 900", "600 1000 2010 900")]
    [InlineData(2, "2 1 1", "1200 800 800", "1190 810 810")]
    [InlineData(2, "1 2", "400 400", "410 390")]
    [InlineData(2, "1 1", "400 800", "400 800")]
    public void A_game_changes_ratings_by_how_surprising_it_is(int teamSize, string positions, string before, string after) =>
        Assert.Equal(Numbers(after), EloCalculator.CalculateNewRatings(Numbers(positions), Numbers(before), teamSize));

    [Fact]
    public void Among_equals_a_better_place_always_earns_more()
    {
        // Each number from 0 to 255 encodes the positions of four players, two bits for each, so
        // the loop covers all 4 × 4 × 4 × 4 combinations, ties included. For example, 27 is 00 01
        // 10 11 in binary and gives users 0 to 3 the positions 3, 2, 1 and 0.
        for (var places = 0; places < 256; places++)
        {
            var positions = Enumerable.Range(0, 4).ToDictionary(user => (long)user, user => (places >> (2 * user)) & 3);
            var earned = EloCalculator.CalculateNewRatings(positions, positions.Keys.ToDictionary(user => user, _ => 1000), teamSize: 1);
            var best = positions.Keys.OrderBy(user => positions[user]).ToList();
            // Comparing neighbours in the sorted order is enough, as the order carries over to
            // players further apart. The minus sign is needed because a lower position must go
            // with a higher rating. Equal positions compare as 0 on both sides, so a tie must also
            // earn the same.
            foreach (var (user, next) in best.Zip(best.Skip(1)))
                Assert.Equal(positions[user].CompareTo(positions[next]), -earned[user].CompareTo(earned[next]));
        }
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_goal_pays_its_reward_once(Door door)
    {
        await using var service = await Start(door);
        var ada = await service.Person();
        Assert.Equal((0, false), await Progress());
        Assert.Equal("NOT_REACHED", await Refusal(Claim()));

        for (var i = 0; i < 3; i++)
            await PlayOffline("finished", "win");
        await PlayOffline("finished", "loss");
        // Neither a lost game nor one that broke off adds to the goal, so the value stays at the 3
        // wins.
        await PlayOffline("disconnected", "loss");
        Assert.Equal((3, true), await Progress());

        // The second claim is accepted without an error but pays nothing: 250 coins and one reward
        // of 30 make 280. An app can therefore repeat a claim when it got no answer.
        await Claim();
        await Claim();
        Assert.Equal((3, false), await Progress());
        Assert.Equal(280, await CoinsOf(ada));

        // A day later the progress starts from 0 again, and yesterday's wins can't be used for
        // another claim.
        service.Time.Advance(24 * 3600);
        Assert.Equal((0, false), await Progress());
        Assert.Equal("NOT_REACHED", await Refusal(Claim()));

        async Task PlayOffline(string method, string state)
        {
            var result = await ada.App.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Hearts }));
            Assert.Equal((ada.Id, Games.Hearts), (result.UserId, result.GameId));
            // A minute must pass before the end is reported, because a game that is too short does
            // not count towards the goal.
            service.Time.Advance(60);
            result.Data = new() { ["GameEndingMethod"] = method, ["GameEndingState"] = state, ["GameCode"] = "HEARTS" };
            var stored = await ada.App.Call(GameApi.UpdateSoloGameResult.With(result));
            Assert.Equal((state, service.Time.GetUtcNow().UtcDateTime), (stored.Data!["GameEndingState"], stored.EndTime));
            // A later report changes nothing.
            result.Data["GameEndingState"] = "win";
            // The first report is final: sending a win after a loss returns the stored result
            // unchanged. If it were taken over, the lost games above would raise the progress
            // beyond 3. A result can't be reported by another user either, who is told that it
            // doesn't exist.
            Assert.Equal(stored, await ada.App.Call(GameApi.UpdateSoloGameResult.With(result)));
            Assert.Equal("NOT_FOUND", await Refusal((await service.Person()).App.Call(GameApi.UpdateSoloGameResult.With(result))));
        }

        Task Claim() => ada.App.Call(ProgressionApi.ClaimUserEventReward.With(5, ada.Id, new() { FlagAsSeen = true }));

        async Task<(int Value, bool New)> Progress()
        {
            var goal = (await ada.App.Call(ProgressionApi.GetEventGoalsAndProgress.With(ada.Id))).Single(goal => goal.EventGoal!.Id == 5);
            Assert.Equal((3, PeriodLimitEnumDTO.Day), (goal.EventGoal!.Limit, goal.EventGoal.PeriodLimit));
            // IsNew is true while the goal is reached and its reward not yet collected, and goes
            // back to false after the claim although the value stays at 3.
            return (goal.EventProgress?.Value ?? 0, goal.Reward!.IsNew);
        }
    }

    [Fact]
    public async Task A_reward_that_is_not_collected_is_paid_once_when_its_day_or_week_is_over()
    {
        const int Day = 24 * 3600;
        await using var service = await Start(Door.InProcess);
        var (ada, bea) = (await Of(await service.Guest()), await Of(await service.Guest()));
        // From a Thursday to the last minutes of Saturday.
        service.Time.Advance((3 * Day) - 300);
        await Win(ada);
        await Win(ada);
        await Win(ada);
        await Win(bea);
        // The next game ends at midnight, as the first of the new day. It must not take the reward of the last one.
        await Win(bea, secondsBefore: 58, secondsAfter: 2);
        // The first win of Saturday is worth 10 coins, so 250 become 260. They are paid although
        // the clean-up ran two seconds before midnight and is not due again, so recording the
        // first win of a new day must settle the old one.
        Assert.Equal(260, await CoinsOf(bea));

        service.Time.Advance(5);
        // Five seconds later the clean-up is due again and pays the uncollected rewards of ada: 10
        // for a win and 30 for three wins, 290 in all. For bea nothing is added, as her 10 were
        // paid already.
        Assert.Equal((290, 260), (await CoinsOf(ada), await CoinsOf(bea)));
        for (var i = 0; i < 14; i++)
            await Win(bea);
        // This also holds for a user who comes back after a year, when the server was restarted.
        service.Time.Advance(365 * Day);
        await service.Restart();
        // With the win at midnight, bea has 15 wins since the new day began. They bring the two
        // daily rewards of 10 and 30 and another one of 60. A day later the sums must be the same,
        // so nothing is paid twice.
        Assert.Equal((290, 260 + 10 + 30 + 60), (await CoinsOf(ada), await CoinsOf(bea)));
        service.Time.Advance(Day);
        Assert.Equal((290, 360), (await CoinsOf(ada), await CoinsOf(bea)));

        async Task Win(Person person, int secondsBefore = 30, int secondsAfter = 30)
        {
            var result = await person.App.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Hearts }));
            service.Time.Advance(secondsBefore);
            // This request runs the regular clean-up, which pays rewards. The next one comes too soon to run it again.
            await CoinsOf(person);
            service.Time.Advance(secondsAfter);
            result.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "win", ["GameCode"] = "HEARTS" };
            await person.App.Call(GameApi.UpdateSoloGameResult.With(result));
        }
    }

    [Fact]
    public async Task Rewards_of_many_users_are_paid_a_few_at_a_time()
    {
        await using var service = await Start(Door.InProcess);
        await service.Guest();
        using var data = service.OpenDatabase();
        // The 600 users start without coins, and each has two rewards waiting from long ago: goal
        // 4 with one win and goal 5 with three. Their common creation time tells them apart from
        // the guest, so that the sum below counts them alone.
        data.Execute(
            """
            WITH RECURSIVE number(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM number WHERE n < 600)
            INSERT INTO user (hash, preferences, hard_coins, created_at) SELECT n, '{}', 0, 9999999999 FROM number;
            INSERT INTO progress (user_id, goal_id, began_at, value) SELECT id, 4, 1, 1 FROM user WHERE hard_coins = 0;
            INSERT INTO progress (user_id, goal_id, began_at, value) SELECT id, 5, 1, 3 FROM user WHERE hard_coins = 0
            """);
        var paid = new List<long>();
        service.Time.Advance(24 * 3600);
        // Five seconds are enough to make the clean-up due, and a plain request for the list of
        // games sets it off. Each pass thus records the coins after one more round of payments.
        while (paid.Count < 4)
        {
            service.Time.Advance(5);
            await service.App().Call(GameApi.GetGamesList);
            paid.Add(data.ExecuteScalar<long>("SELECT SUM(hard_coins) FROM user WHERE created_at = 9999999999"));
        }
        // A round pays at most 500 rewards. The first pays 500 of the 600 tens, the second the
        // other 100 and 400 of the thirties, and the third the last 200 thirties. The fourth finds
        // nothing left, so the sum stays at 24000.
        Assert.Equal([5000, 6000 + (400 * 30), 6000 + (600 * 30), 6000 + (600 * 30)], paid);
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task What_is_bought_is_paid_once_and_worn_alone(Door door)
    {
        await using var service = await Start(door);
        var ada = await service.Person();
        var offers = await ada.App.Call(StoreApi.GetStoreItems);
        var deck = offers.Single(offer => offer.Name == "Large Classic");
        Assert.Equal((100, PaymentTypeDTO.Hardcoin), (deck.HardCoins, deck.PaymentType));
        Assert.Equal("NOT_OWNED", await Refusal(Wear(deck)));

        await Buy(deck);
        // The refused purchase must cost nothing: the deck was paid once, and 250 less 100 leaves
        // 150 coins.
        Assert.Equal("ALREADY_OWNED", await Refusal(Buy(deck)));
        Assert.Equal(150, await CoinsOf(ada));
        Assert.Equal("NOT_ENOUGH_COINS", await Refusal(Buy(offers.Single(offer => offer.Name == "Walnut"))));
        Assert.Equal("INVALID_VALUE", await Refusal(ada.App.Call(StoreApi.BuyStoreItem.With(null))));

        Assert.Equal(["Classic"], await Worn());
        await Wear(deck);
        // Putting on a deck takes off the one worn before, so the list must hold one name and not
        // two.
        Assert.Equal(["Large Classic"], await Worn());

        // Each offer of free coins can be taken once a day.
        var coins = offers.Single(offer => offer.ImageUrl == "standard");
        // The offer of free coins costs 0, and an End with its default value means that it is
        // open. Once taken, the offer gets an End until it can be taken again, which is what Ended
        // looks for.
        Assert.Equal((0, default(DateTime)), (coins.HardCoins, coins.End));
        await Buy(coins);
        Assert.Equal("SOLD_OUT", await Refusal(Buy(coins)));
        Assert.Equal(153, await CoinsOf(ada));
        Assert.Equal([coins.Id], await Ended());
        service.Time.Advance(24 * 3600);
        Assert.Empty(await Ended());
        await Buy(coins);
        // The clock was ahead then, and has been set back.
        service.Time.Advance(-24 * 3600);
        // The last taking now lies a day in the future, and must not lock the offer until the
        // clock catches up. The coins can be taken again even though the first taking was on this
        // same day.
        Assert.Empty(await Ended());
        await Buy(coins);

        async Task<IEnumerable<long>> Ended() =>
            (await ada.App.Call(StoreApi.GetStoreItems)).Where(offer => offer.End != default).Select(offer => offer.Id);

        Task Buy(StoreItemDTO offer) => ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = offer.Id }));

        // Single throws for an offer with several items, so this helper suits single items but not
        // packs.
        Task Wear(StoreItemDTO offer) => ada.App.Call(
            InventoryApi.ActivateInventoryItem.With(new() { InventoryItemId = offer.InventoryItems!.Single().InventoryItem!.Id }));

        async Task<string?[]> Worn() =>
        [
            .. (await ada.App.Call(InventoryApi.GetUserInventoryItems))
                .Where(item => item.Active && item.InventoryItem!.Type == InventoryItemTypeDTO.Carddeck).Select(item => item.InventoryItem!.Name),
        ];
    }

    [Fact]
    public async Task The_buyer_of_a_pack_gets_the_items_that_are_missing()
    {
        await using var service = await Start(Door.InProcess);
        var ada = await service.Person();
        var offers = await ada.App.Call(StoreApi.GetStoreItems);
        // One item of the pack is bought on its own first. The pack must still be sold and add the
        // two missing items, but once all three are owned, both the pack and its single items are
        // refused.
        await Buy("Saoirse");
        await Buy("The Lucky Three");
        Assert.Equal("ALREADY_OWNED", await Refusal(Buy("The Lucky Three")));
        Assert.Equal("ALREADY_OWNED", await Refusal(Buy("Lucia")));
        Assert.Equal(50, await CoinsOf(ada));
        // Items with ids up to 21 are left out of the comparison. The rest comes in a fixed order
        // that is not the order of buying, since Saoirse was bought first but is listed second.
        var bought = (await ada.App.Call(InventoryApi.GetUserInventoryItems)).Where(item => item.InventoryItem!.Id > 21);
        Assert.Equal(["Lucia", "Saoirse", "Joaquin"], bought.Select(item => item.InventoryItem!.Name));
        // These are the first coins of a new user, and no offer.
        Assert.Equal("ALREADY_OWNED", await Refusal(ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = 1000 }))));

        Task Buy(string name) =>
            ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = offers.Single(offer => offer.Name == name).Id }));
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task The_games_can_be_listed_without_an_account(Door door)
    {
        await using var service = await Start(door);
        var games = await service.App().Call(GameApi.GetGamesList);
        Assert.Contains(("GIN_RUMMY", 2), games.Select(game => (game.GameCode!, game.PlayersMax)));
        foreach (var game in games)
        {
            Assert.True(game.GameInfoText is not null, $"{game.GameCode} lacks its rules in a few words, a file such as games/hearts.md.");
            // The text is fetched from its address, so a dead link fails as well. It has to
            // contain a list item that begins in bold, in Markdown.
            Assert.Contains("\n- **", await service.Web.Text(game.GameInfoText.Url!));
            foreach (var picture in new[] { game.CatalogImage, game.GameInfoBannerImage, game.GameInfoTitleImage, game.GameInfoVideoPreviewImage })
            {
                Assert.True(picture is not null, $"{game.GameCode} lacks a picture. tools/catalogue draws them.");
                // The size in the list must be that of the bytes really served, or an app could
                // not rely on it to notice a changed picture.
                Assert.Equal(picture.SizeInBytes, (await service.Web.Bytes(picture.Url!)).Length);
                // An app would show an old picture for ever if the new one had the same address and size.
                Assert.EndsWith($"{picture.MediaId}", picture.Url);
            }
        }
    }

    /// <summary>These users look for the same game, and meet in one room.</summary>
    private static async Task<long> Meet(long game, params IReadOnlyList<Person> people)
    {
        // The people join one after the other, not in parallel, because the order of joining
        // decides who sits side by side, and so who are partners in Spades. At least one person is
        // needed, since the first one's app is asked for the room.
        foreach (var person in people)
            await person.App.Call(LobbyApi.JoinLobby.With(game, new()));
        return (await people[0].App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
    }

    /// <summary>
    /// This is a request like any other, so it can set off the clean-up that pays rewards. Reading
    /// the coins may therefore raise them, and tests depend on when it is called.
    /// </summary>
    private static async Task<int> CoinsOf(Person person) => (await person.App.Call(UserApi.GetCurrentUser)).UserCurrencies!.HardCoins;

    /// <summary>
    /// The index of each number becomes the user's id, so "1 2" gives user 0 the value 1 and user 1
    /// the value 2. Positions and ratings read this way match by index.
    /// </summary>
    private static Dictionary<long, int> Numbers(string text) =>
        text.Split(' ').Select((number, i) => ((long)i, int.Parse(number, CultureInfo.InvariantCulture))).ToDictionary();
}
