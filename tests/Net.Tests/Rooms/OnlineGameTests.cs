/*
 * Plays whole games between a server and devices and checks what the server recorded. The
 * constructor gives the server's controller the Create method, which adds a Recorded listener to
 * games for each game that starts. Play seats a computer player at a device of its own, while some
 * tests drive a device's network by hand to lie, stay silent or pause. Time passes only while a
 * test steps the loop, so each check holds for a known moment of the game.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>Whole games, each seat at a device of its own, or with computer players on the server.</summary>
public sealed class OnlineGameTests : RoomsTest
{
    /// <summary>
    /// One entry for each game the server has created, so Assert.Single also proves that no second
    /// game was started.
    /// </summary>
    private readonly List<Recorded> games = [];

    public OnlineGameTests() => new ServerGameController(Server.Network, Create).ShowView();

    /// <summary>Each game, with people on all seats or on half of them.</summary>
    public static TheoryData<GameMode, int> Tables =>
        [.. Games.All.SelectMany(game => new[] { game.Players, (game.Players + 1) / 2 }.Distinct().Select(people => (game.Mode, people)))];

    [Theory]
    [MemberData(nameof(Tables))]
    public void Every_game_is_played_to_its_end_between_devices(GameMode game, int people)
    {
        var seats = Games.Of(game).Players;
        // The first to join is the host and brings computer players for the seats left over. With
        // four seats and two people, that is 4 - 2 = 2 bots.
        var playing = Enumerable.Range(0, people)
            .Select(i => Play(Wish($"{i + 1}", isHost: i == 0, game, bots: i == 0 ? seats - people : 0)))
            .ToList();

        Loop.RunUntilEnd(Task.WhenAll(playing), atMostSeconds: 20_000, frame: 0.1);
        // The devices are done before the server has closed the room, so a little more time passes
        // before the rooms are counted.
        Loop.Step(2);

        var played = Assert.Single(games);
        Assert.Equal("Start", played.Actions[0]);
        Assert.Equal("GameEnded", played.Actions[^1]);
        Assert.Equal(0, Server.Network.Rooms.Count);
        Assert.DoesNotContain(Logged, line => line.Contains("failed") || line.Contains("not allowed"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Moves_are_made_for_a_device_that_only_lies_and_the_others_play_on(bool answers)
    {
        // This device gets no ComputerDevice, so the test alone decides what it answers. The port
        // is read from a wish because the base class keeps it private.
        var liar = new Device(this, "1", Wish("1").RoomData.Port).Network;
        var seen = new List<SpadesData>();
        liar.OnAllClientsConnected += match =>
        {
            var messenger = liar.OpenClientMessenger(Match);
            // Both parts of the handshake are given at once, so that the game begins and the lies
            // come during play.
            Handshake.Hello.Give(messenger);
            Handshake.Ready.Give(messenger);
            var format = new SpadesDefinition().CreateFormat([], isOnServer: false);
            messenger.OnBinaryMessage += message =>
            {
                // Not each message yields a state. The others are skipped, without an answer.
                if (format.Read(message) is not { } state)
                    return;
                seen.Add(state);
                // At every state, even out of turn, it plays a card of its partner's at once, and says that the game is over.
                var lie = state with { Bids = state.Bids.WithAll(99), PlayedCards = state.PlayedCards.WithAll(40), InTurnId = 1 };
                // If answers is false, no state is sent back, and the liar only claims that the
                // game has ended.
                foreach (var part in answers ? format.Write(lie) : [])
                    messenger.Send(part);
                messenger.Send("GameEnded");
            };
        };
        liar.ConnectClient(Wish("1", isHost: true, bots: 2));
        Play(Wish("2")).Forget();
        Loop.Step(1500, frame: 0.1);

        var states = Assert.Single(games).States.Cast<SpadesData>().ToList();
        // Only for the text of a failure: it tells how often it was the liar's turn.
        var turns = states.Where(state => state.InTurnId == 1).Distinct().Count();
        Assert.True(states[^1].PlayedRounds >= 1, $"{turns} turns of the liar, the last state is {states[^1]}");
        // The liar gets a minute for each move, and five seconds for its way.
        Assert.Equal(65, states[^1].PlayerMoveDuration[1], tolerance: 0.2);
        // Seat s holds hand 2 + 2s, so for seat 0 the hands 4, 6 and 8 belong to others. Their
        // cards must have neither face nor suit in any state the liar received, or it could read
        // them from its messages.
        Assert.All(seen.SelectMany(state => new[] { 2, 4, 6, 8 }.Where(hand => hand != 2 + (2 * state.SeatOf(1))).SelectMany(hand => state.Cards.In((byte)hand))),
            card => Assert.Equal((CardFace.DEFAULT, CardSuit.DEFAULT), (card.Face, card.Suit)));
    }

    [Fact]
    public void The_others_can_play_with_a_device_that_never_answers()
    {
        // A joined device without a player never opens a messenger, so the server gets no
        // handshake from it. The game still has to start and reach the play of cards.
        Join(Wish("1", isHost: true, bots: 2));
        Play(Wish("2")).Forget();
        Loop.Step(500, frame: 0.1);

        var game = Assert.Single(games);
        Assert.Equal("Start", game.Actions[0]);
        Assert.Contains(game.States, state => ((SpadesData)state).Phase == SpadesPhase.Play);
    }

    [Fact]
    public void A_paused_game_goes_on_after_the_countdown_on_the_devices()
    {
        var host = new Device(this, "1", Wish("1").RoomData.Port).Network;
        new ComputerDevice(host, Wish("1", isHost: true, bots: 3), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(20, frame: 0.1);
        host.PauseGame(true);
        Loop.Step(1);
        // Counted one second after the pause, so that states already on their way are included.
        var game = Assert.Single(games);
        var shown = game.States.Count;

        Loop.Step(30, frame: 0.1);
        host.PauseGame(false);
        // After 30 seconds of pause and 4.8 seconds of countdown there must be no new state, but 5
        // seconds later there must be one. The countdown therefore ends between 4.8 and 9.8
        // seconds after the pause.
        Loop.Step(4.8);
        Assert.Equal(shown, game.States.Count);
        Loop.Step(5);
        Assert.NotEqual(shown, game.States.Count);
    }

    /// <summary>
    /// The random numbers depend on the seat alone, and there is no thinking time, so long games
    /// take few steps. The task ends when the device has finished playing.
    /// </summary>
    private Task Play(ClientData wish) => new ComputerDevice(
        new Device(this, wish.UserData.UserID, wish.RoomData.Port).Network, wish, new InstantDelay(), seat => new Random(seat)).Play(default);

    private Task<IGameFlow> Create(GameSetup setup, CancellationToken ct)
    {
        // Added before the game is built, because Watching takes the last entry as this game's own
        // listener.
        games.Add(new Recorded());
        return Games.Of(setup.Match.GameMode).Accept(new ServerGame(Server.Network, setup, ct) { Watching = [games[^1]] });
    }

    /// <summary>All states and actions of a game.</summary>
    private sealed class Recorded : IGameListener<GameData>
    {
        public List<GameData> States { get; } = [];

        public List<string> Actions { get; } = [];

        public void PushGame(GameData data) => States.Add(data);

        public void PushAction(string action) => Actions.Add(action);
    }
}
