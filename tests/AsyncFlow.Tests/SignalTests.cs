/*
 * Pins down when a wait on a Signal ends, with posted work run only by Step. Setting the signal
 * completes the waits in the following step, and a cancelled token ends just the wait that was
 * given it.
 */
namespace QorvCommons.Async.Runtime.Flow.Tests;

public sealed class SignalTests : FlowTest
{
    private readonly Signal signal = new();

    [Fact]
    public void A_wait_goes_on_after_the_call_that_sets_the_signal()
    {
        var wait = signal.Wait(Caller.Token);
        Step(1000);
        Assert.Equal("pending", Outcome(wait));
        signal.Set();
        Assert.Equal("pending", Outcome(wait));
        Step();
        Assert.Equal("completed", Outcome(wait));
    }

    [Fact]
    public void A_cancelled_wait_leaves_the_others_alone()
    {
        var other = signal.Wait(CancellationToken.None);
        var wait = signal.Wait(Caller.Token);
        Caller.Cancel();
        Step();
        Assert.Equal(["cancelled", "pending"], [Outcome(wait), Outcome(other)]);
        signal.Set();
        Step();
        Assert.Equal("completed", Outcome(other));
    }

    [Fact]
    public void A_signal_that_is_set_wins_over_a_cancellation()
    {
        var wait = signal.Wait(Caller.Token);
        Caller.Cancel();
        signal.Set();
        Step();
        // The second Wait begins with its token cancelled and the signal set, and must be complete
        // without another Step.
        Assert.Equal(["completed", "completed"], [Outcome(wait), Outcome(signal.Wait(Caller.Token))]);
    }
}
