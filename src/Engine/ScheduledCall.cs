namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// A call some seconds ahead, once or again and again. Every time limit uses one. It ends with the component that owns it, if there is one.
/// </summary>
public sealed class ScheduledCall : IDisposable
{
    private readonly Component? owner;
    private readonly Action action;
    private readonly double? interval;

    internal ScheduledCall(Component? owner, Action action, double after, double? interval)
    {
        (this.owner, this.action, Left, this.interval) = (owner, action, after, interval);
    }

    /// <summary>Seconds until the call.</summary>
    public double Left { get; private set; }

    /// <summary>A paused call keeps the time it still has to wait.</summary>
    public bool Paused { get; set; }

    /// <summary>Whether there will be no further call.</summary>
    public bool Ended { get; private set; }

    public void Dispose() => Ended = true;

    /// <summary>The frame in which the call was scheduled.</summary>
    internal long SinceFrame { get; } = Clock.Frame;

    internal void Advance(double seconds)
    {
        Ended |= owner is { IsAlive: false } or { Object.IsWithinDestroyed: true };
        if (Ended || Paused || (Left -= seconds) >= 0)
            return;
        Ended = interval is null;
        // Calls that were missed during a stall are not made up for.
        Left = Math.Max(0, Left + (interval ?? 0));
        GameLoop.Guard(action);
    }
}
