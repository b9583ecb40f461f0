/*
 * Pins down how the waits of AsyncUtil and BackHandler end: normally, cancelled or with an error.
 * A test starts waits without awaiting them, then changes a condition, clicks a button or presses
 * the back key, lets frames pass with Step and reads the state with Outcome. Several cases turn on
 * the order of events within one frame. Caller is the source of cancellation they share, and a
 * wait that is started after Caller was cancelled gets a token that is already cancelled.
 */
namespace QorvCommons.Async.Runtime.Flow.Tests;

public sealed class AsyncUtilTests : FlowTest
{
    [Fact]
    public void A_condition_wins_over_a_cancellation()
    {
        var holds = false;
        var wait = AsyncUtil.WaitUntil(Caller.Token, () => holds);
        var hopeless = AsyncUtil.WaitUntil(Caller.Token, () => false);
        Step();
        Assert.Equal("pending", Outcome(wait));
        (holds, _) = (true, Caller.CancelAsync());
        // The token is cancelled and the condition true before this frame runs, so the wait finds
        // both at once and the condition has to win.
        Step();
        Assert.Equal(["completed", "cancelled"], [Outcome(wait), Outcome(hopeless)]);

        // The token is already cancelled, yet the condition is asked first, and without a frame:
        // true completes the wait, false cancels it and an error comes through.
        Assert.Equal("completed", Outcome(AsyncUtil.WaitUntil(Caller.Token, () => true)));
        Assert.Equal("cancelled", Outcome(AsyncUtil.WaitUntil(Caller.Token, () => false)));
        Assert.Equal("broken", Outcome(AsyncUtil.WaitUntil(Caller.Token, () => throw new InvalidOperationException("broken"))));
    }

    [Fact]
    public void A_button_is_chosen_by_its_next_click()
    {
        var button = new FakeButton();
        // Nobody listens yet, so this click is lost and must not complete the wait that starts
        // next.
        button.Click();
        var wait = AsyncUtil.SelectButton(button, Caller.Token);
        var cancelled = AsyncUtil.SelectButton(new FakeButton(), Caller.Token);
        Assert.Equal("pending", Outcome(wait));
        button.Click();
        // Cancelling in the frame of the click does not take the choice back, while the wait for
        // the other button, which had no click, is cancelled.
        Caller.Cancel();
        Step();
        Assert.Same(button, Value(wait));
        Assert.Equal("cancelled", Outcome(cancelled));
        Assert.False(button.IsWatched);
    }

    [Fact]
    public void Selecting_a_missing_or_destroyed_button_throws_at_once()
    {
        foreach (var button in new[] { null, new FakeButton { IsAlive = false } })
        {
            // An Action drops the returned task, so Assert.Throws sees an exception only if the
            // call itself throws. One that was stored in the task would fail this test.
            Action call = () => AsyncUtil.SelectButton(button!, Caller.Token);
            Assert.Throws<NullReferenceException>(call);
        }
    }

    [Fact]
    public void Destroying_a_button_cancels_the_wait_for_it()
    {
        using var life = new CancellationTokenSource();
        var button = new FakeButton { Lifetime = life.Token };
        var wait = AsyncUtil.SelectButton(button, Caller.Token);
        Step();
        // The button's own lifetime ends the wait although Caller is not cancelled, and the click
        // handler has to be removed as well.
        life.Cancel();
        Step();
        Assert.Equal(("cancelled", false), (Outcome(wait), button.IsWatched));
    }

    [Fact]
    public void Repeating_a_step_that_never_waits_lets_the_frames_pass()
    {
        var runs = 0;
        var wait = AsyncUtil.Repeat(
            _ =>
            {
                runs++;
                return Task.CompletedTask;
            },
            Caller.Token);
        Step(4);
        // One run at the start and one in each of the four frames make 5. Without a pause between
        // runs, a step that is done at once would keep the loop from ever returning.
        Assert.Equal(5, runs);
        Caller.Cancel();
        Step();
        Assert.Equal("completed", Outcome(wait));
        Assert.Equal(5, runs);
    }

    [Fact]
    public void Repeating_ends_quietly_only_between_two_runs()
    {
        // This step ignores the cancellation. Its second run lasts from frame 2 to 4, so Repeat
        // sees the cancellation after that run and ends normally. The next one passes the token on
        // and is cancelled in the middle of a run.
        var quiet = AsyncUtil.Repeat(_ => After(2)(CancellationToken.None), Caller.Token);
        var cancelled = AsyncUtil.Repeat(After(2), Caller.Token);
        var failed = AsyncUtil.Repeat(Failing(1, "broken"), Caller.Token);
        Step(3);
        Caller.Cancel();
        Step();
        Assert.Equal(["completed", "cancelled", "broken"], [Outcome(quiet), Outcome(cancelled), Outcome(failed)]);
    }

    [Fact]
    public void An_infinite_wait_ends_normally_when_it_is_cancelled()
    {
        var wait = AsyncUtil.Infinite(Caller.Token);
        Step(1000);
        Assert.Equal("pending", Outcome(wait));
        Caller.Cancel();
        Step();
        Assert.Equal("completed", Outcome(wait));
        // A token that is cancelled beforehand also gives a normal end, without a frame.
        Assert.Equal("completed", Outcome(AsyncUtil.Infinite(Caller.Token)));
    }

    [Fact]
    public void A_wait_on_a_thread_without_frames_says_what_is_missing()
    {
        // Frames come from the thread's synchronization context, so without one the wait fails
        // with a message instead of hanging.
        SynchronizationContext.SetSynchronizationContext(null);
        Assert.Contains("no frames", Outcome(AsyncUtil.WaitUntil(Caller.Token, () => false)));
    }

    [Fact]
    public void A_press_of_the_back_key_counts_for_the_newest_wait()
    {
        // A press that comes while nothing waits is not kept for later: the waits below are still
        // pending.
        BackHandler.KeyReleased();
        var older = BackHandler.SelectBack(Caller.Token);
        var newer = BackHandler.SelectBack(Caller.Token);
        var abandoned = new CancellationTokenSource();
        var newest = BackHandler.SelectBack(abandoned.Token);
        Step();
        // A cancelled wait gives up its place, so the next press goes to the newest one left. Each
        // press ends a single wait.
        abandoned.Cancel();
        Step();
        Assert.Equal(["pending", "pending", "cancelled"], [Outcome(older), Outcome(newer), Outcome(newest)]);

        BackHandler.KeyReleased();
        Step();
        Assert.Equal(["pending", "completed"], [Outcome(older), Outcome(newer)]);

        BackHandler.KeyReleased();
        Step();
        Assert.Equal("completed", Outcome(older));
    }

    [Fact]
    public void A_page_that_opens_in_the_frame_of_a_press_gets_the_next_one()
    {
        var presses = 0;
        _ = BackHandler.Answer(() => presses++, Caller.Token);
        BackHandler.KeyReleased();
        // The page starts to wait after the press but before the frame, so this press still
        // belongs to Answer.
        var page = BackHandler.SelectBack(Caller.Token);
        Step();
        Assert.Equal((1, "pending"), (presses, Outcome(page)));

        // Answer has served a press since the page opened, yet it keeps its older place, so the
        // page gets this one. The third press goes to Answer again.
        BackHandler.KeyReleased();
        Step();
        Assert.Equal((1, "completed"), (presses, Outcome(page)));

        BackHandler.KeyReleased();
        Step();
        Assert.Equal(2, presses);
    }

    [Fact]
    public void A_press_of_the_back_key_ends_only_waits_of_its_own_loop()
    {
        var here = BackHandler.SelectBack(Caller.Token);
        using (var other = new HandFrames())
        {
            // This wait belongs to the other loop, which is the current one inside the block. The
            // press goes to it and does not reach the older wait after the block ends.
            var there = BackHandler.SelectBack(Caller.Token);
            BackHandler.KeyReleased();
            other.Step();
            Assert.Equal("completed", Outcome(there));
        }
        Step();
        Assert.Equal("pending", Outcome(here));
    }

    private sealed class FakeButton : IButton
    {
        public event Action? Clicked;

        public bool IsAlive { get; init; } = true;

        public CancellationToken Lifetime { get; init; }

        /// <summary>
        /// Shows whether a handler is still attached, which is how the tests notice a wait that did
        /// not clean up.
        /// </summary>
        public bool IsWatched => Clicked is not null;

        public void Click() => Clicked?.Invoke();
    }
}
