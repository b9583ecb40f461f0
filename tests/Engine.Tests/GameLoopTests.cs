/*
 * Runs the game loop in simulated time and checks when waits end, on which thread awaits resume,
 * the order of steps in a frame, the logging of failures, and how the clock follows another one.
 * Step runs 60 frames for each second it is given, so an expected frame number is a time
 * multiplied by 60. Tell notes a name and the current frame in Told as soon as a wait ends.
 */
using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class GameLoopTests : LoopTest
{
    [Fact]
    public void Waits_end_in_the_order_they_are_due_in_no_real_time()
    {
        var condition = false;
        Tell("long", Clock.Delay(30));
        Tell("never", Clock.Delay(Clock.NoLimit));
        Tell("short", Clock.FrameDelay(5));
        Tell("condition", Clock.NextFrameWhen(() => condition));
        Loop.Step(10);
        condition = true;
        Loop.Step(3600);

        // 5 seconds are 300 frames and 30 seconds are 1800. The condition becomes true after the
        // 600 frames of the first step, so the next frame sees it. The wait without a limit leaves
        // no entry even after an hour.
        Assert.Equal(["short@300", "condition@601", "long@1800"], Told);
    }

    /// <summary>
    /// 0.05 seconds are 3 frames at 60 a second. A delay of 0 still waits for the next frame.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(0.05, 3)]
    public void A_frame_delay_lasts_at_least_one_frame(double seconds, int frames)
    {
        Tell("end", Clock.FrameDelay(seconds));
        Loop.Step(1);
        Assert.Equal([$"end@{frames}"], Told);
    }

    [Fact]
    public void Frame_time_follows_the_time_scale_and_wall_clock_time_does_not()
    {
        // At half speed, one second of frame time takes 120 frames, while Delay keeps to the wall
        // clock and ends after 60.
        Clock.TimeScale = 0.5;
        Tell("wall", Clock.Delay(1));
        Tell("frames", Clock.FrameDelay(1));
        Loop.Step(3);
        Assert.Equal(["wall@60", "frames@120"], Told);
    }

    [Fact]
    public void Awaits_resume_on_the_main_thread_whatever_thread_ended_their_task()
    {
        var work = new TaskCompletionSource();
        var resumedOn = Resume();
        var other = new Thread(work.SetResult);
        other.Start();
        // After Join, the task has surely been ended by the other thread before the loop runs, so
        // the loop has to bring the continuation back to this thread.
        other.Join();
        Assert.Equal(Environment.CurrentManagedThreadId, Loop.RunUntilEnd(resumedOn));

        async Task<int> Resume()
        {
            await work.Task;
            return Environment.CurrentManagedThreadId;
        }
    }

    [Fact]
    public void Work_that_goes_on_for_ever_within_a_frame_does_not_stop_the_frames()
    {
        // Each of these has new work ready as soon as the last is done. A loop that ran its work
        // until none was left would never come to draw.
        Endless().Forget();
        Restless().Forget();
        var drawn = 0;
        Loop.Drawing += () => drawn++;
        Loop.Step(1);
        Assert.Equal(60, drawn);

        static async Task Endless()
        {
            while (true)
                await Task.Yield();
        }

        static async Task Restless()
        {
            while (true)
                await Clock.Delay(0);
        }
    }

    [Fact]
    public void A_cancelled_wait_ends_cancelled_in_the_frame_that_sees_it()
    {
        var source = new CancellationTokenSource();
        var waits = new[] { Clock.Delay(100, source.Token), Clock.FrameDelay(100, source.Token), Clock.NextFrame(source.Token) };
        source.Cancel();
        Loop.RunFrame();
        Assert.All(waits, wait => Assert.True(wait.IsCanceled));
    }

    [Fact]
    public void A_wait_that_is_cancelled_in_its_last_frame_counts_as_cancelled()
    {
        var source = new CancellationTokenSource();
        // Both waits are due in the same frame, and this one must be started first. When it ends,
        // it cancels the source before the other wait has ended, and then the cancellation has to
        // win.
        EndTheOther().Forget();
        var wait = Clock.FrameDelay(1, source.Token);
        Loop.Step(2);
        Assert.True(wait.IsCanceled);

        async Task EndTheOther()
        {
            await Clock.FrameDelay(1);
            source.Cancel();
        }
    }

    [Fact]
    public void Failures_of_forgotten_tasks_are_logged_and_cancellations_are_not()
    {
        Fail(new InvalidOperationException("The dog ate the cards")).Forget();
        Fail(new OperationCanceledException("Quiet, please")).Forget();
        Loop.Step(0.1);
        Assert.Contains(Logged, message => message.Contains("The dog ate the cards"));
        Assert.DoesNotContain(Logged, message => message.Contains("Quiet, please"));

        static async Task Fail(Exception failure)
        {
            await Clock.NextFrame();
            throw failure;
        }
    }

    [Fact]
    public void A_frame_takes_its_steps_in_order()
    {
        Loop.Receiving += () => Told.Add("receive");
        Loop.ReadingInput += () => Told.Add("input");
        Loop.Drawing += () => Told.Add("draw");
        Loop.Sending += () => Told.Add("send");
        Loop.FrameEnded += () => Told.Add("end");
        Loop.Scene.Root.Add(new Teller(Told));
        // ExecuteSynchronously runs this at the very point where the frame ends its waits, which
        // is after the input and before the updates.
        Clock.NextFrame().ContinueWith(_ => Told.Add("continuation"), TaskContinuationOptions.ExecuteSynchronously);
        Loop.RunFrame();
        Assert.Equal(["receive", "input", "continuation", "update", "late update", "draw", "send", "end"], Told);
    }

    [Fact]
    public void Goodbyes_get_two_seconds()
    {
        Loop.SayingGoodbye += () => Clock.FrameDelay(1);
        // This goodbye never ends, so only the time limit can stop the waiting. Steps of 0.1
        // seconds may overshoot it a little, hence the range up to 2.2.
        Loop.SayingGoodbye += () => Clock.Delay(Clock.NoLimit);
        var time = 0.0;
        Loop.RunGoodbyes(() => Loop.Step(0.1));
        time = Clock.Time;
        Assert.InRange(time, 2, 2.2);
    }

    [Fact]
    public void The_main_thread_has_the_frames_in_which_waits_are_counted() =>
        Assert.IsAssignableFrom<IFrames>(SynchronizationContext.Current);

    /// <summary>
    /// Nobody awaits this method, so a test can start several waits side by side. One that never
    /// ends simply leaves no entry.
    /// </summary>
    private async void Tell(string name, Task wait)
    {
        await wait;
        Told.Add($"{name}@{Clock.Frame}");
    }

    /// <summary>How far another clock is ahead, as it is told every ten seconds, and as the loop then believes.</summary>
    [Theory]
    [InlineData(new[] { 7200, 7199, 7201 }, new[] { 7200, 7200, 7201 })]
    [InlineData(new[] { -7200, 3, -7200 }, new[] { -7200, 3, -7200 })]
    public void A_loop_that_follows_another_clock_believes_what_was_quickest_on_its_way_unless_that_clock_was_set(int[] told, int[] believed)
    {
        // What UtcNow is ahead of WallTime at the beginning. Taking both away later leaves only
        // the lead that the loop has taken over from the other clock.
        var start = Clock.UtcNow - Clock.WallTime;
        // A message delayed on its way makes the other clock seem behind. So after 7200, a lead of
        // 7199 is put down to delay and ignored, while 7201 came quicker and is believed. A fall
        // from 7200 ahead to 3, or a leap like that back, is too large for a delay, so the clock
        // must have been set.
        Assert.Equal(believed, told.Select(seconds =>
        {
            Clock.Follow(start + Clock.WallTime + TimeSpan.FromSeconds(seconds));
            Loop.Step(10);
            return (int)(Clock.UtcNow - start - Clock.WallTime).TotalSeconds;
        }));
    }

    private sealed class Teller(List<string> told) : Component, IUpdated, ILateUpdated
    {
        public void Update() => told.Add("update");

        public void LateUpdate() => told.Add("late update");
    }
}
