namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// A time limit in frame time that can be stopped, paused and set anew. It works without a window, so the network
/// uses it, too. It calls its action in the first frame after its time has passed.
/// </summary>
public sealed class Timer(double duration, Action? onTimer = null)
{
    private double duration = duration;
    private Action? onTimer = onTimer;
    private ScheduledCall? running;

    public bool IsPaused => running?.Paused ?? true;

    /// <summary>Starts the timer. If it runs already, it goes on as it is.</summary>
    public void StartTimer() => running ??= GameLoop.Current.After(duration, Complete);

    /// <summary>Forgets the time passed and the action to call.</summary>
    public void StopTimer()
    {
        if (running is not null)
            ResetTimer(duration, null);
    }

    public void PauseTimer(bool pause) => running?.Paused = pause;

    /// <summary>Sets a new time and action. The time runs after <see cref="StartTimer"/>.</summary>
    public void ResetTimer(double duration, Action? onTimer)
    {
        running?.Dispose();
        (this.duration, this.onTimer, running) = (duration, onTimer, null);
    }

    private void Complete()
    {
        running = null;
        onTimer?.Invoke();
        // The action may have started the timer again.
        if (running is null)
            onTimer = null;
    }
}
