using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>Who has the app open, as far as that can be told from its calls.</summary>
internal sealed class Presence(Func<long> now)
{
    /// <summary>An app that runs sends something every 15 seconds.</summary>
    public const int SecondsToOffline = 30;

    private readonly ConcurrentDictionary<long, App> apps = new();

    /// <summary>When the service began to listen. Nobody can have called it before.</summary>
    public long Since { get; } = now();

    public void Saw(long userId) => apps.AddOrUpdate(userId, _ => new App(now(), false), (_, app) => app with { LastCall = now() });

    /// <summary>The app goes on, but nobody looks at it.</summary>
    public void SetAway(long userId, bool away) => apps[userId] = new App(now(), away);

    public void Left(long userId) => apps.TryRemove(userId, out _);

    public bool IsAway(long userId) => apps.TryGetValue(userId, out var app) && app.Away;

    public bool IsOnline(long userId) => now() - LastCall(userId) <= SecondsToOffline;

    /// <summary>0 for somebody who has never called.</summary>
    public long LastCall(long userId) => apps.TryGetValue(userId, out var app) ? app.LastCall : 0;

    private sealed record App(long LastCall, bool Away);
}
