namespace Tavorin.Zorvik.Service;

/// <summary>What all calls share beside the database. Nobody misses it after a restart.</summary>
internal sealed class ServiceState
{
    public ServiceState(ServiceSettings settings)
    {
        Settings = settings;
        Notices = new Notices(settings.Folder);
        Stock = HostItems.AddTo(Stock.Packaged, settings.HostItems);
        Presence = new Presence(() => Now);
        Usage = new Usage(settings.Time);
        Passwords = new Passwords(settings.PasswordRounds);
    }

    public ServiceSettings Settings { get; }

    public Notices Notices { get; }

    public Stock Stock { get; }

    /// <summary>The day up to which everybody has been paid for goals.</summary>
    public long PaidUntil { get; set; }

    public Presence Presence { get; }

    public Passwords Passwords { get; }

    public Usage Usage { get; }

    public Turns Turns { get; } = new(Math.Max(1, Environment.ProcessorCount / 4));

    public EventHub Events { get; } = new();

    /// <summary>
    /// Held by whoever changes the database. That has a lock of its own, but those who wait there try again and again, some for long.
    /// </summary>
    public Lock Writing { get; } = new();

    /// <summary>Seconds since 1970.</summary>
    public long Now => Settings.Time.GetUtcNow().ToUnixTimeSeconds();
}
