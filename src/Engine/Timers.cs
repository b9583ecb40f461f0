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

    public void Run(double frameTime)
    {
        // Calls made by these calls have their first turn in the next frame.
        var count = calls.Count;
        for (var i = 0; i < count; i++)
            calls[i].Advance(frameTime);
        calls.RemoveAll(call => call.Ended);
    }
}
