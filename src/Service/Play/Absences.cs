using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// The users who left their public game just before it began, or didn't come to it, although the others waited. Each has to wait before
/// joining the next one: a minute the first time, and twice as long each further time that the others waited in vain.
/// </summary>
/// <param name="uptime">In seconds, on a clock that can't be set.</param>
internal sealed class Absences(Func<long> uptime)
{
    private const int FirstPause = 60, LongestPause = 3600;

    /// <summary>After a day without another absence, a user's count begins anew.</summary>
    private const int SecondsToForget = 24 * 3600;
    private const int MostKnown = 10_000;

    private readonly ConcurrentDictionary<long, Absence> known = new();

    /// <summary>Notes that a user was missing. While the user still has to wait for the last time, it doesn't count again.</summary>
    /// <param name="userId">The user.</param>
    /// <param name="hasLeft">Whether the user left before all were ready. Then the next wait is no longer than the last.</param>
    public void Add(long userId, bool hasLeft)
    {
        if (known.Count > MostKnown)
            ForgetOld();
        known.AddOrUpdate(userId, _ => new Absence(1, uptime()), (_, last) =>
            Age(last) >= SecondsToForget ? new Absence(1, uptime())
            : Age(last) >= last.Pause ? new Absence(last.Times + (hasLeft ? 0 : 1), uptime())
            : last);
    }

    public bool MustWait(long userId) => known.TryGetValue(userId, out var last) && Age(last) < last.Pause;

    private long Age(Absence absence) => uptime() - absence.At;

    private void ForgetOld()
    {
        foreach (var (userId, last) in known)
        {
            if (Age(last) >= SecondsToForget)
                known.TryRemove(userId, out _);
        }
    }

    private sealed record Absence(int Times, long At)
    {
        public int Pause => Math.Min(LongestPause, FirstPause << Math.Min(Times - 1, 10));
    }
}
