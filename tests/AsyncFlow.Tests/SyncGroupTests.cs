/*
 * Fixes the rules for groups of selections that run together, counted in frames through Step.
 * AwaitAll ends when all selections have ended, while AwaitAny ends with the first and cancels the
 * rest. The untyped AwaitAny wraps the winner's outcome in an inner task, so the tests look at
 * Outcome(Value(wait)); the typed one takes that outcome as its own.
 */
namespace QorvCommons.Async.Runtime.Flow.Tests;

public sealed class SyncGroupTests : FlowTest
{
    [Fact]
    public void All_are_awaited_even_after_a_failure_and_stopped_only_after_success()
    {
        var token = CancellationToken.None;
        // Keeps the token that the group hands to this selection, so that the test can see whether
        // the group cancelled it.
        Select last = ct => After(5)(token = ct);

        var failing = AsyncFlow.Together().Add(Failing(0, "first")).Add([Failing(2, "second"), last]).AwaitAll(Caller.Token);
        // The failures come at frames 0 and 2, but the last selection needs five, so the group is
        // still pending after four steps and then reports the earlier failure.
        Step(4);
        Assert.Equal("pending", Outcome(failing));
        Step();
        Assert.Equal("first", Outcome(failing));
        Assert.False(token.IsCancellationRequested);

        var succeeding = AsyncFlow.Together().Add(After(0)).Add(last).AwaitAll(Caller.Token);
        Step(5);
        Assert.Equal("completed", Outcome(succeeding));
        Assert.True(token.IsCancellationRequested);

        Assert.Equal("completed", Outcome(AsyncFlow.Together().AwaitAll(Caller.Token)));
    }

    [Fact]
    public void Any_never_fails_and_yields_the_outcome_of_the_first()
    {
        // In order: a success at frame 1 beats the failure at 2, a failure at frame 1 wins, a
        // cancelled group still yields a completed inner task, and an empty group yields an
        // argument error.
        var waits = new[]
        {
            AsyncFlow.Together().Add(After(1)).Add(Failing(2, "late")).AwaitAny(Caller.Token),
            AsyncFlow.Together().Add(After(9)).Add(Failing(1, "no cards")).AwaitAny(Caller.Token),
            AsyncFlow.Together().Add(After(9)).Add(After(9)).AwaitAny(Caller.Token),
            AsyncFlow.Together().AwaitAny(Caller.Token),
        };
        Step(2);
        Caller.Cancel();
        Step();
        Assert.All(waits, wait => Assert.Equal("completed", Outcome(wait)));
        Assert.Equal(["completed", "no cards", "completed", "argument error"], waits.Select(wait => Outcome(Value(wait))));
    }

    [Fact]
    public void An_action_runs_for_each_selection_that_has_ended_also_for_a_loser()
    {
        // The second selection ignores the token it gets, so it runs on to frame 2 and its action
        // is called although the wait is over. The third passes the token on, is cancelled in that
        // step and notes nothing.
        var wait = AsyncFlow.Together()
            .Add(After(1, "winner"), Told.Add)
            .Add(ct => After(2, "stubborn loser")(CancellationToken.None), Told.Add)
            .Add(After(2, "loser"), Told.Add)
            .AwaitAny(Caller.Token);
        Step();
        Assert.Equal("completed", Outcome(wait));
        Step();
        Assert.Equal(["winner", "stubborn loser"], Told);
    }

    /// <summary>
    /// With 0 and 0 both have ended before the first step, and the one added first wins.
    /// </summary>
    [Theory]
    [InlineData(1, 5, "skipped")]
    [InlineData(5, 1, "played")]
    [InlineData(0, 0, "skipped")]
    public void The_first_of_several_gives_the_value(int skip, int play, string value)
    {
        var wait = AsyncFlow.Together<string>()
            .Add(After(skip), () => "skipped")
            .Add([After(play, "played")])
            .AwaitAny(Caller.Token);
        Step();
        Assert.Equal(value, Value(wait));
    }

    [Fact]
    public void Without_a_value_the_typed_wait_ends_as_its_winner_did()
    {
        var mapped = 0;
        var failed = AsyncFlow.Together<int>().Add(After(9, 1)).Add(Failing(1, "no cards"), () => mapped++).AwaitAny(Caller.Token);
        // Unlike the untyped wait, this one ends as cancelled when the caller cancels. The mapping
        // runs only for a selection that succeeded, so the counter stays 0.
        var cancelled = AsyncFlow.Together<int>().Add(After(9), () => mapped++).AwaitAny(Caller.Token);
        var empty = AsyncFlow.Together<int>().AwaitAny(Caller.Token);
        Step();
        Caller.Cancel();
        Step();
        Assert.Equal(["no cards", "cancelled", "argument error"], [Outcome(failed), Outcome(cancelled), Outcome(empty)]);
        Assert.Equal(0, mapped);
    }

    [Fact]
    public void A_selection_that_cannot_start_stops_those_before_it()
    {
        // Throws while it is being started instead of returning a failed task. No Step follows, so
        // the groups must have stopped the watched selections before they return.
        Select broken = _ => throw new InvalidOperationException("destroyed");
        var all = AsyncFlow.Together().Add(Watched("all")).Add(broken).AwaitAll(Caller.Token);
        var any = AsyncFlow.Together().Add(Watched("any")).Add(broken).AwaitAny(Caller.Token);
        var typed = AsyncFlow.Together<int>().Add(Watched("typed"), () => 1).Add(_ => throw new InvalidOperationException("destroyed"))
            .AwaitAny(Caller.Token);
        Assert.Equal(["destroyed", "destroyed", "destroyed"], [Outcome(all), Outcome(Value(any)), Outcome(typed)]);
        Assert.Equal(["all stopped", "any stopped", "typed stopped"], Told);
    }
}
