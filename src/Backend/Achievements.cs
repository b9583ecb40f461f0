using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

/// <summary>A goal, how far the user has come, and what it is worth.</summary>
/// <param name="goal">The goal as the backend sends it.</param>
/// <param name="icon">The name of the picture to show with it.</param>
public sealed class EventGoalProgress(EventGoalProgressDTO goal, string? icon)
{
    public EventGoal Goal { get; } = new(goal.EventGoal!, icon);

    public EventProgress Progress { get; } = new(goal.EventProgress);

    public EventReward Reward { get; } = new(goal.Reward!);

    public bool IsAchieved => Progress.Count >= Goal.Limit;

    public int RemainingTillAchieved => Math.Max(0, Goal.Limit - Progress.Count);
}

/// <summary>The events that goals count, as far as screens need them.</summary>
public static class EventTypes
{
    public const int CreateAccount = 104;
    public const int ReferredByFriend = 206;
    public const int ReferredAFriend = 207;
}

public sealed class EventGoal(EventGoalDTO goal, string? icon)
{
    public long Id => goal.Id;

    public int EventType => goal.EventType;

    /// <summary>The key of a text. So is the description.</summary>
    public string? Name => goal.Name;

    public string? Description => goal.Description;

    public bool IsConsecutive => goal.Consecutive;

    /// <summary>How often the event has to happen.</summary>
    public int Limit => goal.Limit;

    public PeriodLimit PeriodLimit { get; } = goal.PeriodLimit.Convert();

    public int ResetEventType => goal.ResetEventType;

    public int ResetValue => goal.ResetValue;

    public RoomType RoomType { get; } = goal.RoomType.Convert();

    public string? UniqueField => goal.UniqueField;

    public int Value => goal.Value;

    public string? GameCode => goal.GameCode;

    public string? Icon => icon;
}

/// <param name="progress">Null as long as the event has never happened.</param>
public sealed class EventProgress(EventProgressDTO? progress)
{
    public long UserId => progress?.UserId ?? long.MinValue;

    public long EventGoalId => progress?.EventGoalId ?? long.MinValue;

    public ProgressionState State { get; } = progress?.State.Convert() ?? ProgressionState.None;

    public DateTime StartDate => progress?.StartDate ?? default;

    public DateTime EndDate => progress?.EndDate ?? default;

    public int Count => progress?.Value ?? 0;
}

public sealed class EventReward(EventGoalRewardDTO reward)
{
    public long EventGoalId => reward.EventGoalId;

    public int Xp => reward.XpReward;

    /// <summary>The reward in coins.</summary>
    public int Diamonds => reward.DiamondReward;

    public RewardState RewardState { get; } = reward.RewardState.Convert();

    public bool IsNew => reward.IsNew;
}
