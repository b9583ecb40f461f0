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

    /// <param name="frameTime">What this frame counts.</param>
    /// <param name="passed">What has really passed since the last one. Whatever was scheduled in this frame has not waited through that.</param>
    public void Run(double frameTime, double passed)
    {
        // Calls made by these calls have their first turn in the next frame.
        var count = calls.Count;
        for (var i = 0; i < count; i++)
            calls[i].Advance(calls[i].SinceFrame == Clock.Frame ? frameTime : passed);
        calls.RemoveAll(call => call.Ended);
    }
}
