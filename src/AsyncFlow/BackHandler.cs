using System.Runtime.CompilerServices;

namespace QorvCommons.Async.Runtime.Flow;

/// <summary>The back key. A press ends only the newest wait for it, or the newest of those that come first.</summary>
public static class BackHandler
{
    /// <summary>Each game loop has its own waits, which are collected together with the loop.</summary>
    private static readonly ConditionalWeakTable<IFrames, List<(Signal Press, bool ComesFirst, long Number)>> Waiters = new();

    private static long newest;

    /// <summary>Waits for a press of the back key that no newer wait takes.</summary>
    public static Task SelectBack(CancellationToken ct) => SelectBack(comesFirst: false, Interlocked.Increment(ref newest), ct);

    /// <summary>Calls an action for every press of the back key that no newer wait takes.</summary>
    /// <param name="comesFirst">Whether it also takes presses from newer waits, unless these come first, too.</param>
    public static Task Answer(Action answer, CancellationToken ct, bool comesFirst = false) => Answer(
        _ =>
        {
            answer();
            return Task.CompletedTask;
        },
        ct,
        comesFirst);

    /// <summary>Does some work for every press of the back key that no newer wait takes. Presses during the work aren't meant for it.</summary>
    /// <param name="comesFirst">Whether it also takes presses from newer waits, unless these come first, too.</param>
    public static Task Answer(Select answer, CancellationToken ct, bool comesFirst = false)
    {
        // It is the same wait after each press. Otherwise it would be newer than a page that has opened since.
        var number = Interlocked.Increment(ref newest);
        return AsyncUtil.Repeat(
            async end =>
            {
                await SelectBack(comesFirst, number, end);
                await answer(end);
            },
            ct);
    }

    /// <summary>Called by the engine in the frame in which the back key is released.</summary>
    public static void KeyReleased()
    {
        if (Waiters.TryGetValue(Frames.Current, out var waiters) && waiters.Count > 0)
            waiters.MaxBy(wait => (wait.ComesFirst, wait.Number)).Press.Set();
    }

    private static async Task SelectBack(bool comesFirst, long number, CancellationToken ct)
    {
        var waiters = Waiters.GetOrCreateValue(Frames.Current);
        var wait = (Press: new Signal(), comesFirst, number);
        waiters.Add(wait);
        try
        {
            await wait.Press.Wait(ct);
            ct.ThrowIfCancellationRequested();
        }
        finally
        {
            waiters.Remove(wait);
        }
    }
}
