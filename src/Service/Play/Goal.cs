using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The events that count towards goals.</summary>
internal enum GoalEvent
{
    AccountCreated = EventTypes.CreateAccount,
    ReferredByFriend = EventTypes.ReferredByFriend,
    ReferredFriend = EventTypes.ReferredAFriend,
    GameFinished = 301,
    GameWon = 302,
}

/// <summary>A line of goals.json.</summary>
/// <param name="Id">Stored in the database, so it must never change.</param>
/// <param name="EventType">The event that counts.</param>
/// <param name="Name">Its texts have the keys "achievement.", this name, and ".name" or ".description".</param>
/// <param name="Limit">How often the event has to happen.</param>
/// <param name="Coins">The reward.</param>
/// <param name="Period">"day" or "week" if the goal begins anew with each.</param>
/// <param name="GameCode">The one game that counts, if not all do.</param>
internal sealed record Goal(long Id, GoalEvent EventType, string Name, int Limit, int Coins, string? Period = null, string? GameCode = null)
{
    private const long Day = 24 * 3600;

    public static readonly IReadOnlyList<Goal> All = DataFile.Read<Goal>("goals.json");

    /// <summary>The beginning of the day that a time belongs to.</summary>
    public static long DayOf(long now) => now - (now % Day);

    /// <summary>The beginning and end of the day or week that a time belongs to; both 0 for a goal without a period.</summary>
    public (long Start, long End) PeriodAt(long now)
    {
        // 1970 began on a Thursday, and weeks begin on Mondays.
        var (length, start) = Period switch { "day" => (Day, 0), "week" => (7 * Day, 4 * Day), _ => (0, 0) };
        if (length == 0)
            return (0, 0);
        var began = now - ((now - start) % length);
        return (began, began + length);
    }

    public EventGoalDTO Record => new()
    {
        Id = Id,
        EventType = (int)EventType,
        Name = $"achievement.{Name}.name",
        Description = $"achievement.{Name}.description",
        Limit = Limit,
        PeriodLimit = Period switch { "day" => PeriodLimitEnumDTO.Day, "week" => PeriodLimitEnumDTO.Week, _ => PeriodLimitEnumDTO.None },
        RoomType = RoomTypeEnumDTO.None,
        GameCode = GameCode,
    };
}
