namespace Tavorin.Zorvik.Service.Limits;

/// <summary>How much of each limit is used up. It keeps no more than the moment at which all of it will be free again.</summary>
internal sealed class Usage(TimeProvider time)
{
    /// <summary>They take a megabyte or two.</summary>
    private const int MostKnown = 30_000;

    /// <summary>In milliseconds, by a hash of the limit and of whom it counts for.</summary>
    private readonly Dictionary<int, long> free = [];

    /// <summary>One that goes on when the wall clock is set back.</summary>
    private long Now => (long)time.GetElapsedTime(0).TotalMilliseconds;

    /// <summary>Counts all of it, or nothing if one of the limits doesn't allow it.</summary>
    public bool TryTake(params ReadOnlySpan<Use> uses)
    {
        lock (free)
        {
            foreach (var use in uses)
            {
                if (use.Whom is not null && After(use) > Now + use.Limit.Milliseconds)
                    return false;
            }
            foreach (var use in uses)
            {
                if (use.Whom is not null)
                    free[KeyOf(use)] = After(use);
            }
            if (free.Count > MostKnown)
                ForgetHalf();
            return true;
        }
    }

    /// <summary>It didn't happen after all.</summary>
    public void GiveBack(params ReadOnlySpan<Use> uses)
    {
        lock (free)
        {
            foreach (var use in uses)
            {
                if (free.TryGetValue(KeyOf(use), out var end))
                    free[KeyOf(use)] = end - use.Limit.MillisecondsFor(use.Amount);
            }
        }
    }

    /// <summary>Nothing of this limit is used up any more.</summary>
    public void Forget(Use use)
    {
        lock (free)
            free.Remove(KeyOf(use));
    }

    private static int KeyOf(Use use) => HashCode.Combine(use.Limit, use.Whom);

    private long After(Use use) => Math.Max(free.GetValueOrDefault(KeyOf(use)), Now) + use.Limit.MillisecondsFor(use.Amount);

    /// <summary>Those first who have used up the least, so that nobody is forgotten for a crowd that comes once.</summary>
    private void ForgetHalf()
    {
        foreach (var (key, _) in free.OrderBy(one => one.Value).Take(MostKnown / 2).ToList())
            free.Remove(key);
    }
}
