namespace Tavorin.Zorvik.Service.Limits;

/// <summary>How much of each limit is used up. For each, it stores only the time at which all of it will be free again.</summary>
internal sealed class Usage(TimeProvider time)
{
    /// <summary>So many entries take a megabyte or two.</summary>
    private const int MostKnown = 30_000;

    /// <summary>When all of a limit will be free again, in milliseconds, by a hash of the <see cref="Use"/>.</summary>
    private readonly Dictionary<int, long> free = [];

    /// <summary>This clock goes on when the wall clock is set back.</summary>
    private long Now => (long)time.GetElapsedTime(0).TotalMilliseconds;

    /// <summary>Counts all uses, or none of them if one of the limits doesn't allow it.</summary>
    public bool TryTake(params ReadOnlySpan<Use> uses)
    {
        lock (free)
        {
            foreach (var use in uses)
            {
                if (use.Whom is not null && IsUsedUp(use))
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

    /// <summary>Whether a limit doesn't allow a use at the moment.</summary>
    public bool IsUsedUp(Use use)
    {
        lock (free)
            return After(use) > Now + use.Limit.Milliseconds;
    }

    /// <summary>Takes uses back that didn't happen after all.</summary>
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

    /// <summary>Frees all of a limit.</summary>
    public void Forget(Use use)
    {
        lock (free)
            free.Remove(KeyOf(use));
    }

    private static int KeyOf(Use use) => HashCode.Combine(use.Limit, use.Whom);

    private long After(Use use) => Math.Max(free.GetValueOrDefault(KeyOf(use)), Now) + use.Limit.MillisecondsFor(use.Amount);

    /// <summary>Drops the entries with the least use, so that a crowd that comes once doesn't push out the others.</summary>
    private void ForgetHalf()
    {
        foreach (var (key, _) in free.OrderBy(one => one.Value).Take(MostKnown / 2).ToList())
            free.Remove(key);
    }
}
