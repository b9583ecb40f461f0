using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service;

/// <summary>What all requests share besides the database. It may be lost at a restart.</summary>
internal sealed class ServiceState
{
    private readonly long startedAt;

    public ServiceState(ServiceSettings settings)
    {
        Settings = settings;
        startedAt = Uptime;
        Notices = new Notices(settings.Folder);
        Stock = HostItems.AddTo(Stock.Packaged, settings.Content);
        Presence = new Presence(() => Uptime, () => Now);
        Absences = new Absences(() => Uptime);
        Updates = new Updates(() => Uptime);
        Usage = new Usage(settings.Time);
        Passwords = new Passwords(settings.PasswordRounds);
        SlowTurns = new Turns(Math.Max(1, settings.Processors / 4));
        ReadingTurns = new Turns(Math.Max(2, settings.Processors / 2));
    }

    public ServiceSettings Settings { get; }

    /// <summary>
    /// In seconds since 1970, by the clock as it is now. It may have been set since the start: many machines learn the time only from the network.
    /// </summary>
    public long StartedAt => Now - (Uptime - startedAt);

    public Notices Notices { get; }

    public Stock Stock { get; }

    public Condition Condition { get; } = new();

    /// <summary>The day up to which all rewards for goals have been paid.</summary>
    public long PaidUntil { get; set; }

    /// <summary>
    /// Whether the log of the last changes is still to be emptied, because it may contain what was erased. It may when the service starts: the last
    /// one can have ended before it did that.
    /// </summary>
    public bool MustEmptyLog { get; set; } = true;

    public Presence Presence { get; }

    public Absences Absences { get; }

    public Updates Updates { get; }

    public Passwords Passwords { get; }

    public Usage Usage { get; }

    /// <summary>For requests that keep a processor busy for long. Most processors stay free for all others.</summary>
    public Turns SlowTurns { get; }

    /// <summary>For requests that only read. However many come, some processors stay free for changes and for games.</summary>
    public Turns ReadingTurns { get; }

    /// <summary>For all other requests that may write. While one of them writes, the next can prepare.</summary>
    public Turns WritingTurns { get; } = new(places: 2);

    /// <summary>
    /// For all that only game servers may send. On a slow disk, the changes of a crowd of apps take so long that a game server behind them would
    /// seem to be gone.
    /// </summary>
    public Turns GameServerTurns { get; } = new(places: 2);

    public EventHub Events { get; } = new();

    /// <summary>
    /// Held while a request changes the database. SQLite has a lock of its own, but there, waiting requests try again and again, some for long.
    /// </summary>
    public Lock Writing { get; } = new();

    /// <summary>Seconds since 1970.</summary>
    public long Now => Settings.Time.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>Seconds on a clock that can't be set.</summary>
    public long Uptime => (long)Settings.Time.GetElapsedTime(0).TotalSeconds;
}
