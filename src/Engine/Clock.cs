namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// The one clock of all code, that of the current <see cref="GameLoop"/>: wall-clock time, and frame time,
/// which stands still when the loop does and runs at <see cref="TimeScale"/>.
/// </summary>
public static class Clock
{
    /// <summary>A limit in seconds that never runs out.</summary>
    public const float NoLimit = float.MaxValue;

    /// <summary>The date and time of the device, or of the clock that <see cref="Follow"/> was told.</summary>
    public static DateTimeOffset UtcNow => GameLoop.Current.UtcNow;

    /// <summary>Real time since some moment in the past. Neither slow frames nor a change of the system's date affect it.</summary>
    public static TimeSpan WallTime => GameLoop.Current.WallTime;

    /// <summary>The number of this frame.</summary>
    public static long Frame => GameLoop.Current.Frame;

    /// <summary>Frame time since the start, in seconds.</summary>
    public static double Time => GameLoop.Current.FrameTime;

    /// <summary>The seconds that this frame has added to frame time.</summary>
    public static float DeltaTime => (float)GameLoop.Current.DeltaTime;

    public static double TimeScale
    {
        get => GameLoop.Current.TimeScale;
        set => GameLoop.Current.TimeScale = value;
    }

    /// <summary>
    /// Goes by another clock from now on, such as a server's: that of the device may be hours off. To be told again and again, in case it is set.
    /// </summary>
    public static void Follow(DateTimeOffset now) => GameLoop.Current.Follow(now);

    public static Task NextFrame(CancellationToken ct = default) => GameLoop.Current.Thread.NextFrame(ct);

    /// <summary>Waits in real time, whatever <see cref="TimeScale"/> says.</summary>
    public static Task Delay(double seconds, CancellationToken ct = default) => GameLoop.Current.Delays.Delay(seconds, ct);

    /// <summary>Waits in frame time: even a delay of 0 lasts one frame.</summary>
    public static Task FrameDelay(double seconds, CancellationToken ct = default) => GameLoop.Current.FrameDelays.Delay(seconds, ct);

    /// <summary>Waits for a condition that is first tested in the next frame. A cancelled token ends the wait even if the condition holds.</summary>
    public static async Task NextFrameWhen(Func<bool> condition, CancellationToken ct = default)
    {
        do
            await NextFrame(ct);
        while (!condition());
    }
}
