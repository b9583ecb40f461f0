using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service;

/// <summary>What all calls share beside the database. Nobody misses it after a restart.</summary>
internal sealed class ServiceState
{
    public ServiceState(ServiceSettings settings)
    {
        Settings = settings;
        Notices = new Notices(settings.Folder);
        Stock = HostItems.AddTo(Stock.Packaged, settings.HostItems);
        Presence = new Presence(() => Uptime, () => Now);
        Absences = new Absences(() => Uptime);
        Usage = new Usage(settings.Time);
        Passwords = new Passwords(settings.PasswordRounds);
    }

    public ServiceSettings Settings { get; }

    public Notices Notices { get; }

    public Stock Stock { get; }

    /// <summary>The day up to which everybody has been paid for goals.</summary>
    public long PaidUntil { get; set; }

    public Presence Presence { get; }

    public Absences Absences { get; }

    public Passwords Passwords { get; }

    public Usage Usage { get; }

    /// <summary>For requests that keep a processor busy for long: the other processors stay free for everybody else.</summary>
    public Turns SlowTurns { get; } = new(Math.Max(1, Environment.ProcessorCount / 4), mostWaiting: 100);

    /// <summary>For all others that may write. While one does, the next can prepare.</summary>
    public Turns WritingTurns { get; } = new(places: 2, mostWaiting: 1000);

    public EventHub Events { get; } = new();

    /// <summary>
    /// Held by whoever changes the database. That has a lock of its own, but those who wait there try again and again, some for long.
    /// </summary>
    public Lock Writing { get; } = new();

    /// <summary>Seconds since 1970.</summary>
    public long Now => Settings.Time.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>Seconds since some moment in the past. Nobody can set this clock.</summary>
    public long Uptime => (long)Settings.Time.GetElapsedTime(0).TotalSeconds;
}
