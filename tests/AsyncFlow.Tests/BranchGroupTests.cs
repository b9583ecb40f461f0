/*
 * Checks the races that AsyncFlow.Branch() sets up. Selections added with AddBranch compete: the
 * first to end stops the others, and then its action runs. A selection added with On is asked
 * again after each hit while its actions run alongside, until another branch ends the group. Await
 * starts everything, and its task carries the outcome. After, Failing and Watched supply
 * selections that end, fail or note that they were stopped, and Told records the order of events.
 */
using System.Runtime.CompilerServices;

namespace QorvCommons.Async.Runtime.Flow.Tests;

public sealed class BranchGroupTests : FlowTest
{
    /// <summary>
    /// In the second row both end in frame 2, and in the third both have ended before a frame runs;
    /// the order of adding decides. Five frames give the loser time to act wrongly, which would add
    /// a second entry.
    /// </summary>
    [Theory]
    [InlineData(3, 2, "second")]
    [InlineData(2, 2, "first")]
    [InlineData(0, 0, "first")]
    public void The_first_selection_to_end_runs_its_action_and_a_tie_goes_to_the_first_added(int first, int second, string winner)
    {
        var wait = AsyncFlow.Branch()
            .AddBranch(After(first), () => Told.Add("first"))
            .AddBranch(After(second), () => Told.Add("second"))
            .Await(Caller.Token);
        Step(5);
        Assert.Equal("completed", Outcome(wait));
        Assert.Equal([winner], Told);
    }

    [Fact]
    public void Actions_get_the_chosen_value_and_the_token_of_the_caller_after_all_others_were_told_to_stop()
    {
        var selectionToken = CancellationToken.None;
        var wait = AsyncFlow.Branch()
            .AddBranch(Watched("loser"))
            .AddBranch(
                ct =>
                {
                    // This is the winner's own selection token. It is cancelled too once the race
                    // is decided, so an action must use the token it is handed, which is the
                    // caller's.
                    selectionToken = ct;
                    return After(1, 7)(ct);
                },
                async (number, ct) =>
                {
                    Assert.Equal(Caller.Token, ct);
                    await After(1)(ct);
                    Told.Add($"chose {number}");
                })
            .Await(Caller.Token);

        // The selection ends in this frame and the action begins, but it waits a frame of its own,
        // so the group is still pending until the next Step.
        Step();
        Assert.True(selectionToken.IsCancellationRequested);
        Assert.Equal("pending", Outcome(wait));
        Step();
        Assert.Equal("completed", Outcome(wait));
        Assert.Equal(["loser stopped", "chose 7"], Told);
    }

    [Fact]
    public void Each_kind_of_branch_acts_when_it_wins()
    {
        Race(group => group.AddBranch(After(1)));
        Race(group => group.AddBranch(After(1), () => Told.Add("plain")));
        Race(group => group.AddBranch(After(1), ct => Tell("awaited", ct)));
        Race(group => group.AddBranch(After(1, 1), number => Told.Add($"value {number}")));
        Race(group => group.AddBranch(After(1, 2), (number, ct) => Tell($"awaited value {number}", ct)));
        // A selection with a value may come without an action. The cast tells the compiler which
        // overload the null is for.
        Race(group => group.AddBranch(After(1, 3), (Execute<int>?)null));
        Assert.Equal(["plain", "awaited", "value 1", "awaited value 2"], Told);

        void Race(Func<BranchGroup, BranchGroup> add)
        {
            // The opponent waits until it is cancelled and then ends normally. Its late end must
            // not count as a win. Two frames are enough for a selection and an action of one frame
            // each.
            var wait = add(AsyncFlow.Branch().AddBranch(AsyncUtil.Infinite)).Await(Caller.Token);
            Step(2);
            Assert.Equal("completed", Outcome(wait));
        }

        async Task Tell(string what, CancellationToken ct)
        {
            await After(1)(ct);
            Told.Add(what);
        }
    }

    [Fact]
    public void A_failed_winner_or_action_fails_the_wait()
    {
        // The selection that fails first wins the race like any other: its error becomes the
        // outcome, its action is skipped and the loser is still stopped.
        var selection = AsyncFlow.Branch()
            .AddBranch(Watched("loser"))
            .AddBranch(Failing(1, "no cards"), () => Told.Add("acted"))
            .Await(Caller.Token);
        var action = AsyncFlow.Branch()
            .AddBranch(After(1), () => throw new InvalidOperationException("no table"))
            .Await(Caller.Token);
        Step();
        Assert.Equal(["no cards", "no table"], [Outcome(selection), Outcome(action)]);
        Assert.Equal(["loser stopped"], Told);
    }

    [Fact]
    public void When_the_caller_is_cancelled_the_first_selection_to_end_decides_and_nothing_acts()
    {
        // Infinite ends normally on cancellation, so the group completes, but its action must not
        // run. The second selection ignores its token and never ends, which shows that the group
        // does not wait for it.
        var quiet = AsyncFlow.Branch()
            .AddBranch(AsyncUtil.Infinite, () => Told.Add("acted"))
            .AddBranch(_ => new TaskCompletionSource().Task)
            .Await(Caller.Token);
        // After reports a cancellation instead, and the group passes that on.
        var cancelled = AsyncFlow.Branch()
            .AddBranch(After(100), () => Told.Add("acted"))
            .AddBranch(After(100), () => Told.Add("acted"))
            .Await(Caller.Token);
        Step();
        Caller.Cancel();
        Step();
        Assert.Equal(["completed", "cancelled"], [Outcome(quiet), Outcome(cancelled)]);
        Assert.Empty(Told);
    }

    [Fact]
    public void A_page_answers_new_selections_while_earlier_actions_run_and_can_be_left_at_any_time()
    {
        // Counts how often the page has asked, so each request carries its own number.
        var asked = 0;
        // Request 1 begins in frame 1 and 2 in frame 2; in frame 3 request 1 is done and 3 begins.
        // In frame 4 the fourth selection ties with the close, which was added first and wins, so
        // no request 4 begins.
        var wait = AsyncFlow.Branch()
            .AddBranch(After(4), () => Told.Add("closed"))
            .On(async ct => await After(1, ++asked)(ct), Serve)
            .Await(Caller.Token);
        Step(6);
        Assert.Equal("completed", Outcome(wait));
        Assert.Equal(["1 began", "2 began", "1 done", "3 began"], Told.Take(4));
        // Requests 2 and 3 are still running at the close and are told to stop. The entries are
        // sorted, so the test does not depend on their order.
        Assert.Equal(["2 stopped", "3 stopped", "closed"], Told.Skip(4).Order());

        async Task Serve(int request, CancellationToken ct)
        {
            Told.Add($"{request} began");
            // Disposed when the request ends, so request 1, which is done before the close, leaves
            // no entry about being stopped.
            using var stopped = ct.Register(() => Told.Add($"{request} stopped"));
            await After(request == 1 ? 2 : 10)(ct);
            Told.Add($"{request} done");
        }
    }

    [Fact]
    public void A_press_that_follows_the_one_on_close_starts_nothing()
    {
        var (close, buy) = (new Signal(), new Signal());
        var wait = AsyncFlow.Branch()
            .AddBranch(close.Wait)
            .On(buy.Wait, async _ => Told.Add("bought"))
            .Await(Caller.Token);
        // Both signals are set before the next frame. The close was added first, so the purchase
        // must not even begin.
        close.Set();
        buy.Set();
        Step();
        Assert.Equal("completed", Outcome(wait));
        Assert.Empty(Told);
    }

    [Fact]
    public void A_failing_selection_or_action_ends_the_page_with_its_error()
    {
        var wait = AsyncFlow.Branch()
            .AddBranch(Watched("close"))
            .On(After(1), _ => Failing(2, "no connection")(Caller.Token))
            .Await(Caller.Token);
        Step(4);
        Assert.Equal("no connection", Outcome(wait));
        Assert.Equal(["close stopped"], Told);
    }

    [Fact]
    public void A_group_that_cannot_start_throws_and_leaves_nothing_running()
    {
        // Never ends, and is handed out by two selections below, which the group rejects with an
        // argument error.
        var shared = new TaskCompletionSource().Task;
        Assert.Equal("argument error", Outcome(AsyncFlow.Branch().Await(Caller.Token)));
        Assert.Equal("argument error", Start(_ => null!));
        Assert.Equal("argument error", Start(_ => shared, _ => shared));
        Assert.Equal("destroyed", Start(_ => throw new InvalidOperationException("destroyed")));
        // One entry for each call of Start: the selection that was already running is stopped
        // whichever way a later one fails to begin.
        Assert.Equal(["earlier stopped", "earlier stopped", "earlier stopped"], Told);

        string Outcome(Task wait) => FlowTest.Outcome(wait);

        // Puts a watched selection in front of the given ones, so that something is running when
        // they fail. Errors are read from the task of Await, not caught from the call.
        string Start(params Select[] selections) => Outcome(selections
            .Aggregate(AsyncFlow.Branch().AddBranch(Watched("earlier")), (group, selection) => group.AddBranch(selection))
            .Await(Caller.Token));
    }

    [Fact]
    public void A_group_grows_only_under_its_condition()
    {
        AsyncFlow.Branch()
            .If(false, group => group.AddBranch(After(0), () => Told.Add("wrong")))
            .If(true, group => group.AddBranch(After(0), () => Told.Add("right")))
            .Await(Caller.Token);
        // After(0) has ended at the start, so the action has run by the time Await returns and no
        // Step is needed.
        Assert.Equal(["right"], Told);
    }

    [Fact]
    public void An_error_in_a_loser_of_the_race_is_not_reported_as_unobserved()
    {
        var unhandled = new List<string>();
        EventHandler<UnobservedTaskExceptionEventArgs> note = (_, failure) => unhandled.Add(failure.Exception.ToString());
        TaskScheduler.UnobservedTaskException += note;
        LoseAndFail();
        // An unobserved error is reported when the failed task is finalized, so the collection and
        // the finalizers have to run before the handler is removed.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        TaskScheduler.UnobservedTaskException -= note;
        // The event covers the whole process, so only errors with this test's own text count.
        Assert.DoesNotContain(unhandled, failure => failure.Contains("sore loser"));

        // Without inlining, the tasks are out of reach once the method returns, and the collector
        // can find them.
        [MethodImpl(MethodImplOptions.NoInlining)]
        void LoseAndFail()
        {
            var wait = AsyncFlow.Branch()
                .AddBranch(After(2))
                .AddBranch(_ => Failing(3, "sore loser")(CancellationToken.None))
                .On(After(1), _ => Failing(3, "sore loser")(CancellationToken.None))
                .Await(Caller.Token);
            // The race is won in frame 2. The losers ignore their tokens and fail in frames 3 and
            // 4, after the group has completed, so five frames cover both.
            Step(5);
            Assert.Equal("completed", Outcome(wait));
        }
    }
}
