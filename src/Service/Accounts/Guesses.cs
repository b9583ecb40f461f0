using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// Keeps people from trying one password after the other. Whoever has had a few wrong ones has to wait before the next, twice as long
/// each time.
/// </summary>
internal sealed class Guesses(Func<long> now)
{
    private const int LongestPause = 60;
    private const int SecondsToForget = 3600;
    private const int MostKnown = 10_000;

    private readonly ConcurrentDictionary<string, Count> counts = new();

    /// <summary>Refuses a try that comes too soon. One that may be made counts as wrong until <see cref="Forgive"/>.</summary>
    /// <param name="key">Who tries, or whose password is tried.</param>
    /// <param name="free">How many may be wrong before there is a pause.</param>
    public void Begin(string key, int free)
    {
        if (counts.Count > MostKnown)
            ForgetOld();
        counts.AddOrUpdate(key, _ => new Count(1, now(), 0), (_, count) =>
        {
            var pause = count.Wrong < free ? 0 : Math.Min(LongestPause, 1L << Math.Min(count.Wrong - free, 10));
            return now() - count.Last >= SecondsToForget ? new Count(1, now(), 0)
                : now() - count.Last >= pause ? new Count(count.Wrong + 1, now(), count.Last)
                : throw new Refusal("TOO_MANY_TRIES", "Too many passwords were wrong. Try again in a minute.");
        });
    }

    /// <summary>The password was right.</summary>
    /// <param name="key">As before.</param>
    /// <param name="all">Whether the tries before it are forgotten, too.</param>
    public void Forgive(string key, bool all)
    {
        if (all)
            counts.TryRemove(key, out _);
        else if (counts.TryGetValue(key, out var count))
            counts.TryUpdate(key, new Count(count.Wrong - 1, count.Before, count.Before), count);
    }

    private void ForgetOld()
    {
        foreach (var (key, count) in counts)
        {
            if (now() - count.Last >= SecondsToForget)
                counts.TryRemove(key, out _);
        }
    }

    /// <param name="Wrong">How many there were.</param>
    /// <param name="Last">When the last one was.</param>
    /// <param name="Before">When the one before it was.</param>
    private sealed record Count(int Wrong, long Last, long Before);
}
