using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Engine;

/// <summary>Waits on one clock, which tells the seconds passed. They end in the order in which they are due.</summary>
internal sealed class Waits(Func<double> clock)
{
    /// <summary>Waits of this many seconds or more never end. "No limit" is the largest single-precision number.</summary>
    private const double Never = 1e9;

    /// <summary>Added frame times have rounding errors smaller than this, which must not delay a wait by a frame.</summary>
    private const double Drift = 1e-6;

    private readonly PriorityQueue<Signal, (double Due, long Number)> waits = new();
    private long count;

    public async Task Delay(double seconds, CancellationToken ct)
    {
        var due = new Signal();
        if (seconds < Never)
            waits.Enqueue(due, (clock() + Math.Max(0, seconds) - Drift, count++));
        await due.Wait(ct);
        // A wait that is cancelled in the frame in which it is due counts as cancelled.
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>Ends the waits that are due. It is called once per frame.</summary>
    public void EndDue()
    {
        for (var now = clock(); waits.TryPeek(out var wait, out var next) && next.Due <= now; waits.Dequeue())
            wait.Set();
    }
}
