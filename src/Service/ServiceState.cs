using System.Collections.Concurrent;

namespace Tavorin.Zorvik.Service;

/// <summary>What all calls share beside the database. Nobody misses it after a restart.</summary>
internal sealed class ServiceState(ServiceSettings settings)
{
    /// <summary>An app that runs sends something every 15 seconds.</summary>
    private const int SecondsToOffline = 30;

    private readonly ConcurrentDictionary<long, long> lastCalls = new();

    public ServiceSettings Settings => settings;

    public Notices Notices { get; } = new(settings.Folder);

    /// <summary>
    /// Held by whoever changes the database. That has a lock of its own, but those who wait there try again and again, some for long.
    /// </summary>
    public Lock Writing { get; } = new();

    /// <summary>Seconds since 1970.</summary>
    public long Now => settings.Time.GetUtcNow().ToUnixTimeSeconds();

    public void Saw(long userId) => lastCalls[userId] = Now;

    public bool IsOnline(long userId) => lastCalls.TryGetValue(userId, out var last) && Now - last <= SecondsToOffline;
}
