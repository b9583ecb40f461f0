using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>Who has the app open, as far as that can be told from its calls.</summary>
/// <param name="uptime">In seconds, on a clock that nobody can set.</param>
/// <param name="now">The time of day, in seconds.</param>
internal sealed class Presence(Func<long> uptime, Func<long> now)
{
    /// <summary>An app that runs sends something every 15 seconds.</summary>
    public const int SecondsToOffline = 30;

    /// <summary>Game servers call every few seconds, and apps in a waiting room, too. After such a silence the service may have stood still.</summary>
    private const int LongestLull = SecondsToOffline / 2;

    /// <summary>What rounding can make of two clocks that agree.</summary>
    private const int LargestDifference = 2;

    private readonly ConcurrentDictionary<long, App> apps = new();
    private (long Uptime, long Now) checkedAt = (uptime(), now());
    private long since = uptime();

    /// <summary>For how long the service has been listening. Nobody can have been silent for longer.</summary>
    public long SecondsListening => uptime() - since;

    /// <summary>
    /// To be called every few seconds. When the service has stood still, or the time of day was changed, it begins to listen anew, as after a
    /// restart: everybody first gets the time to be heard of again.
    /// </summary>
    public void CheckClock()
    {
        var (before, current) = (checkedAt, (Uptime: uptime(), Now: now()));
        checkedAt = current;
        var passed = current.Uptime - before.Uptime;
        if (passed > LongestLull || Math.Abs(current.Now - before.Now - passed) > LargestDifference)
            since = current.Uptime;
    }

    public void Saw(long userId) => apps.AddOrUpdate(userId, _ => new App(uptime(), false), (_, app) => app with { LastCall = uptime() });

    /// <summary>The app goes on, but nobody looks at it.</summary>
    public void SetAway(long userId, bool away) => apps[userId] = new App(uptime(), away);

    public void Left(long userId) => apps.TryRemove(userId, out _);

    public bool IsAway(long userId) => apps.TryGetValue(userId, out var app) && app.Away;

    public bool IsOnline(long userId) => SecondsSilent(userId) <= SecondsToOffline;

    /// <summary>Since the last call. Somebody who has never called has been silent for ever.</summary>
    public long SecondsSilent(long userId) => apps.TryGetValue(userId, out var app) ? uptime() - app.LastCall : long.MaxValue;

    private sealed record App(long LastCall, bool Away);
}
