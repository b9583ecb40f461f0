/*
 * Plays games of two between apps and game servers that share one backend and one BadNetwork, and
 * checks what happens to players and ratings when a server dies, stops or is cut off. StartServer
 * puts up a server, Meet brings people into a room and begins Play for each, and Play collects
 * network errors in Told. The tests steer the wires through Loss, where 1 lets nothing through.
 * The backend takes its time from the loop, so its time limits run with Loop.Step as well.
 */
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Tests.Transport;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Server;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>Two game servers on one backend, and users who play there.</summary>
public sealed class LostServerTests : LoopTest
{
    private static readonly GamesData GinRummy = new(14, "GIN_RUMMY", 2);

    private readonly BadNetwork wires = new();
    private readonly Network backend;

    public LostServerTests() => backend = new Network(time: new LoopTime());

    [Fact]
    public void After_a_server_has_died_its_players_have_lost_no_rating_and_play_on_another()
    {
        var servers = new[] { StartServer(1), StartServer(2) };
        Loop.Step(1);
        var people = new[] { SignUp("ann"), SignUp("bob") };
        // The tasks are left running on purpose: the games have to be under way when the server
        // dies, not over.
        Meet(people, new EngineDelay());
        Loop.Step(20);
        Assert.Equal(["InGame", "InGame"], people.Select(StatusOf));

        // The server's machine goes off, so that no message can leave it.
        wires.Loss = 1;
        // The servers were started with ports 1 and 2 in this order, so port 2 is at index 1.
        servers[PortOf(people[0]) - 1].DestroyNow();
        wires.Loss = 0;
        Loop.Step(28);
        Assert.Equal(["ann: Unexpected", "bob: Unexpected"], Told);
        // The tables no longer ask whether the server is there.
        backend.Requests.Clear();
        Loop.Step(10);
        Assert.DoesNotContain("GET /room/check-user-in-room", backend.Requests);
        // An empty list means that no rating was written at all, so the broken game has counted
        // for nobody.
        Assert.All(people, person => Assert.Empty(Loop.RunUntilEnd(person.Client.Call(LeaderboardApi.GetLeaderboardUserRating.With(person.Id)))));

        // Must be read before the next Meet, since joining a new room replaces the RoomDto from
        // which the port comes.
        var lost = PortOf(people[0]);
        Loop.RunUntilEnd(Task.WhenAll(Meet(people, new InstantDelay())));
        Assert.NotEqual(lost, PortOf(people[0]));
        Loop.Step(1);
        var ratings = people.Select(person =>
            Loop.RunUntilEnd(person.Client.Call(LeaderboardApi.GetLeaderboardUserRating.With(person.Id))).Single().Rating!.Rating).Order();
        // Some games end in a draw.
        Assert.Matches("^(390 410|400 400)$", string.Join(' ', ratings));
    }

    /// <summary>
    /// The server goes down either through StopServer, with 8 seconds to go on, or through the
    /// goodbyes at the end of the app. After both, the backend must have released the players from
    /// their room and written no rating.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_server_that_ends_or_starts_again_tells_the_backend_and_costs_no_rating(bool startsAgain)
    {
        var server = StartServer(1).Get<MatchNetworkManager>()!;
        Loop.Step(1);
        var people = new[] { SignUp("ann"), SignUp("bob") };
        Meet(people, new EngineDelay());
        Loop.Step(20);
        if (startsAgain)
        {
            server.StopServer();
            Loop.Step(8);
        }
        else
            Loop.RunGoodbyes(() => Loop.Step());
        Assert.All(people, person =>
        {
            Assert.Null(Loop.RunUntilEnd(person.Client.Call(RoomApi.CheckForLobbyRoom)).Room);
            Assert.Empty(Loop.RunUntilEnd(person.Client.Call(LeaderboardApi.GetLeaderboardUserRating.With(person.Id))));
        });
    }

    /// <summary>
    /// An outage of 20 seconds must neither raise an error nor end a game. In the first test,
    /// players did give up within 28 seconds.
    /// </summary>
    [Fact]
    public void A_game_goes_on_when_the_connection_comes_back()
    {
        StartServer(1);
        Loop.Step(1);
        var people = new[] { SignUp("ann"), SignUp("bob") };
        var games = Meet(people, new InstantDelay());
        Loop.Step(1.5);
        wires.Loss = 1;
        Loop.Step(20);
        Assert.Empty(Told);
        Assert.All(games, game => Assert.False(game.IsCompleted));
        wires.Loss = 0;
        Loop.RunUntilEnd(Task.WhenAll(games));
    }

    /// <summary>Gives the backend the time of the loop.</summary>
    private sealed class LoopTime : TimeProvider
    {
        /// <summary>
        /// Must fit GetTimestamp, which returns ticks. With another frequency the backend would
        /// work out wrong spans of time.
        /// </summary>
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override DateTimeOffset GetUtcNow() => Clock.UtcNow;

        public override long GetTimestamp() => Clock.WallTime.Ticks;
    }

    private static int PortOf(TestApp person) => person.Rooms.RoomDto!.MatchServerInstanceURL![^1] - '0';

    private SceneObject StartServer(ushort port)
    {
        var place = new SceneObject($"server {port}", Loop.Scene.Root);
        var folder = Directory.CreateTempSubdirectory("games-").FullName;
        GameServer.AddTo(place, new GameServerSettings(port, 9, folder) { Address = $"127.0.0.1:{port}" }, backend.GameServer(), wires);
        return place;
    }

    private TestApp SignUp(string name)
    {
        var app = Loop.RunUntilEnd(backend.SignUp(name));
        Loop.RunUntilEnd(backend.Push(app));
        return app;
    }

    private string StatusOf(TestApp person) => $"{Loop.RunUntilEnd(person.Client.Call(UserApi.GetCurrentUser)).UserStatus}";

    /// <summary>Brings strangers into a room, and begins the game on each device.</summary>
    private Task[] Meet(TestApp[] people, IDelay delay)
    {
        // Everyone must have joined before the first gets ready, so the two loops stay apart.
        foreach (var person in people)
            Loop.RunUntilEnd(person.Rooms.JoinPublicRoom(GinRummy));
        foreach (var person in people)
            Loop.RunUntilEnd(person.Rooms.PlayerSetReady());
        return [.. people.Select(person => Play(person, delay))];
    }

    private async Task Play(TestApp person, IDelay delay)
    {
        // Reads the room once more after all are ready, then stops the reading, so that the
        // RoomDto stays as it is during the game.
        await person.Rooms.Update();
        person.Rooms.StopUpdatingRoom();
        var place = new SceneObject(person.Name, Loop.Scene.Root);
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Network = wires })));
        network.OnNetworkError += error => Told.Add($"{person.Name}: {error.NetworkErrorType}");
        SilentTable.Watch(network, person.Rooms, person.Client);
        // The seat is the seed, so the same seat gets the same random numbers in each run.
        await new ComputerDevice(network, await person.Rooms.GetClientData(isHost: false, default), delay, seat => new Random(seat)).Play(default);
    }
}
