using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Play;

/// <summary>The goals that users can reach, their progress and their rewards. Failures are thrown.</summary>
/// <param name="backend">Counts the progress.</param>
/// <param name="users">Knows the user who gets the rewards.</param>
/// <param name="defaultAchievementsIcon">The name of the icon that is shown with every goal.</param>
public sealed class EventManager(ApiClient backend, UserManager users, string? defaultAchievementsIcon)
{
    /// <summary>Raised after the user has got a reward.</summary>
    public event Action<EventReward>? OnRewardClaimed;

    public async Task<IEnumerable<EventGoalProgress>> GetAchievements(long userId, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        var goals = await backend.Call(ProgressionApi.GetEventGoalsAndProgress.With(userId));
        return goals.Select(goal => new EventGoalProgress(goal, defaultAchievementsIcon));
    }

    /// <summary>The signed-in user's achievements. A failure is reported, and gives an empty list.</summary>
    public async Task<IReadOnlyList<EventGoalProgress>> TryGetAchievements(CancellationToken ct)
    {
        IReadOnlyList<EventGoalProgress> achievements = [];
        if (users.UserProfile is { } user)
            await AppManager.Try(async () => achievements = [.. await GetAchievements(user.UserId, ct)]);
        ct.ThrowIfCancellationRequested();
        return achievements;
    }

    /// <summary>Collects a reward, if its goal is reached and the reward wasn't collected before.</summary>
    public async Task ClaimReward(EventReward reward, CancellationToken ct)
    {
        var user = users.UserProfile?.UserId ?? throw new InvalidOperationException("Only signed-in users get rewards");
        var achievements = await GetAchievements(user, ct);
        if (!achievements.Any(one => one.Goal.Id == reward.EventGoalId && one.Reward.RewardState == RewardState.Unclaimed && one.IsAchieved))
            return;
        try
        {
            await backend.Call(ProgressionApi.ClaimUserEventReward.With(reward.EventGoalId, user, new() { FlagAsSeen = true }));
        }
        finally
        {
            // The backend may have paid the coins although its answer got lost or the call was cancelled.
            if (reward.Diamonds > 0)
                await users.UpdateProfile(CancellationToken.None);
        }
        OnRewardClaimed?.Invoke(reward);
    }
}
