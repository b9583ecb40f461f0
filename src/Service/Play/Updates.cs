using System.Collections.Concurrent;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The updates of the service that its operator has announced. When one begins, all apps leave their tables.</summary>
/// <param name="uptime">In seconds, on a clock that can't be set.</param>
internal sealed class Updates(Func<long> uptime)
{
    /// <summary>Apps ask every 15 seconds. Until then they go by the last answer, even if the announcement was taken out or moved.</summary>
    private const int SecondsToHear = 30;

    /// <summary>Older apps go by the clock of their device, which may be a little ahead.</summary>
    private const int SecondsAhead = 10;

    /// <summary>From the announcement on, apps remind people again and again. So they hear of an update only two hours ahead.</summary>
    private const int SecondsToAnnounce = 2 * 3600;

    /// <summary>When each update was last announced, by its start.</summary>
    private readonly ConcurrentDictionary<DateTime, long> announced = new();

    /// <summary>The updates that begin soon or have begun. Those that were to begin before the last start of the service are done.</summary>
    public List<PlannedUpdateDTO> Announce(Call call)
    {
        var updates = call.Notices.Get<List<PlannedUpdateDTO>>("plannedUpdates")
            .FindAll(update => update.UpdateStartDateUtc.InUtc() >= Call.Date(call.StartedAt)
                && update.UpdateStartDateUtc.InUtc() <= Call.Date(call.Now + SecondsToAnnounce));
        foreach (var update in updates)
            announced[update.UpdateStartDateUtc.InUtc()] = uptime();
        return updates;
    }

    /// <summary>Whether apps leave their tables at this moment because an update has begun.</summary>
    public bool HasOneBegun(Call call)
    {
        Announce(call);
        return announced.Any(update => update.Key <= Call.Date(call.Now + SecondsAhead) && uptime() - update.Value <= SecondsToHear);
    }
}
