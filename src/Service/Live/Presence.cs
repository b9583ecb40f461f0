using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>Who has the app open, as far as that can be told from its calls.</summary>
internal sealed class Presence(Func<long> now)
{
    /// <summary>An app that runs sends something every 15 seconds.</summary>
    private const int SecondsToOffline = 30;

    private readonly long since = now();
    private readonly ConcurrentDictionary<long, App> apps = new();

    public void Saw(long userId) => apps.AddOrUpdate(userId, _ => new App(now(), false), (_, app) => app with { LastCall = now() });

    /// <summary>The app goes on, but nobody looks at it.</summary>
    public void SetAway(long userId, bool away) => apps[userId] = new App(now(), away);

    public void Left(long userId) => apps[userId] = new App(long.MinValue / 2, false);

    public bool IsAway(long userId) => apps.TryGetValue(userId, out var app) && app.Away;

    public bool IsOnline(long userId) => apps.TryGetValue(userId, out var app) && now() - app.LastCall <= SecondsToOffline;

    /// <summary>After a restart of the service, everybody first gets the time to be heard of again.</summary>
    public bool IsGone(long userId) => !IsOnline(userId) && (apps.ContainsKey(userId) || now() - since > SecondsToOffline);

    private sealed record App(long LastCall, bool Away);
}
