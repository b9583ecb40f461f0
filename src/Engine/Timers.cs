namespace Tavorin.Nimbrel.Engine;

/// <summary>Wall-clock waits and the calls that components schedule, both looked at once per frame.</summary>
internal sealed class Timers(TimeProvider time)
{
    /// <summary>"No limit" is the largest single-precision number; nothing this far off is ever due.</summary>
    private const double Never = 1e9;

    private readonly PriorityQueue<TaskCompletionSource, (double Due, long Number)> waits = new();
    private readonly List<ScheduledCall> calls = [];
    private readonly long start = time.GetTimestamp();
    private long waitCount;

    private double Now => time.GetElapsedTime(start).TotalSeconds;

    public Task Delay(double seconds, CancellationToken ct)
    {
        if (ct.IsCancellationRequested)
            return Task.FromCanceled(ct);
        var wait = new TaskCompletionSource();
        if (seconds < Never)
            waits.Enqueue(wait, (Now + Math.Max(0, seconds), waitCount++));
        return ct.CanBeCanceled ? Cancellable(wait, ct) : wait.Task;

        static async Task Cancellable(TaskCompletionSource wait, CancellationToken ct)
        {
            using var _ = ct.Register(() => wait.TrySetCanceled(ct));
            await wait.Task;
        }
    }

    public ScheduledCall Schedule(Component? owner, Action step, double after, double? interval)
    {
        var call = new ScheduledCall(owner, step, after, interval);
        calls.Add(call);
        return call;
    }

    public void Run(double frameTime)
    {
        // What goes on from here may wait again, for no time at all; that ends in the next frame.
        var (now, next) = (Now, waitCount);
        while (waits.TryPeek(out var wait, out var when) && when.Due <= now && when.Number < next)
        {
            waits.Dequeue();
            wait.TrySetResult();
        }

        // Calls made by these calls have their first turn in the next frame.
        var count = calls.Count;
        for (var i = 0; i < count; i++)
            calls[i].Advance(frameTime);
        calls.RemoveAll(call => call.Ended);
    }
}
