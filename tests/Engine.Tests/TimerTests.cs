/*
 * Checks when a Timer calls its action, what pausing, stopping and resetting do to its time, and
 * what a stall costs a scheduled call. Most tests step LoopTest's Loop by hand and count in the
 * shared calls field. The last one runs a GameLoop of its own on a clock that it can make jump.
 */
namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class TimerTests : LoopTest
{
    private int calls;

    [Fact]
    public void A_timer_calls_once_in_the_first_frame_after_its_time()
    {
        var timer = Started(1);
        Loop.Step(1, frame: 0.25);
        Assert.Equal(0, calls);
        Loop.Step(0.25, frame: 0.25);
        Assert.Equal(1, calls);
        // A timer that has called is spent: starting it without a reset brings no second call.
        timer.StartTimer();
        Loop.Step(3);
        Assert.Equal(1, calls);
    }

    [Fact]
    public void A_paused_timer_keeps_its_time()
    {
        var timer = Started(1);
        Loop.Step(0.6);
        timer.PauseTimer(true);
        Loop.Step(5);
        timer.PauseTimer(false);
        // The 5 paused seconds do not count: 0.6 + 0.3 is 0.9, short of 1, and 0.2 more makes 1.1.
        Loop.Step(0.3);
        Assert.Equal(0, calls);
        Loop.Step(0.2);
        Assert.Equal(1, calls);
    }

    [Fact]
    public void A_stopped_timer_forgets_its_action_and_a_reset_one_begins_anew()
    {
        var timer = Started(1);
        Loop.Step(0.5);
        timer.StopTimer();
        timer.StartTimer();
        Loop.Step(2);
        Assert.Equal(0, calls);

        timer.ResetTimer(1, () => calls++);
        timer.StartTimer();
        Loop.Step(0.9);
        // The reset drops both the 0.9 seconds and the old action, so the count ends at 10 and not
        // at 11.
        timer.ResetTimer(1, () => calls += 10);
        timer.StartTimer();
        Loop.Step(0.9);
        Assert.Equal(0, calls);
        Loop.Step(0.2);
        Assert.Equal(10, calls);
    }

    [Fact]
    public void A_timer_that_its_own_action_starts_again_keeps_running()
    {
        Timer timer = null!;
        timer = new Timer(1, () =>
        {
            calls++;
            timer.StartTimer();
        });
        timer.StartTimer();
        Loop.Step(3.5);
        Assert.Equal(3, calls);
    }

    private Timer Started(double seconds)
    {
        var timer = new Timer(seconds, () => calls++);
        timer.StartTimer();
        return timer;
    }

    [Fact]
    public void A_time_limit_runs_on_while_the_machine_stalls_unless_it_was_set_after_that()
    {
        var clock = new StallingTime();
        using var loop = new GameLoop(clock);
        var before = loop.After(10, () => { });
        ScheduledCall? after = null;
        // Set within the frame that follows the stall, this call keeps nearly its whole 10
        // seconds, while the earlier one has 10 - 8 = 2 left.
        loop.Receiving += () => after ??= clock.Seconds >= 8 ? loop.After(10, () => { }) : null;

        clock.Seconds = 8;
        loop.RunFrame();

        Assert.Equal(2, before.Left, tolerance: 0.001);
        Assert.InRange(after!.Left, 9.7, 10);
    }

    private sealed class StallingTime : TimeProvider
    {
        public double Seconds { get; set; }

        public override long TimestampFrequency => 1000;

        public override long GetTimestamp() => (long)(Seconds * 1000);
    }
}
