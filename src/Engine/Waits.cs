using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Engine;

/// <summary>Waits for a time on one clock, which tells the seconds passed. They end in the order in which they are due.</summary>
internal sealed class Waits(Func<double> clock)
{
    /// <summary>"No limit" is the largest single-precision number; nothing this far off is ever due.</summary>
    private const double Never = 1e9;

    /// <summary>Sums of frames drift by less than this, which must not cost a frame more.</summary>
    private const double Drift = 1e-6;

    private readonly PriorityQueue<Signal, (double Due, long Number)> waits = new();
    private long count;

    public async Task Delay(double seconds, CancellationToken ct)
    {
        var due = new Signal();
        if (seconds < Never)
            waits.Enqueue(due, (clock() + Math.Max(0, seconds) - Drift, count++));
        await due.Wait(ct);
        // Who was told to stop in the same frame must not go on.
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>Ends what is due, once per frame.</summary>
    public void EndDue()
    {
        for (var now = clock(); waits.TryPeek(out var wait, out var next) && next.Due <= now; waits.Dequeue())
            wait.Set();
    }
}
