/*
 * Drives PhaseFlow with small made-up phases and checks where it goes, what it reports and where
 * it stops. A phase is a delegate that gets the flow's data and a token and answers with a
 * PhaseSelection, which decides the next position. Each test builds a flow, sets a start phase,
 * awaits Execute and then compares the Result with Current.
 */
using Tavorin.Nimbrel.Journeys;
using static Tavorin.Nimbrel.Journeys.PhaseSelection;

namespace Tavorin.Nimbrel.Tests.Journeys;

public sealed class PhaseFlowTests
{
    private readonly List<string> told = [];

    /// <summary>
    /// Next moves one on, HopOver two and Previous one back. In the third row phase 1 hops to
    /// position 3, which is past the last phase and so counts as the end. Complete and Skip stop
    /// where they are, but only Complete reports success. An empty flow starts at 0, which is
    /// already its end.
    /// </summary>
    [Theory]
    [InlineData(new[] { Next, Next, Next }, 0, "0 1 2", true, true, 3)]
    [InlineData(new[] { HopOver, Next, Next }, 0, "0 2", true, true, 3)]
    [InlineData(new[] { Next, HopOver, Next }, 0, "0 1", true, true, 3)]
    [InlineData(new[] { Previous, Next, Next }, 0, "0", false, false, -1)]
    [InlineData(new[] { Next, Complete, Next }, 0, "0 1", true, false, 1)]
    [InlineData(new[] { Next, Next, Skip }, 1, "1 2", false, false, 2)]
    [InlineData(new[] { Next, Next, Next }, -1, "", false, false, -1)]
    [InlineData(new PhaseSelection[0], 0, "", true, true, 0)]
    public async Task A_wizard_goes_where_its_phases_say(
        PhaseSelection[] answers, int start, string ran, bool complete, bool reachedEnd, int current)
    {
        // Phase i adds its own index to the data, so the list shows which phases ran and in which
        // order.
        var flow = new PhaseFlow<List<int>>([.. answers.Select((answer, i) => new Phase<List<int>>((data, _) =>
        {
            data.Add(i);
            return Task.FromResult(answer);
        }))]);
        flow.SetStartPhase(start);
        var visited = new List<int>();
        var result = await flow.Execute(visited, CancellationToken.None);
        Assert.Equal(new PhaseFlow<List<int>>.Result(complete, reachedEnd), result);
        Assert.Equal((ran, current), (string.Join(' ', visited), flow.Current));
    }

    [Fact]
    public async Task A_start_phase_is_found_by_its_method()
    {
        var flow = new PhaseFlow<int>([First, Second]);
        // Delegates made from the same method on the same object are equal, so First is found
        // again. The lambda is a new method and gives -1.
        Assert.Equal([0, 1, -1], [flow.IndexOf(First), flow.IndexOf(Second), flow.IndexOf((_, _) => Task.FromResult(Next))]);

        // No start phase has been set yet, so nothing runs and the flow is not complete; told
        // later holds "second" alone.
        Assert.False((await flow.Execute(0, CancellationToken.None)).Complete);
        flow.SetStartPhase(Second);
        Assert.True((await flow.Execute(0, CancellationToken.None)).Complete);
        Assert.Equal(["second"], told);
    }

    [Fact]
    public async Task A_cancellation_between_phases_counts_as_the_end_and_within_a_phase_cancels()
    {
        var source = new CancellationTokenSource();
        var flow = new PhaseFlow<int>([CancelThenNext, First]);
        flow.SetStartPhase(0);
        Assert.Equal(new PhaseFlow<int>.Result(Complete: true, ReachedEnd: true), await flow.Execute(0, source.Token));
        // The position has moved on to 1, yet First was not run: the token is looked at between
        // the two.
        Assert.Equal((1, 0), (flow.Current, told.Count));

        var within = new PhaseFlow<int>([async (_, ct) =>
        {
            await Task.Delay(Timeout.Infinite, ct);
            return Next;
        }]);
        within.SetStartPhase(0);
        source = new CancellationTokenSource();
        // The task is kept rather than awaited, so that the token can be cancelled while the phase
        // waits.
        var run = within.Execute(0, source.Token);
        source.Cancel();
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => run);
        Assert.Equal(0, within.Current);

        Task<PhaseSelection> CancelThenNext(int data, CancellationToken ct)
        {
            source.Cancel();
            return Task.FromResult(Next);
        }
    }

    [Fact]
    public async Task An_unknown_answer_is_an_error()
    {
        // C# lets an enum hold any number, so the flow has to refuse an answer that it has no move
        // for.
        var flow = new PhaseFlow<int>([(_, _) => Task.FromResult((PhaseSelection)5)]);
        flow.SetStartPhase(0);
        await Assert.ThrowsAsync<ArgumentOutOfRangeException>(() => flow.Execute(0, CancellationToken.None));
    }

    private Task<PhaseSelection> First(int data, CancellationToken ct) => Tell("first");

    private Task<PhaseSelection> Second(int data, CancellationToken ct) => Tell("second");

    private Task<PhaseSelection> Tell(string phase)
    {
        told.Add(phase);
        return Task.FromResult(Next);
    }
}
