using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>A goal, the user's progress, and the reward.</summary>
public sealed class EventGoalProgressDTO : TransferRecord
{
    public EventGoalDTO? EventGoal { get; set; }

    /// <summary>Null as long as the event has never happened.</summary>
    public EventProgressDTO? EventProgress { get; set; }
    public EventGoalRewardDTO? Reward { get; set; }
}

public sealed class EventGoalDTO : TransferRecord
{
    public long Id { get; init; }

    /// <summary>The event that the goal counts.</summary>
    public int EventType { get; set; }
    public string? Name { get; set; }
    public string? Description { get; set; }
    public bool Consecutive { get; set; }

    /// <summary>How often the event has to happen.</summary>
    public int Limit { get; set; }

    /// <summary>The time within which the goal has to be reached. After that, counting begins anew.</summary>
    public PeriodLimitEnumDTO PeriodLimit { get; set; }
    public int ResetEventType { get; set; }
    public int ResetValue { get; set; }
    public RoomTypeEnumDTO RoomType { get; set; }
    [JsonPropertyName("unique_field")] public string? UniqueField { get; set; }
    public int Value { get; set; }

    /// <summary>The only game that counts for the goal; null if all games do.</summary>
    public string? GameCode { get; set; }
}

public sealed class EventProgressDTO : TransferRecord
{
    public long Id { get; init; }
    public long UserId { get; set; }
    public long EventGoalId { get; init; }
    public EventGoalProgressionStateDTO State { get; set; }
    public DateTime StartDate { get; set; }
    public DateTime EndDate { get; set; }

    /// <summary>How often the event has happened.</summary>
    public int Value { get; set; }
}

public sealed class EventGoalRewardDTO : TransferRecord
{
    public long Id { get; init; }
    public long EventGoalId { get; init; }
    public int XpReward { get; set; }

    /// <summary>The reward in hard coins.</summary>
    public int DiamondReward { get; set; }

    /// <summary>Whether the app has yet to show the reward to the user.</summary>
    public bool IsNew { get; set; }
    public RewardStateEnumDTO RewardState { get; set; }
}

public sealed class ClaimUserEventRewardParamsDTO : TransferRecord
{
    public bool FlagAsSeen { get; set; }
}

public sealed class ProgressionEventDTO : TransferRecord
{
    public int EventType { get; set; }
    public long User1Id { get; set; }
    public long User2Id { get; set; }
    public long RoomId { get; set; }
    public long GameId { get; set; }
    public long StoreItemId { get; set; }
    public long InventoryItemId { get; set; }
    public int Value { get; set; }
}
