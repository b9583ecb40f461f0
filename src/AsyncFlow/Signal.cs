namespace QorvCommons.Async.Runtime.Flow;

/// <summary>
/// An event that happens once and ends all waits for it. Until then a wait costs nothing. The waiting method goes
/// on in its own step on the main thread, never inside the call of <see cref="Set"/>.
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

    /// <summary>Waits until the signal is set. A signal that is set wins over a cancelled token.</summary>
    public async Task Wait(CancellationToken ct)
    {
        if (IsSet)
            return;
        // A cancelled token wakes all waits of this signal. The others find nothing new and go on waiting.
        using var cancellation = ct.Register(Wake);
        while (true)
        {
            // Taken before the tests: another thread may cancel the token between them and the wait.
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
