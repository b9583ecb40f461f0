using System.Runtime.CompilerServices;

namespace QorvCommons.Async.Runtime.Flow;

/// <summary>The back key. Waits for it lie on a stack: a press counts for the newest one only.</summary>
public static class BackHandler
{
    /// <summary>Each loop has waits of its own, which go when it goes.</summary>
    private static readonly ConditionalWeakTable<IFrames, List<Signal>> Waiters = new();

    /// <summary>Waits for a press of the back key that no newer wait takes.</summary>
    public static async Task SelectBack(CancellationToken ct)
    {
        var waiters = Waiters.GetOrCreateValue(Frames.Current);
        var press = new Signal();
        waiters.Add(press);
        try
        {
            await press.Wait(ct);
            ct.ThrowIfCancellationRequested();
        }
        finally
        {
            waiters.Remove(press);
        }
    }

    /// <summary>Answers every press that no newer wait takes.</summary>
    public static Task Answer(Action answer, CancellationToken ct) => AsyncUtil.Repeat(
        async end =>
        {
            await SelectBack(end);
            answer();
        },
        ct);

    /// <summary>Called by the engine in the frame in which the back key is released.</summary>
    public static void KeyReleased()
    {
        if (Waiters.TryGetValue(Frames.Current, out var waiters) && waiters.Count > 0)
            waiters[^1].Set();
    }
}
