namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// A time limit in frame time that can be stopped, paused and set anew. It needs nothing on screen: the network's limits are timers, too.
/// It tells in the first frame that finds more time passed than it was given.
/// </summary>
public sealed class Timer(double duration, Action? onTimer = null)
{
    private double duration = duration;
    private Action? onTimer = onTimer;
    private ScheduledCall? running;

    public bool IsPaused => running?.Paused ?? true;

    /// <summary>Goes on as it is if it runs already.</summary>
    public void StartTimer() => running ??= GameLoop.Current.After(duration, Complete);

    /// <summary>Forgets the time passed, and whom to tell.</summary>
    public void StopTimer()
    {
        if (running is not null)
            ResetTimer(duration, null);
    }

    public void PauseTimer(bool pause) => running?.Paused = pause;

    /// <summary>Stands at the start of a new time, which runs after <see cref="StartTimer"/>.</summary>
    public void ResetTimer(double duration, Action? onTimer)
    {
        running?.Dispose();
        (this.duration, this.onTimer, running) = (duration, onTimer, null);
    }

    private void Complete()
    {
        running = null;
        onTimer?.Invoke();
        // Who is told may have started it again.
        if (running is null)
            onTimer = null;
    }
}
