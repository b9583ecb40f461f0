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
    private bool paused;

    public void OnPaused(bool isPaused) => paused = isPaused;

    public async Task WaitForTimer(float seconds, CancellationToken ct)
    {
        // Counted in double, since hundreds of frames add up to a visible error otherwise.
        for (double left = seconds; left > 1e-6; await Clock.NextFrame(ct))
        {
            await AsyncUtil.WaitUntil(ct, () => !paused);
            left -= Clock.DeltaTime;
        }
    }
}

/// <summary>Never runs out.</summary>
public sealed class NoMoveTimer : IMoveTimer
{
    public Task WaitForTimer(float seconds, CancellationToken ct) => AsyncUtil.Infinite(ct);
}
