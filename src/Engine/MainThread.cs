using System.Collections.Concurrent;
using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// The loop's synchronisation context: every await that began on the main thread resumes on it,
/// from whatever thread its task ended on.
/// </summary>
internal sealed class MainThread : SynchronizationContext, IFrames
{
    /// <summary>Posted work may post more work, which runs in the same frame. After so many rounds the frame goes on.</summary>
    private const int PassesPerFrame = 100;

    private readonly ConcurrentQueue<(SendOrPostCallback Callback, object? State)> posted = new();
    private readonly int threadId = Environment.CurrentManagedThreadId;
    private List<(TaskCompletionSource Waiter, CancellationToken Token)> waiters = [];
    private List<(TaskCompletionSource Waiter, CancellationToken Token)> ending = [];

    public override void Post(SendOrPostCallback callback, object? state) => posted.Enqueue((callback, state));

    public override void Send(SendOrPostCallback callback, object? state)
    {
        if (Environment.CurrentManagedThreadId == threadId)
        {
            callback(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Exception? failure = null;
        posted.Enqueue((_ =>
        {
            try
            {
                callback(state);
            }
            catch (Exception error)
            {
                failure = error;
            }
            done.Set();
        }, null));
        done.Wait();
        if (failure is not null)
            throw new InvalidOperationException("A call on the main thread failed.", failure);
    }

    public override SynchronizationContext CreateCopy() => this;

    public Task NextFrame(CancellationToken ct = default)
    {
        if (ct.IsCancellationRequested)
            return Task.FromCanceled(ct);
        var waiter = new TaskCompletionSource();
        waiters.Add((waiter, ct));
        return waiter.Task;
    }

    /// <summary>Continues all code that waits for the next frame, in the order in which it began to wait.</summary>
    public void EndFrameWaits()
    {
        (ending, waiters) = (waiters, ending);
        foreach (var (waiter, token) in ending)
        {
            if (token.IsCancellationRequested)
                waiter.TrySetCanceled(token);
            else
                waiter.TrySetResult();
        }
        ending.Clear();
    }

    public void RunPosted()
    {
        for (var pass = 0; pass < PassesPerFrame && !posted.IsEmpty; pass++)
        {
            for (var left = posted.Count; left > 0 && posted.TryDequeue(out var work); left--)
            {
                try
                {
                    work.Callback(work.State);
                }
                catch (Exception error)
                {
                    Log.Exception(error);
                }
            }
        }
    }
}
