using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>Which users have the app open, judged by its requests.</summary>
/// <param name="uptime">In seconds, on a clock that can't be set.</param>
/// <param name="now">The time of day, in seconds.</param>
internal sealed class Presence(Func<long> uptime, Func<long> now)
{
    /// <summary>An app that runs sends a request every 15 seconds.</summary>
    public const int SecondsToOffline = 30;

    /// <summary>Game servers and waiting apps send requests every few seconds. After so long without any, the service may have stood still.</summary>
    private const int LongestLull = SecondsToOffline / 2;

    /// <summary>An app sends its last requests together with its goodbye. After so long, a request shows that it has come back.</summary>
    private const int SecondsToLeave = 5;

    /// <summary>Because of rounding, two clocks that agree may differ by so much.</summary>
    private const int LargestDifference = 2;

    private readonly ConcurrentDictionary<long, App> apps = new();

    /// <summary>When apps have said goodbye, by their access tokens.</summary>
    private readonly ConcurrentDictionary<string, long> goodbyes = new();
    private (long Uptime, long Now) checkedAt = (uptime(), now());
    private long since = uptime();

    /// <summary>How long the service has been listening. No user can have been silent for longer.</summary>
    public long SecondsListening => uptime() - since;

    /// <summary>
    /// Called every few seconds. After the service has stood still, or the time of day was changed, it begins to listen anew, as after a
    /// restart: first all apps get the time to send a request.
    /// </summary>
    public void CheckClock()
    {
        var (before, current) = (checkedAt, (Uptime: uptime(), Now: now()));
        checkedAt = current;
        var passed = current.Uptime - before.Uptime;
        if (passed > LongestLull || Math.Abs(current.Now - before.Now - passed) > LargestDifference)
            since = current.Uptime;
        foreach (var (token, leftAt) in goodbyes)
        {
            if (current.Uptime - leftAt > SecondsToLeave)
                goodbyes.TryRemove(token, out _);
        }
    }

    /// <summary>Called when a change can't be saved. Meanwhile, game servers report in vain.</summary>
    public void ListenAnew() => since = uptime();

    /// <summary>Notes a request. The last ones of an app that has left may arrive after its goodbye, and don't count.</summary>
    public void Saw(long userId, string? token)
    {
        if (token is null || !goodbyes.ContainsKey(token))
            apps.AddOrUpdate(userId, _ => new App(uptime(), false), (_, app) => app with { LastCall = uptime() });
    }

    /// <summary>Notes whether the app is minimised. One that isn't may have been started again just after its goodbye.</summary>
    public void SetAway(long userId, bool away)
    {
        if (!away || apps.ContainsKey(userId))
            apps[userId] = new App(uptime(), away);
    }

    /// <summary>Notes that an app ends, that its user signs out there, or that the account is erased.</summary>
    public void Left(long userId, string? token)
    {
        if (token is not null)
            goodbyes[token] = uptime();
        apps.TryRemove(userId, out _);
    }

    public bool IsAway(long userId) => apps.TryGetValue(userId, out var app) && app.Away;

    public bool IsOnline(long userId) => SecondsSilent(userId) <= SecondsToOffline;

    /// <summary>Seconds since the last request of the user; endless if there was none.</summary>
    public long SecondsSilent(long userId) => apps.TryGetValue(userId, out var app) ? uptime() - app.LastCall : long.MaxValue;

    private sealed record App(long LastCall, bool Away);
}
