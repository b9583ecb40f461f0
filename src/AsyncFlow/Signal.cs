namespace QorvCommons.Async.Runtime.Flow;

/// <summary>
/// Something that happens once and wakes who waits for it; until then the wait costs nothing.
/// Who waits goes on in a step of its own on the main thread, never inside the call that told of it.
/// </summary>
public sealed class Signal
{
    private TaskCompletionSource waking = Next();

    public bool IsSet { get; private set; }

    public void Set()
    {
        IsSet = true;
        Wake();
    }

    /// <summary>Waits until it has happened, which wins over a cancelled token.</summary>
    public async Task Wait(CancellationToken ct)
    {
        if (IsSet)
            return;
        // This wakes all others too. They find nothing new and wait on.
        using var cancellation = ct.Register(Wake);
        while (true)
        {
            // Taken before the tests, since a token may be cancelled by another thread between them and the wait.
            var next = waking.Task;
            if (IsSet)
                return;
            ct.ThrowIfCancellationRequested();
            await next;
        }
    }

    private static TaskCompletionSource Next() => new(TaskCreationOptions.RunContinuationsAsynchronously);

    private void Wake() => Interlocked.Exchange(ref waking, Next()).SetResult();
}
