/*
 * Runs the backend service and game servers in one process, on the loop that LoopTest supplies,
 * and checks what the players and the log get from the pair. The constructor connects one game
 * server to the service; tests then sign up guests, get them rooms through the API, and let
 * computer devices play there through Play. The game servers and devices live in the loop's scene,
 * so tests wait through the two Wait helpers, which run the loop. A game that is started without
 * waiting goes on during later waits. OtherClock stands between a further game server and the
 * service, to change the time of the replies or to refuse requests.
 */
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Service;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>Both halves of the server together: the backend finds the players, the game server runs the game and reports who has won.</summary>
public sealed class OnlineRoomTests : LoopTest
{
    /// <summary>
    /// StartServer signs in with the two halves, "games" and "secret", so this text and those must
    /// change together.
    /// </summary>
    private const string Account = "games:secret";

    private readonly string data = Directory.CreateTempSubdirectory("server").FullName;
    private readonly ZorvikService service;
    private readonly MatchNetworkManager server;

    public OnlineRoomTests()
    {
        service = new ZorvikService(new ServiceSettings(data) { GameServer = Account });
        server = StartServer(new InProcess(service));
        // Now the game server has reported its address to the backend.
        Loop.Step(0.1);
    }

    [Fact]
    public void Two_strangers_meet_play_and_are_ranked()
    {
        var players = new[] { SignUp(), SignUp() };
        var rooms = players.Select(player => Wait(FindRoom(player.App))).ToList();
        // The first room was fetched before the second player had joined the lobby, so it is
        // fetched again.
        rooms[0] = Wait(players[0].App.Call(RoomApi.CheckForLobbyRoom)).Room!.Convert();
        Assert.Equal(rooms[0].MatchMatchId, rooms[1].MatchMatchId);

        // Eve has no seat in this room, so she is not let in.
        var eve = SignUp();
        // She can't join as another user, either.
        foreach (var name in new[] { eve.Id, players[1].Id })
        {
            // Play takes the seat proof from Eve's app, whatever id is claimed. So the second
            // round names a user who does have a seat, but without that user's proof.
            var refused = Assert.Throws<InvalidOperationException>(() => Wait(Play((eve.App, name), rooms[1])));
            Assert.Contains("cannot play on", refused.Message);
        }

        // Both devices start before the wait, because a game needs its two players at once.
        var playing = Task.WhenAll(players.Select((player, i) => Play(player, rooms[i])));
        Wait(playing);
        Wait(() => server.Rooms.Count == 0);

        // Some games end in a draw.
        Assert.Matches("^(390 410|400 400)$", string.Join(' ', players.Select(RatingOf).Order()));
    }

    [Fact]
    public void A_player_whose_app_has_died_and_who_has_left_with_a_new_one_keeps_nobody_waiting()
    {
        var players = new[] { SignUp(), SignUp() };
        var rooms = players.Select(player => Wait(FindRoom(player.App))).ToList();
        // EngineDelay replaces the default InstantDelay, so that the game is still running when
        // the app dies. Nobody waits for these tasks, as the test ends in the middle of the game.
        for (var i = 0; i < players.Length; i++)
            Play(players[i], rooms[i], delay: new EngineDelay()).Forget();
        Wait(() => server.Rooms.All.Any(room => room.HasBegun));
        var (dead, other) = (NetworkOf(players[0]), NetworkOf(players[1]));
        double? end = null;
        // Only the first disconnection counts; later ones leave the time as it is.
        other.OnAnyClientDisconnected += (_, _) => end ??= Clock.Time;

        var start = Clock.Time;
        // This stops only the scene object. The player's ApiClient still works, and serves as the
        // new app that leaves the room.
        dead.Object.Active = false;
        Wait(players[0].App.Call(RoomApi.LeaveRoom.With(-1, new())));
        Wait(() => end is not null);
        // These are seconds on the loop's clock, not real ones.
        Assert.InRange(end!.Value - start, 4, 15);

        // Play names each scene object after its player's id. Single fails if that player has not
        // started to play, or has done so twice.
        MatchNetworkManager NetworkOf((ApiClient App, long Id) player) =>
            Loop.Scene.Root.FindAll<MatchNetworkManager>().Single(network => network.Object.Name == $"{player.Id}");
    }

    [Theory]
    [InlineData(10, 1)]
    [InlineData(1, 0)]
    public void A_game_server_whose_clock_is_ahead_tells_once_that_voice_chat_fails(int minutes, int warnings)
    {
        // The backend's time is set behind, which puts the game server ahead: by 10 minutes in the
        // first case, which warns, and by 1 in the second, which doesn't.
        var backend = new OtherClock(new InProcess(service), Clock.UtcNow.AddMinutes(-minutes));
        StartServer(backend);
        // A warning for each reply would appear several times after four replies, so the count
        // below can tell "once" from "every time".
        Wait(() => backend.Answers > 3);
        Assert.Equal(warnings, Logged.Count(line => line.Contains("clock is 10 minutes ahead")));
    }

    [Fact]
    public void A_game_server_reports_again_when_the_backend_is_back_and_tells_so_once()
    {
        var backend = new OtherClock(new InProcess(service), Clock.UtcNow) { IsAway = true };
        StartServer(backend);
        Wait(() => Logged.Exists(line => line.Contains("can't report to the backend")));
        backend.IsAway = false;
        // Failed requests don't count as answers, so all four of these come after the return.
        Wait(() => backend.Answers > 3);
        Assert.Single(Logged, line => line.Contains("now reports to the backend at localhost"));
    }

    [Fact]
    public void The_computer_players_are_those_of_the_room_even_if_the_device_names_others()
    {
        var (host, victim) = (SignUp(), SignUp());
        AllClientsConnectedResponse? match = null;
        // The handler has to be in place before the host plays, or the event could pass unseen.
        server.OnAllClientsConnected += response => match = response;
        var game = Wait(host.App.Call(GameApi.GetGamesList)).Single(game => game.GameCode == "SPADES");
        var room = Wait(host.App.Call(RoomApi.CreateRoom.With(new() { GameId = game.GameId, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 })));
        var bots = Wait(host.App.Call(RoomApi.RoomFillWithBots.With(room.RoomId))).Players!.Bots!;

        // The host's device claims the victim's id for a computer player, though the room has bots
        // of its own.
        Play(host, Wait(host.App.Call(RoomApi.GetRoom.With(room.RoomId))).Convert(), [new($"{victim.Id}", "2")]).Forget();
        Wait(() => match is not null);

        Assert.Equal([$"{host.Id}", .. bots.Select(bot => $"{bot.FakeUserId}")], match!.ClientsConnectedData.UserIds.Values);
        Assert.Equal([2, 2], match.ClientsConnectedData.Teams.Values.Select(team => team.Count));
    }

    private MatchNetworkManager StartServer(HttpMessageHandler way)
    {
        var (port, backend) = (Ports.FindFree(), App(way));
        (backend.Configuration.Username, backend.Configuration.Password) = ("games", "secret");
        return GameServer.AddTo(
            new SceneObject("server", Loop.Scene.Root), new GameServerSettings(port, VoicePort: 0, data) { Address = $"127.0.0.1:{port}" }, backend);
    }

    /// <summary>Waits for the rating, because the game server may report the end after the players have left.</summary>
    private int RatingOf((ApiClient App, long Id) player)
    {
        var ratings = new List<UserGameRatingDTO>();
        // Each try runs the loop, which gives the game server time to report. If a thousand tries
        // bring no rating, Assert.Single fails.
        for (var tries = 0; tries < 1000 && ratings.Count == 0; tries++)
            ratings = Wait(player.App.Call(LeaderboardApi.GetLeaderboardUserRating.With(player.Id)));
        return Assert.Single(ratings).Rating!.Rating;
    }

    private static async Task<RoomData> FindRoom(ApiClient app)
    {
        var game = (await app.Call(GameApi.GetGamesList)).Single(game => game.GameCode == "GIN_RUMMY");
        await app.Call(LobbyApi.JoinLobby.With(game.GameId, new()));
        return (await app.Call(RoomApi.CheckForLobbyRoom)).Room!.Convert();
    }

    /// <summary>The backend answers on the loop's thread. The loop's time would run on while another thread waits for a processor.</summary>
    private ApiClient App() => App(new InProcess(service));

    private static ApiClient App(HttpMessageHandler way) =>
        new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, new Web(way));

    private (ApiClient App, long Id) SignUp()
    {
        var app = App();
        app.Configuration.AccessToken = Wait(app.Call(AuthApi.AuthGuestSignup)).AccessToken;
        return (app, Wait(app.Call(UserApi.GetCurrentUser)).UserId);
    }

    /// <summary>
    /// Completes when the device has finished its game. The result is there only because Wait takes
    /// a task with a value.
    /// </summary>
    private async Task<bool> Play((ApiClient App, long Id) player, RoomData room, IReadOnlyList<BotClientData>? bots = null, IDelay? delay = null)
    {
        var match = OnlineClientDataFactory.Get(room, player.Id, isHost: false, _ => false) with
        {
            BotsData = bots ?? [],
            SeatProof = (await player.App.Call(RoomApi.CheckForLobbyRoom)).AccessToken ?? "",
        };
        var place = new SceneObject($"{player.Id}", Loop.Scene.Root);
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport())));
        await new ComputerDevice(network, match, delay ?? new InstantDelay(), seat => new Random(seat)).Play(default);
        return true;
    }

    /// <summary>
    /// Throws the task's own exception, not an AggregateException; the test with Eve relies on
    /// that.
    /// </summary>
    private T Wait<T>(Task<T> task) => Loop.RunUntilEnd(task, frame: 0.05);

    private void Wait(Func<bool> condition)
    {
        // Gives up after 200,000 steps of 0.05 seconds, which are 10,000 seconds of the loop's
        // time.
        for (var i = 0; i < 200_000 && !condition(); i++)
            Loop.Step(0.05, frame: 0.05);
        Assert.True(condition(), $"It has not happened. The log says: {string.Join('\n', Logged.TakeLast(10))}");
    }

    /// <summary>Leads to a backend on a machine with another time, which may be away.</summary>
    private sealed class OtherClock(HttpMessageHandler backend, DateTimeOffset time) : DelegatingHandler(backend)
    {
        public int Answers { get; private set; }

        public bool IsAway { get; set; }

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            // Fails before the service hears of the request, and leaves Answers as it is.
            if (IsAway)
                throw new HttpRequestException("The backend is away.");
            var reply = await base.SendAsync(request, cancellationToken);
            reply.Headers.Date = time;
            Answers++;
            return reply;
        }
    }
}
