/*
 * Lets a test advance time by hand: the constructor installs this object as the current
 * SynchronizationContext, so work posted to it waits in a queue. Step first ends the frame waits
 * that are pending, as cancelled or completed by their token, and then runs the queue until it is
 * empty.
 */
namespace QorvCommons.Async.Runtime.Flow.Tests;

/// <summary>Frames that pass only when the test calls for the next one.</summary>
internal sealed class HandFrames : SynchronizationContext, IFrames, IDisposable
{
    private readonly SynchronizationContext? before = Current;
    private readonly Queue<Action> posted = new();
    private List<(TaskCompletionSource Frame, CancellationToken Token)> waits = [];

    public HandFrames() => SetSynchronizationContext(this);

    public void Dispose() => SetSynchronizationContext(before);

    public override void Post(SendOrPostCallback callback, object? state) => posted.Enqueue(() => callback(state));

    public Task NextFrame(CancellationToken ct = default)
    {
        if (ct.IsCancellationRequested)
            return Task.FromCanceled(ct);
        var frame = new TaskCompletionSource();
        waits.Add((frame, ct));
        return frame.Task;
    }

    public void Step(int frames = 1)
    {
        for (; frames > 0; frames--)
        {
            // Ending a wait can run its continuation at once, which may call NextFrame; the swap
            // keeps that new wait out of the enumeration and for the next frame.
            var ending = waits;
            waits = [];
            foreach (var (frame, token) in ending)
            {
                if (token.IsCancellationRequested)
                    frame.SetCanceled(token);
                else
                    frame.SetResult();
            }
            while (posted.TryDequeue(out var work))
                work();
        }
    }
}
