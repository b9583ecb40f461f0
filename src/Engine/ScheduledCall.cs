namespace Tavorin.Nimbrel.Engine;

/// <summary>A call some seconds ahead, once or again and again. It ends with the component that owns it.</summary>
public sealed class ScheduledCall : IDisposable
{
    private readonly Component owner;
    private readonly Action action;
    private readonly double interval;
    private double left;

    internal ScheduledCall(Component owner, Action action, double after, double interval)
    {
        (this.owner, this.action, left, this.interval) = (owner, action, after, interval);
    }

    /// <summary>A paused call keeps the time it still has to wait.</summary>
    public bool Paused { get; set; }

    internal bool Ended { get; private set; }

    public void Dispose() => Ended = true;

    internal void Advance(double seconds)
    {
        Ended |= !owner.IsAlive;
        if (Ended || Paused || (left -= seconds) > 0)
            return;
        Ended = interval <= 0;
        left += interval;
        GameLoop.Guard(action);
    }
}
