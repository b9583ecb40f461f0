namespace Tavorin.Nimbrel.Engine;

/// <summary>The calls that components and time limits schedule, looked at once per frame.</summary>
internal sealed class Timers
{
    private readonly List<ScheduledCall> calls = [];

    public ScheduledCall Schedule(Component? owner, Action step, double after, double? interval)
    {
        var call = new ScheduledCall(owner, step, after, interval);
        calls.Add(call);
        return call;
    }

    /// <param name="frameTime">The seconds that this frame adds to frame time.</param>
    /// <param name="passed">The real seconds since the last frame. A call scheduled in this frame counts only frame time.</param>
    public void Run(double frameTime, double passed)
    {
        // Calls that these calls schedule begin with the next frame.
        var count = calls.Count;
        for (var i = 0; i < count; i++)
            calls[i].Advance(calls[i].SinceFrame == Clock.Frame ? frameTime : passed);
        calls.RemoveAll(call => call.Ended);
    }
}
