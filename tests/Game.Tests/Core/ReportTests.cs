/*
 * Covers what a match tells the outside world: scores sent to the backend, pauses passed through
 * the server, a lost connection and the analytics event of a game. Each test builds the object
 * under test around the fake network or a Sink, calls it, and compares the requests or events that
 * were recorded. Tests that depend on time or continuations step the inherited Loop before they
 * look.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class ReportTests : LoopTest
{
    /// <summary>
    /// Turns player ids into the user ids that reports carry: player 2 as leaver becomes "bob" in
    /// the expected request.
    /// </summary>
    private static readonly Dictionary<uint, string> Users = new() { [1] = "ann", [2] = "bob" };
    private static readonly SeatTable<int> Positions = new([KeyValuePair.Create(1u, 1), KeyValuePair.Create(2u, 2)]);

    private readonly Network network = new();

    [Fact]
    public async Task A_match_reports_each_start_and_each_end_once()
    {
        var sender = new MatchScoreSender(Guid.NewGuid(), network, Users);

        // Without a begin there is nothing to end, so the result is empty and the network isn't
        // asked. The second begin and the second end below are dropped likewise, which leaves
        // three requests for six calls.
        Assert.Empty(await sender.EndGameScore(Positions, RoomEndMethod.GameFinished, GameData.NoPlayer, default));
        await sender.BeginGameScore(default);
        await sender.BeginGameScore(default);
        Assert.Single(await sender.EndGameScore(Positions, RoomEndMethod.PlayerDisconnected, 2, default));
        Assert.Empty(await sender.EndGameScore(Positions, RoomEndMethod.GameFinished, GameData.NoPlayer, default));
        await sender.BeginGameScore(default);

        Assert.Equal(["begin", "end ann:1 bob:2 PlayerDisconnected bob", "begin"], network.Asked);
        Assert.Equal(3, Logged.Count);
    }

    [Fact]
    public async Task A_report_that_failed_can_be_made_again()
    {
        var sender = new MatchScoreSender(Guid.NewGuid(), network, Users);
        await sender.BeginGameScore(default);

        network.IsDown = true;
        // A failed request gives an empty result instead of an exception, and the match still
        // counts as begun. Otherwise the repeated call would be dropped as a second end.
        Assert.Empty(await sender.EndGameScore(Positions, RoomEndMethod.GameFinished, GameData.NoPlayer, default));
        network.IsDown = false;
        Assert.Single(await sender.EndGameScore(Positions, RoomEndMethod.GameFinished, GameData.NoPlayer, default));
    }

    [Fact]
    public async Task The_next_deal_is_reported_before_the_backend_has_answered_to_the_last()
    {
        var sender = new MatchScoreSender(Guid.NewGuid(), network, Users);
        await sender.BeginGameScore(default);
        // This answer never arrives, so the two calls aren't awaited. What counts is that the
        // second begin reaches the network while the end is still pending: begin, end, begin.
        network.Answer = new TaskCompletionSource().Task;
        _ = sender.EndGameScore(Positions, RoomEndMethod.GameFinished, GameData.NoPlayer, default);
        _ = sender.BeginGameScore(default);
        Assert.Equal("begin", network.Asked[^1]);
        Assert.Equal(3, network.Asked.Count);
    }

    [Fact]
    public async Task Made_up_rankings_have_an_entry_for_every_player()
    {
        var rankings = await new MockScoreSender(Users, new Random(1))
            .EndGameScore(Positions, RoomEndMethod.GameFinished, GameData.NoPlayer, default);

        // The better position gains rating: ann is first and goes up, bob is second and does not.
        Assert.Equal([("ann", true), ("bob", false)], rankings.Select(player => (player.UserId, player.RatingDelta > 0)));
    }

    [Fact]
    public void An_online_game_pauses_when_the_server_says_so()
    {
        var match = Guid.NewGuid();
        var paused = new List<bool>();
        using (var pauser = new MatchPauser(network, match, [new Pausable(paused.Add)]))
        {
            pauser.Pause(true);
            // Asking for a pause only sends the request. The game itself pauses when the server
            // relays it, and only for its own match id.
            Assert.Empty(paused);
            network.RelayPause(Guid.NewGuid(), true);
            network.RelayPause(match, true);
        }
        // The pauser is disposed by now, so this relay must not reach the game; the list keeps its
        // single entry.
        network.RelayPause(match, false);

        Assert.Equal([true], paused);
        Assert.Equal(["pause True"], network.Asked);
    }

    [Fact]
    public void An_offline_game_is_left_when_the_device_disconnects()
    {
        var handler = new LocalDisconnectHandler(network);
        var left = handler.WaitForAllDisconnected(default);
        Loop.Step();
        Assert.False(left.IsCompleted);

        network.Disconnect();
        Loop.Step();

        Assert.True(left.IsCompleted);
    }

    [Fact]
    public void A_game_won_stays_won_when_the_table_is_left()
    {
        var (analytics, sent) = Analytics(localPlayer: 12);
        var quitter = new Quitter();
        analytics.BeginListeningForQuit(quitter, default);

        analytics.PushAction("Start");
        // Ninety seconds pass after "Start", and the duration is reported in milliseconds, hence
        // about 90,000 below.
        Loop.Step(90);
        analytics.PushGame(SpadesTable.New.WithRound([5, 5, 1, 1], [1, 5, 1, 6]));
        analytics.PushAction("GameEnded");
        // The game has already been reported when it ended, so neither the player's own leaving
        // nor that of another may add a second event or turn the win into a loss.
        quitter.Quit(new QuitInfo(12, QuitReason.PressedQuit));
        analytics.OnAnyDisconnected(new QuitInfo(13, QuitReason.Undefined));
        Loop.Step();

        var game = Assert.Single(sent);
        Assert.Equal(("SPADES", "finished", "win"), (game.GameCode, game.GameEndingMethod, game.GameEndingState));
        Assert.InRange(game.Duration, 89_900, 90_100);
    }

    /// <summary>
    /// The local player is 12. Leaving counts as a loss only for the one who left; when 13 goes,
    /// the result stays undefined. No "Start" was pushed, so the duration is 0.
    /// </summary>
    [Theory]
    [InlineData(12, QuitReason.PressedQuit, "disconnected", "loss")]
    [InlineData(12, QuitReason.FatalMessage, "aborted", "loss")]
    [InlineData(13, QuitReason.FatalMessage, "disconnected", "undefined")]
    public void A_game_that_a_player_has_left_is_reported(uint player, QuitReason reason, string method, string state)
    {
        var (analytics, sent) = Analytics(localPlayer: 12);

        analytics.OnAnyDisconnected(new QuitInfo(player, reason));

        Assert.Equal((method, state, 0L), (sent[0].GameEndingMethod, sent[0].GameEndingState, sent[0].Duration));
    }

    [Fact]
    public void Cancelling_the_wait_for_a_leaver_reports_nothing()
    {
        var (analytics, sent) = Analytics(localPlayer: 12);
        using var end = new CancellationTokenSource();
        analytics.BeginListeningForQuit(new NeverQuit(), end.Token);

        end.Cancel();
        Loop.Step(1);

        Assert.Empty(sent);
        // Cancellation is the normal end of this wait and must not show up in the log as an error.
        Assert.Empty(Logged);
    }

    /// <summary>
    /// The returned list is the one the sink adds to, so events reported later appear in it.
    /// </summary>
    private static (ClientAnalytics<SpadesData> Analytics, List<GamePlayedInfo> Sent) Analytics(uint localPlayer)
    {
        var sink = new Sink();
        return (new ClientAnalytics<SpadesData>(new SpadesDefinition(), localPlayer, sink), sink.Sent);
    }

    private sealed class Sink : IGameAnalytics
    {
        public List<GamePlayedInfo> Sent { get; } = [];

        public void BeginGameEvent()
        {
        }

        public void EndGameEvent(GamePlayedInfo info) => Sent.Add(info);
    }

    private sealed class Pausable(Action<bool> onPaused) : IPausable
    {
        public void OnPaused(bool isPaused) => onPaused(isPaused);
    }
}
