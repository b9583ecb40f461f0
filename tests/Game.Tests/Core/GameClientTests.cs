/*
 * Exercises one seat of a table, a GameClient for player 12, on simulated time. States pushed into
 * the seat go to its parts, which may be listeners, inputs or automatic inputs, and the answer
 * that wins arrives at the Server double, where the tests count it. Failures inside a part are
 * expected in Logged instead of reaching the caller.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class GameClientTests : LoopTest
{
    /// <summary>
    /// Player 12, whom Seat plays for, is in turn, and each player has 30 seconds.
    /// </summary>
    private static readonly SpadesData InTurn = SpadesTable.New with
    {
        InTurnId = 12,
        PlayerTimeLimits = SpadesTable.New.PlayerTimeLimits.WithAll(30),
    };

    private readonly Server<SpadesData> server = new();

    [Theory]
    [InlineData("the person answers in time", 2, 0, 2)]
    [InlineData("no answer", 1000, 0, 30)]
    [InlineData("no answer, and the game is paused for a while", 1000, 5, 35)]
    public void The_first_answer_is_the_move(string story, double person, double pause, float answered)
    {
        // The same timer drives the automatic move and receives the pause. With a pause from
        // second 1 to second 6 the 30 seconds end at 35, and the reported move duration includes
        // the pause.
        var timer = new PauseMoveTimer();
        Seat(Input<SpadesData>.After(person), new AutoInput<SpadesData>(timer, Input<SpadesData>.After(0))).PushGame(InTurn);

        Loop.Step(1);
        timer.OnPaused(true);
        Loop.Step(pause);
        timer.OnPaused(false);
        Loop.Step(60);

        var answer = Assert.Single(server.Answers);
        Assert.True(Math.Abs(answer.Answer.PlayerMoveDuration[12] - answered) < 0.05, $"{story}: {answer.Answer.PlayerMoveDuration[12]}");
    }

    [Fact]
    public void An_automatic_move_that_takes_longer_than_the_time_comes_when_it_is_found()
    {
        // The search takes 40 seconds and the limit is 30. The move is neither dropped nor
        // replaced at 30; it arrives at 40, between the two checks at 39.9 and 40.1.
        Seat(new AutoInput<SpadesData>(new PauseMoveTimer(), Input<SpadesData>.After(40))).PushGame(InTurn);

        Loop.Step(39.9);
        Assert.Empty(server.Answers);
        Loop.Step(0.2);
        Assert.Single(server.Answers);
    }

    [Fact]
    public void A_late_answer_is_no_answer_to_the_next_question()
    {
        // The first move is on its way for 10 seconds when the game goes on without it, and the player is in turn again.
        var seat = Seat(new Input<SpadesData>(async (data, _, ct) =>
        {
            await Clock.Delay(data.PlayedRounds == 1 ? 10 : 20, ct);
            return data;
        }));
        seat.PushGame(InTurn with { PlayedRounds = 1 });
        Loop.Step(5);
        // Asked at second 5, the second question is answered at 25. The first answer would have
        // come at 10, so an empty list at 24.9 shows that it was discarded.
        seat.PushGame(InTurn with { PlayedRounds = 2 });
        Loop.Step(19.9);
        Assert.Empty(server.Answers);
        Loop.Step(0.2);
        Assert.Equal(2, Assert.Single(server.Answers).Answer.PlayedRounds);
    }

    [Fact]
    public void A_player_who_is_not_in_turn_only_watches()
    {
        var watcher = new Watcher<SpadesData>();

        // Player 13 is in turn, so the input of player 12 must not be asked, although it would
        // answer at once.
        Seat(watcher, Input<SpadesData>.After(0)).PushGame(InTurn with { InTurnId = 13 });
        Loop.Step();

        Assert.Single(watcher.States);
        Assert.Empty(server.Answers);
    }

    [Fact]
    public void A_game_that_is_over_gets_no_more_moves()
    {
        using var end = new CancellationTokenSource();
        // The input never answers, so the cancelled token is what ends the question. That must
        // give neither an answer nor a log entry, because the end of a game is no failure.
        var seat = new GameClient<SpadesData>(12, (_, _) => true, [Input<SpadesData>.Never], end.Token) { Server = server };
        seat.PushGame(InTurn);
        Loop.Step();

        end.Cancel();
        Loop.Step(1);

        Assert.Empty(server.Answers);
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_failing_seat_does_not_disturb_the_others()
    {
        // The exception must not come out of PushGame, or whoever pushes the state would not reach
        // the next seat.
        Seat(new Input<SpadesData>((_, _, _) => throw new InvalidOperationException("No idea what to play"))).PushGame(InTurn);
        Loop.Step();

        Assert.Contains("No idea what to play", Assert.Single(Logged));
        Assert.StartsWith("Seat client failed", Logged[0]);
    }

    [Fact]
    public void A_player_can_move_though_something_at_the_table_fails()
    {
        var watcher = new Watcher<SpadesData>();
        // Broken stands first, so the watcher and the input are reached only if the seat carries
        // on after a part throws. One failure for the state and one for the action make two log
        // entries.
        var seat = Seat(new Broken(), watcher, Input<SpadesData>.After(0));

        seat.PushGame(InTurn);
        seat.PushAction("RoundEnded");
        Loop.Step();

        Assert.Single(server.Answers);
        Assert.Equal((1, 1), (watcher.States.Count, watcher.Actions.Count));
        Assert.Equal(2, Logged.Count);
    }

    [Fact]
    public void Actions_go_to_the_current_server()
    {
        var input = Input<SpadesData>.After(0);
        var seat = Seat(input);
        var second = new Server<SpadesData>();

        // The server is replaced after the seat was built, so the seat has to look it up when an
        // action comes and not keep the first one.
        seat.Server = second;
        input.Act("RoundEnded");

        Assert.Empty(server.Actions);
        Assert.Equal([(12, "RoundEnded")], second.Actions);
    }

    /// <summary>
    /// Zero and negative times are over without a single step. With 0.05 the wait is still open
    /// before the third step and done after it.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(-1, 0)]
    [InlineData(0.05, 3)]
    public void A_move_timer_counts_the_frame_in_which_it_starts(float seconds, int frames)
    {
        Loop.Step();
        var wait = new PauseMoveTimer().WaitForTimer(seconds, default);

        for (var frame = 0; frame < frames; frame++)
        {
            Assert.False(wait.IsCompleted);
            Loop.Step();
        }
        Assert.True(wait.IsCompleted);
    }

    private GameClient<SpadesData> Seat(params object[] parts) =>
        new(12, (data, player) => data.InTurnId == player, parts, default) { Server = server };

    private sealed class Broken : IGameListener<SpadesData>
    {
        public void PushGame(SpadesData data) => throw new InvalidOperationException("The cards fell off the table");

        public void PushAction(string action) => throw new InvalidOperationException("The banner is torn");
    }
}
