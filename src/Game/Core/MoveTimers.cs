using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Counts the time that a player has for a move.</summary>
public interface IMoveTimer
{
    Task WaitForTimer(float seconds, CancellationToken ct);
}

/// <summary>Counts frame time, beginning in the frame of the call, and holds while the game is paused.</summary>
public sealed class PauseMoveTimer : IMoveTimer, IPausable
{
    private readonly List<ScheduledCall> running = [];
    private bool paused;

    public void OnPaused(bool isPaused)
    {
        paused = isPaused;
        running.ForEach(call => call.Paused = isPaused);
    }

    public async Task WaitForTimer(float seconds, CancellationToken ct)
    {
        if (seconds <= 0)
            return;
        var over = new Signal();
        // A sum of frame times has tiny errors. Without the microsecond, these could cost one frame more.
        using var call = GameLoop.Current.After(seconds - 1e-6, over.Set);
        call.Paused = paused;
        running.Add(call);
        try
        {
            await over.Wait(ct);
            ct.ThrowIfCancellationRequested();
        }
        finally
        {
            running.Remove(call);
        }
    }
}

/// <summary>Never runs out.</summary>
public sealed class NoMoveTimer : IMoveTimer
{
    public Task WaitForTimer(float seconds, CancellationToken ct) => AsyncUtil.Infinite(ct);
}
