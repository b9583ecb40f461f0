/*
 * Plays game servers and players against a backend that runs inside the test, with a clock that
 * moves only when a test moves it. The constructor signs in one game server account, and Hear
 * reports servers through it, told apart by their ids. FillTable seats two players and marks them
 * ready, Play reports their game as started, and Pass moves the clock while requests keep coming,
 * so that silent servers are noticed. RoomOf and WhereIs then show what the players see. The order
 * counts: which server a table gets depends on who was heard before it was filled.
 */
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>Several game servers, each of which may end at any time.</summary>
public sealed class GameServerTests : IAsyncDisposable
{
    /// <summary>
    /// A field initializer can't await, so this blocks until the service runs. It runs before the
    /// constructor, which needs the service to sign in the game server. DisposeAsync ends the
    /// service after the test.
    /// </summary>
    private readonly TestService service = Start(Door.InProcess).Result;
    private readonly ApiClient account;

    public GameServerTests() => account = service.GameServer();

    public ValueTask DisposeAsync() => service.DisposeAsync();

    [Fact]
    public async Task Only_game_servers_can_report_an_address_for_games()
    {
        // A guest has a valid token, but not that of a game server, so the report is refused. The
        // room opened next shows that the address was not taken over: no server has reported here,
        // and the room gets the default address.
        Assert.Equal("Unauthorized", await Refusal((await service.Guest()).Call(GameserverApi.PutGameServer.With(new() { Address = "evil:1" }))));
        Assert.Equal("udp://localhost:7777", await WhereIs(await OpenRoom()));
    }

    [Fact]
    public async Task A_game_ends_with_its_server_and_rooms_that_wait_move_on()
    {
        var (one, other) = (Guid.NewGuid(), Guid.NewGuid());
        await Hear(one, "one:1");
        await Hear(other, "other:2");
        // Each new room goes to the server with the fewest rooms.
        var players = await FillTable();
        var lasting = await FillTable();
        var waiting = await OpenRoom();
        // Both servers begin with no rooms, and the first table goes to one. The second goes to
        // other, which has 0 rooms against 1. At 1 to 1, the waiting room goes to one again. So
        // one has a running game and a waiting room when it falls silent.
        Assert.Equal(["udp://one:1", "udp://other:2", "udp://one:1"], [await WhereIs(players[0]), await WhereIs(lasting[0]), await WhereIs(waiting)]);
        var room = await Play(players);
        await Play(lasting);
        await using var news = await service.Listen("player");
        // Events go to devices, not to users. Without this call, the listener for "player" would
        // hear nothing of what happens to players[0].
        await players[0].App.Call(PushApi.SaveClientDeviceToken.With(new("player")));

        // In eight steps of three seconds, other reports each time and one not at all. After these
        // 24 seconds, one is given up: its game is gone, its waiting room has moved to other, and
        // the game on other goes on. The lost game leaves no rating, as nobody has won or lost it.
        await Pass(24, other, "other:2");
        Assert.Equal(["eroomoccupancychanged"], news.All);
        Assert.Null(await RoomOf(players[0]));
        Assert.NotNull(await RoomOf(lasting[0]));
        Assert.Equal("udp://other:2", await WhereIs(waiting));
        Assert.Empty(await players[0].App.Call(LeaderboardApi.GetLeaderboardUserRating.With(players[0].Id)));

        // The players of the lost game begin another one at once.
        await Play(await FillTable(players));
        Assert.Equal("udp://other:2", await WhereIs(players[0]));

        // The server was only out of reach. Players who gave its game up meanwhile have not lost it.
        await Hear(one, "one:1");
        // Position 0 is the winner's. The same object is sent first as a broken-off game and then
        // as a finished one, so only the method of ending makes the difference between the two
        // answers.
        var end = new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Playerdisconnected,
            PlayerPositions = new() { [$"{players[0].Id}"] = 0, [$"{players[1].Id}"] = 1 },
            DisconnectedUserId = players[1].Id,
        };
        // The report names players[1] as the one who disconnected, but both had left the lost game
        // for another one before the server was back. So the map of new ratings is empty.
        Assert.Empty((await account.Call(GameserverApi.EventEndedGame.With(room, end))).UserNewHighScoreMap!);
        end.EndMethod = RoomEndMethodEnumDTO.Gamefinished;
        // The loop only repeats the report, once for each of the two players. The rating is 410
        // both times, so a game that is reported twice is counted once.
        foreach (var _ in players)
            Assert.Equal(410, (await account.Call(GameserverApi.EventEndedGame.With(room, end))).UserNewHighScoreMap![$"{players[0].Id}"].NewRating);

        // A late report from the lost game is heard, but takes no player out of the new one.
        await account.Call(GameserverApi.EventStartedGame.With(room));
        Assert.Equal("udp://other:2", await WhereIs(players[0]));
    }

    [Fact]
    public async Task A_game_server_that_is_late_with_its_report_gets_no_new_rooms()
    {
        var (late, here) = (Guid.NewGuid(), Guid.NewGuid());
        await Hear(late, "late:1");
        await Hear(here, "here:2");
        await FillTable();
        // Two rounds of three seconds pass. The server here reports in both, late in neither, and
        // the room opened afterwards has to be on here.
        await Pass(6, here, "here:2");
        Assert.Equal("udp://here:2", await WhereIs(await OpenRoom()));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_game_server_that_starts_again_or_says_goodbye_has_no_games_any_more(bool isClosing)
    {
        // The two cases differ in the id of the second report. A server that says goodbye sends
        // its own id with the closing flag. One that has started again comes with a new id at the
        // same address, which tells the backend that the process with the old games is gone.
        var first = Guid.NewGuid();
        await Hear(first, ":7777");
        var players = await FillTable();
        // All players are ready, so they may be at the table already.
        await Hear(isClosing ? first : Guid.NewGuid(), ":7777", isClosing);
        Assert.Null(await RoomOf(players[0]));
    }

    [Fact]
    public async Task The_log_tells_when_a_game_server_joins_and_leaves()
    {
        const string Address = "polar:1";
        var (server, told) = (Guid.NewGuid(), new List<string>());
        // Other entries may be logged as well. Split cuts each message at the phrase with the
        // address, and Skip drops what stands before it, so a message without the phrase adds
        // nothing and one with it adds only its end, such as "has left."
        using var log = Log.Listen(entry => told.AddRange(entry.Message.Split($"The game server at {Address} ").Skip(1)));
        await Hear(server, Address);
        // Nobody reports for 30 seconds. Pass sends requests of an app instead, and these are
        // enough for the backend to notice the silence.
        await Pass(30);
        await Hear(server, Address);
        await Hear(server, Address);
        await Hear(server, Address, isClosing: true);
        // Four reports lead to only three of these lines. The third report comes from a server
        // that is already known, so it is not logged.
        Assert.Equal(["has joined.", "has fallen silent.", "has joined.", "has left."], told);
    }

    [Fact]
    public async Task After_the_backend_was_away_its_game_servers_get_time_to_report()
    {
        var server = Guid.NewGuid();
        await Hear(server, "one:1");
        var players = await FillTable();
        await Play(players);
        // The clock jumps by ten minutes without any request in between, as if the backend had
        // been off. The restart must not take this time for silence of the server, or the game
        // would be gone at once.
        service.Time.Advance(600);
        await service.Restart();
        Assert.NotNull(await RoomOf(players[0]));
        service.Time.Advance(12);
        await Hear(server, "one:1");
        // After the report, 18 seconds of silence are still forgiven, but 24 are not. The two
        // checks enclose the limit without fixing its exact value, so a change of the limit has to
        // stay between them or change these numbers.
        await Pass(18);
        Assert.NotNull(await RoomOf(players[0]));
        await Pass(6);
        Assert.Null(await RoomOf(players[0]));
    }

    [Fact]
    public async Task Game_servers_stay_while_their_reports_cannot_be_saved()
    {
        var server = Guid.NewGuid();
        await Hear(server, "one:1");
        var players = await FillTable();
        await Play(players);
        await Pass(12);
        var file = Path.Combine(service.Folder, "backend.db");
        // Pooled connections keep the file open. Without this, the file might not be movable, or
        // the backend could go on writing to it under its new name.
        SqliteConnection.ClearAllPools();
        File.Move(file, $"{file}.away");
        // A folder with the name of the database makes it impossible to open, so the next report
        // fails with an error that the server sees.
        Directory.CreateDirectory(file);
        await Assert.ThrowsAsync<ApiException>(() => Hear(server, "one:1"));
        service.Time.Advance(12);
        Directory.Delete(file);
        File.Move($"{file}.away", file);
        // The last saved report is 24 seconds old by now, which is enough to lose a game in the
        // other tests. The failed one came halfway, 12 seconds ago, and has to count as a sign of
        // life. After 24 more seconds of real silence, the game does end.
        Assert.NotNull(await RoomOf(players[0]));
        await Pass(24);
        Assert.Null(await RoomOf(players[0]));
    }

    [Fact]
    public async Task The_games_of_a_server_that_is_back_go_on()
    {
        var server = Guid.NewGuid();
        await Hear(server, "one:1");
        var players = await FillTable();
        var room = await Play(players);
        // The backend has no network, but the game goes on.
        await Pass(30);
        Assert.Null(await RoomOf(players[0]));
        await Hear(server, "one:1");
        // Both players get back the same room, not merely a new one. Its id must be the old one
        // because the game server goes on reporting under it.
        Assert.Equal([room, room], [(await RoomOf(players[0]))!.RoomId, (await RoomOf(players[1]))!.RoomId]);
        Assert.Equal(UserStatusEnumDTO.InGame, (await players[0].App.Call(UserApi.GetCurrentUser)).UserStatus);

        // Both positions are 0, so only DisconnectedUserId tells who broke the game off. The
        // players are back in this game, so, unlike after a game they have given up, one rating
        // changes.
        var result = await account.Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Playerdisconnected,
            PlayerPositions = players.ToDictionary(player => $"{player.Id}", _ => 0),
            DisconnectedUserId = players[1].Id,
        }));
        Assert.Equal(390, Assert.Single(result.UserNewHighScoreMap!).Value.NewRating);
    }

    [Fact]
    public async Task Friends_can_talk_again_when_their_game_server_is_back()
    {
        // Hear sends no VoicePort, so this test builds its own report. The request is kept and
        // sent twice, with the same id, which makes the second one a return and not a restart.
        var sign = GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = "one:1", VoicePort = 2 });
        await account.Call(sign);
        var host = await service.Person();
        var room = (await host.App.Call(RoomApi.CreateRoom.With(
            new() { GameId = Games.GinRummy, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 2 }))).RoomId;
        await account.Call(GameserverApi.EventStartedGame.With(room));
        await Pass(27);
        Assert.Null(await RoomOf(host));
        // With this answer, the app goes on asking. After a refusal, it would not.
        Assert.Equal(LiveStreamStartStateEnumDTO.Nostreaming, (await host.App.Call(LiveApi.JoinStreamingChannel)).StreamingStartState);
        await account.Call(sign);
        Assert.Equal(room, (await RoomOf(host))!.RoomId);
        Assert.NotNull((await host.App.Call(LiveApi.JoinStreamingChannel)).ChannelToken);
    }

    [Fact]
    public async Task A_game_that_has_ended_while_its_server_was_away_stays_over()
    {
        var server = Guid.NewGuid();
        await Hear(server, "one:1");
        var players = await FillTable();
        var room = await Play(players);
        await Pass(30);
        // The end is reported while the server itself counts as gone. It has to be remembered:
        // otherwise the return of the server would bring the room back, as it does for games that
        // go on.
        await account.Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO { EndMethod = RoomEndMethodEnumDTO.Roomerror }));
        await Hear(server, "one:1");
        Assert.Null(await RoomOf(players[0]));
    }

    /// <summary>The seconds by which the clock is set, and those for which the backend stands still.</summary>
    [Theory]
    [InlineData(40, 0)]
    [InlineData(-3600, 0)]
    [InlineData(0, 120)]
    public async Task No_player_counts_as_silent_because_the_backend_has_lost_the_time(int ahead, int still)
    {
        var (server, dead) = (Guid.NewGuid(), Guid.NewGuid());
        // This server is heard first and alone, so the first table is its own. The second table
        // goes to the other server, which has no rooms yet. From here on, dead stays silent.
        await Hear(dead, "dead:1");
        var lost = await FillTable();
        await Play(lost);
        await Hear(server, "one:1");
        var players = await FillTable();
        await Play(players);
        var (here, gone) = (await service.Person(), await service.Person());
        foreach (var person in new[] { here, gone })
            await person.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        await Pass(6, server, "one:1");

        // One of the two values is 0 in each case. SetClock changes what the clock shows, 40
        // seconds ahead or an hour back, while Advance lets 120 seconds go by without a request.
        // Right after that, nobody may be missing, not even those who were silent before.
        service.Time.SetClock(ahead);
        service.Time.Advance(still);
        Assert.Equal(2, (await RoomOf(here))!.Players!.Joined!.Count);
        Assert.NotNull(await RoomOf(players[0]));
        Assert.NotNull(await RoomOf(lost[0]));

        // Users and servers that are really gone are given up after the usual time.
        for (var i = 0; i < 14; i++)
        {
            // Fourteen rounds make 42 seconds. The server reports in each, and RoomOf is the sign
            // of life of here. The other person and the dead server send nothing and are given up.
            await Pass(3, server, "one:1");
            await RoomOf(here);
        }
        Assert.Equal([here.Id], (await RoomOf(here))!.Players!.Joined!.Select(player => player.UserId));
        Assert.NotNull(await RoomOf(players[0]));
        Assert.Null(await RoomOf(lost[0]));
    }

    [Fact]
    public async Task A_game_server_does_not_wait_behind_the_requests_of_apps()
    {
        var token = (await service.Person()).App.Configuration.AccessToken;
        // So many changes, and so many requests with passwords, are under way at a time. All others would have to wait.
        var (changes, passwords) = (2, 2);
        using var waiting = new CountdownEvent(changes + passwords);
        using var disk = new ManualResetEventSlim();
        var crowd = Enumerable.Range(0, changes).Select(_ => Task.Run(() => Ask(LobbyApi.JoinLobby.With(Games.Spades, new()))))
            .Concat(Enumerable.Range(0, passwords).Select(_ => Task.Run(() => Ask(AuthApi.DoPasswordUpdate.With(new())))))
            .ToList();
        // Waits until all four requests are admitted and hold their places. The two counts have to
        // match the limits of the service: with fewer, a place would be free and the test would
        // show nothing; with more, this line would wait without end.
        waiting.Wait();
        try
        {
            // Its token has expired, so it signs in first.
            await Hear(Guid.NewGuid(), "one:1").WaitAsync(TimeSpan.FromSeconds(30));
        }
        finally
        {
            // Releases the held requests even if the report timed out. Otherwise the tasks of the
            // crowd could not end, and the test would hang instead of failing.
            disk.Set();
            await Task.WhenAll(crowd);
        }

        Task<string> Ask(IRequest<Nothing> request) => service.Ask("home", request, token, admitted: _ =>
        {
            waiting.Signal();
            disk.Wait();
        });
    }

    [Fact]
    public async Task Players_without_a_game_server_are_told_so_and_may_try_again_at_once()
    {
        // FillTable asks for the room too, but before the last player is ready, and gets through.
        // The refusal comes once a table could begin. Solitaire needs no second player, so alone
        // is refused without saying that he is ready.
        var (people, alone) = (await FillTable(), await service.Person());
        await alone.App.Call(LobbyApi.JoinLobby.With(Games.Solitaire, new()));
        foreach (var person in people.Append(alone))
            Assert.Equal("NO_GAME_SERVER", await TestService.Refusal(RoomOf(person)));
        foreach (var person in people)
            await person.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        await FillTable(people);
        await Hear(Guid.NewGuid(), "one:1");
        Assert.Equal("udp://one:1", await WhereIs(people[0]));
    }

    [Fact]
    public async Task No_user_is_sent_to_an_empty_room()
    {
        var (gone, here, next) = (await OpenRoom(), await service.Person(), await service.Person());
        var left = (await RoomOf(gone))!.RoomId;
        await gone.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        await here.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        await next.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        // The first player has left, so his room is empty but was open a moment ago. The two who
        // come next have to meet in another one.
        Assert.Equal((await RoomOf(here))!.RoomId, (await RoomOf(next))!.RoomId);
        Assert.NotEqual(left, (await RoomOf(here))!.RoomId);
    }

    /// <summary>
    /// The result is null for a person without a room, and a refusal is thrown as an exception.
    /// Asking also counts as a sign of life of the person, so a test that wants someone to be
    /// silent must not call this for them.
    /// </summary>
    private static async Task<RoomDTO?> RoomOf(Person person) => (await person.App.Call(RoomApi.CheckForLobbyRoom)).Room;

    private static async Task<string?> WhereIs(Person person) => (await RoomOf(person))!.MatchServerInstanceURL;

    /// <summary>Lets time pass, with a request every three seconds: from a game server, if one is given.</summary>
    private async Task Pass(int seconds, Guid? id = null, string address = "")
    {
        // Only whole steps count: 24 seconds are eight requests, and 20 would be six, or 18
        // seconds. Small steps matter, because one long jump looks to the backend as if it had
        // stood still itself.
        for (var i = 0; i < seconds / 3; i++)
        {
            service.Time.Advance(3);
            await (id is { } server ? Hear(server, address) : service.App().Call(GameApi.GetGamesList));
        }
    }

    private Task Hear(Guid id, string address, bool isClosing = false) =>
        account.Call(GameserverApi.PutGameServer.With(new() { Id = id, Address = address, IsClosing = isClosing }));

    /// <summary>A new user who waits for another player.</summary>
    private async Task<Person> OpenRoom()
    {
        var person = await service.Person();
        await person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        return person;
    }

    /// <summary>Two users in a room who are ready to play.</summary>
    private async Task<Person[]> FillTable(Person[]? people = null)
    {
        people ??= [await service.Person(), await service.Person()];
        // All join before anyone is ready, so that both sit in one room. People who are passed in
        // must be free to join, so a test has to let their last room end or make them leave it
        // first.
        foreach (var person in people)
            await person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        foreach (var person in people)
            await person.App.Call(RoomApi.UserIsReadyToStartGame.With((await RoomOf(person))!.RoomId, new() { Flag = true }));
        return people;
    }

    private async Task<long> Play(Person[] people)
    {
        // The room has to exist, so FillTable comes first. The id is returned because later
        // reports about the game need it, even when the players no longer see the room.
        var room = (await RoomOf(people[0]))!.RoomId;
        await account.Call(GameserverApi.EventStartedGame.With(room));
        return room;
    }
}
