/*
 * Plays games from launch to end and checks what the player sees, which errors are reported and
 * that each game is left once. GameLauncher gets its games from Create, which records a TestGame
 * whose End the test completes or breaks. Network stands between launcher and server: the test
 * says when a room is complete and when a player is lost. Time passes only when the loop is
 * stepped, so the seconds in the tests decide whether a game is still loading or already being
 * played. The last test lets the launcher create a real Spades game and looks at the record it
 * leaves.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Tests;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Table.Tests.Play;

public sealed class GameLauncherTests : LoopTest
{
    private readonly Network network;
    /// <summary>
    /// In order of creation, so games[0] is the first game launched by the test.
    /// </summary>
    private readonly List<TestGame> games = [];
    private readonly List<string> reported = [];
    private readonly ContentLoader art = new();
    private readonly SoloGameApiInMemory backend = new();
    private readonly OfflineGameResultHelper results;
    private readonly TableServices services;

    public GameLauncherTests()
    {
        GameContent.Register();
        FeatureFlags.SetEnabledFlags([]);
        Loop.Scene.Root.Size = new(1280, 720);
        network = new Network();
        var chat = new PackagedChatContent();
        // The result helper is kept in a field as well, because the test of a real game hooks its
        // goodbye to the loop.
        services = new TableServices(ViewController.Create(), network, art, art, chat, chat, results = new(backend), new NoReview());
        Failures.ReportTo(error => reported.Add(error.Message));
    }

    [Fact]
    public void An_offline_game_is_played_behind_a_loading_screen_until_its_table_stands()
    {
        var playing = Launch(isOffline: true).Play(default);
        // After 0.9 seconds the game has been created, but Execute has not been called: the
        // loading screen still covers the table. One second later the game is being played.
        Loop.Step(0.9);
        Assert.StartsWith("Getting your table ready", Assert.Single(Texts));
        Assert.Equal((false, 4), (games[0].IsPlayed, games[0].Setup.Match.ClientIdAndUserData.Count));

        Loop.Step(1);
        Assert.True(games[0].IsPlayed);
        Assert.Empty(Texts);
        Assert.NotNull(games[0].Setup.Match.GameRoot);

        // The player quits and the game's flow ends too, yet the game must be told to quit just
        // once.
        new LocalGameQuitter(network, new NeverQuit()).QuitGame(new QuitInfo(1, QuitReason.PressedQuit));
        games[0].End.SetResult();
        Loop.RunUntilEnd(playing);
        Loop.Step(1);
        Assert.Equal(1, games[0].Quits);
        Assert.False(games[0].Setup.Match.GameRoot!.IsAlive);
        Assert.Null(Loop.Scene.Root.Find<LoadingScreenView>());
        Assert.Contains(Logged, line => line.EndsWith("Game flow has ended."));

        // A second launch on the same services shows that the first one left nothing behind that
        // blocks it.
        Launch(isOffline: true).Play(default);
        Loop.Step(1);
        Assert.Equal(2, games.Count);
    }

    /// <summary>
    /// After 0.5 seconds the loading screen is still up, and after 5 the game is being played. In
    /// both cases the caller gets the cancellation, and the game is quit once.
    /// </summary>
    [Theory]
    [InlineData(0.5)]
    [InlineData(5)]
    public void A_cancelled_game_is_left_wherever_it_stands(double seconds)
    {
        using var end = new CancellationTokenSource();
        var playing = Launch(isOffline: true).Play(end.Token);
        Loop.Step(seconds);
        end.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => Loop.RunUntilEnd(playing));
        Loop.Step(1);
        Assert.Equal(1, games[0].Quits);
        Assert.Empty(Texts);
    }

    [Fact]
    public void A_game_that_breaks_says_so_and_is_left()
    {
        var playing = Launch(isOffline: true).Play(default);
        Loop.Step(3);
        // Execute awaits End, so this exception comes out of the running game. The player sees a
        // general message, while the exception's own text goes to the failure reports.
        games[0].End.SetException(new InvalidOperationException("The cards are gone"));
        Loop.Step(1);
        Assert.Equal(["Sorry about that", "This game can’t go on. You can start a new one.", "OK"], Texts);
        Press("OK");
        Loop.RunUntilEnd(playing);
        Loop.Step(1);
        Assert.Equal(1, games[0].Quits);
        Assert.Equal(["The cards are gone"], reported);
    }

    [Fact]
    public void An_error_while_connecting_is_shown_and_ends_the_game()
    {
        var playing = Launch(isOffline: false).Play(default);
        Loop.Step(1);
        network.LoseAnotherPlayer();
        Loop.Step(1);
        const string Body = "A player didn’t make it to the table in time. The server’s log may say why. Please start a new game.";
        Assert.Equal(["The game didn’t start", Body, "OK"], Texts);
        // The launcher waits for the player to read the message, so its task ends after "OK" and
        // not before.
        Assert.False(playing.IsCompleted);
        Press("OK");
        Loop.RunUntilEnd(playing);
        Loop.Step(1);
        Assert.Empty(Texts);
    }

    [Fact]
    public void If_a_player_of_a_public_game_is_missing_the_others_return_to_the_room_without_a_message()
    {
        var room = Room();
        // The launcher reads the room again through readRoom, so both the argument and the
        // delegate must give this public room.
        room = room with { RoomData = room.RoomData with { IsPrivateRoom = false } };
        var playing = new GameLauncher(
            services, network, art, room, isOffline: false, readRoom: _ => Task.FromResult(room), create: Create).Play(default);
        Loop.Step(1);
        network.LoseAnotherPlayer();
        Loop.Step(1);
        Assert.Empty(Texts);
        // Nobody has to press anything here: the task ends by itself, and its result is false.
        Assert.False(Loop.RunUntilEnd(playing));
    }

    [Fact]
    public void Once_the_table_is_open_the_game_handles_lost_players_itself()
    {
        Launch(isOffline: false).Play(default);
        // Completing the room lets the launcher go on to the game. From here on a lost player must
        // not bring up the connection error of the earlier tests.
        network.Complete(Room());
        Loop.Step(3);
        network.LoseAnotherPlayer();
        Loop.Step(1);
        Assert.True(games[0].IsPlayed);
        Assert.Empty(Texts);
    }

    [Fact]
    public void The_game_server_plays_all_rooms_side_by_side()
    {
        var server = new ServerGameController(network, Create);
        server.ShowView();
        // Room is called anew for each match, which gives every game its own match.
        foreach (var _ in Enumerable.Range(0, 3))
            network.Complete(Room());
        Loop.Step(2);
        Assert.All(games, game => Assert.True(game.IsPlayed));

        // The first game is closed by request, the second breaks and the third goes on, so the
        // quits are 1, 1 and 0. Just the broken game sends an error to its clients, and no message
        // appears on the server's own screen.
        network.RequestCloseGameRoom(games[0].Setup.Match.MatchId);
        games[1].End.SetException(new InvalidOperationException("The cards are gone"));
        Loop.Step(1);
        Assert.Equal([1, 1, 0], games.Select(game => game.Quits));
        Assert.Equal([$"{games[1].Setup.Match.MatchId} Undefined"], network.SentErrors);
        Assert.Empty(Texts);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_real_game_is_left_from_its_table_and_leaves_one_record(bool closesApp)
    {
        // When the app closes, the record is written while the loop says goodbye, so the helper
        // must be hooked up before that.
        Loop.SayingGoodbye += results.SayGoodbye;
        var playing = new GameLauncher(services, network, art, Room("SPADES"), isOffline: true, gameId: 7).Play(default);
        Loop.Step(1.5);
        // Two seconds after the launch, the back key must not open the menu. Six seconds later the
        // same key does.
        BackHandler.KeyReleased();
        Loop.Step(0.5);
        Assert.DoesNotContain("Leave table", Texts);
        Loop.Step(6);
        BackHandler.KeyReleased();
        Loop.Step(0.5);
        Assert.Contains("Leave table", Texts);
        if (closesApp)
        {
            // The loop is stepped while the goodbyes run, so that work which needs further frames
            // can finish.
            Loop.RunGoodbyes(() => Loop.Step());
        }
        else
        {
            Loop.Scene.Root.Find<GameView<SpadesData>>()!.Quit(QuitReason.PressedQuit);
            Loop.RunUntilEnd(playing);
            Loop.Step(1);
            Assert.Null(Loop.Scene.Root.Find<GameView<SpadesData>>());
        }
        // Both ways of leaving must end in the same single record, with the game id that was given
        // to the launcher.
        var result = Assert.Single(backend.Results);
        Assert.Equal((7, "disconnected loss SPADES"), (result.GameId, string.Join(' ', result.Data!.Values)));
    }

    /// <summary>
    /// Runs the bot controller until its match is ready and takes the client data from it. One
    /// player is passed in, and the match has four clients, as the first test checks.
    /// </summary>
    private ClientData Room(string gameCode = "HEARTS") =>
        Loop.RunUntilEnd(new BotGameController(new GamesData(1, gameCode, 4), Players.Of("42")).WaitForReady(default)).ClientData;

    private GameLauncher Launch(bool isOffline) => new(services, network, art, Room(), isOffline, create: Create);

    private Task<IGameFlow> Create(GameSetup setup, CancellationToken ct)
    {
        games.Add(new TestGame(setup));
        return Task.FromResult<IGameFlow>(games[^1]);
    }

    private sealed class NoReview : IInAppReview
    {
        public void IncreaseGamesPlayedCount(bool isWin)
        {
        }
    }

    /// <summary>A game that ends when the test says so.</summary>
    private sealed class TestGame(GameSetup setup) : IGameFlow
    {
        private Action? quit;

        /// <summary>
        /// The accessors keep the handlers in a field of this class, from which InvokeQuit calls
        /// them.
        /// </summary>
        public event Action? OnQuit
        {
            add => quit += value;
            remove => quit -= value;
        }

        public GameSetup Setup => setup;

        /// <summary>
        /// Settles how the game ends: SetResult for a normal end, SetException for a game that
        /// breaks.
        /// </summary>
        public TaskCompletionSource End { get; } = new();

        public bool IsPlayed { get; private set; }

        public int Quits { get; private set; }

        public async Task Execute(CancellationToken ct)
        {
            IsPlayed = true;
            // WaitAsync lets a cancelled token end the game even though End is still open.
            await End.Task.WaitAsync(ct);
        }

        public void InvokeQuit()
        {
            Quits++;
            quit?.Invoke();
        }
    }

    /// <summary>Plays offline games as usual. For online games, the test says who is in the room.</summary>
    private sealed class Network() : MatchNetworkManager(new ZorvikKcpPeerTransport()), IMatchNetworkManager
    {
        /// <summary>
        /// The class names IMatchNetworkManager again in its base list, so calls through the
        /// interface reach the members below and not those of the base class. A call through the
        /// base type would miss them.
        /// </summary>
        private Action<uint, Guid>? anyClientDisconnected;

        /// <summary>
        /// An event can be raised just by the class that holds its handlers, so this one keeps its
        /// own list for LoseAnotherPlayer.
        /// </summary>
        event Action<uint, Guid>? IOnlineNetwork.OnAnyClientDisconnected
        {
            add => anyClientDisconnected += value;
            remove => anyClientDisconnected -= value;
        }

        public List<string> SentErrors { get; } = [];

        /// <summary>
        /// Takes the path of an offline match, which needs no server, to report the room as
        /// complete.
        /// </summary>
        public void Complete(ClientData room) => RequestOfflineGameMatch(room);

        public void LoseAnotherPlayer() => anyClientDisconnected?.Invoke(2, Guid.Empty);

        /// <summary>
        /// Connecting does nothing, so an online launch waits until the test calls Complete or
        /// LoseAnotherPlayer.
        /// </summary>
        void IMatchNetworkManager.ConnectClient(ClientData data)
        {
        }

        void IMatchNetworkManager.StartAsServer()
        {
        }

        void IMatchNetworkManager.SendErrorToClients(Guid matchId, NetworkErrorType errorType) => SentErrors.Add($"{matchId} {errorType}");
    }
}
