namespace Tavorin.Nimbrel.Engine;

/// <summary>A clock moved by hand: in tests and trials an hour passes in no time.</summary>
public sealed class ManualTime(DateTimeOffset start) : TimeProvider
{
    // In seconds, since sixty frames of a sixtieth must come to a whole one.
    private double passed;

    public ManualTime()
        : this(new DateTimeOffset(2026, 1, 1, 0, 0, 0, TimeSpan.Zero))
    {
    }

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override DateTimeOffset GetUtcNow() => start + TimeSpan.FromTicks(GetTimestamp());

    public override long GetTimestamp() => (long)Math.Round(passed * TimeSpan.TicksPerSecond);

    public void Advance(double seconds) => passed += seconds;

    /// <summary>Moves the date ahead or back, as a user can in the system's settings. Timers aren't affected.</summary>
    public void SetClock(double seconds) => start += TimeSpan.FromSeconds(seconds);
}
