using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Play;

/// <summary>What people can achieve, how far they have come, and what they get for it. Failures are those of the tasks.</summary>
/// <param name="backend">Counts what happens.</param>
/// <param name="users">Who gets the rewards.</param>
/// <param name="defaultAchievementsIcon">The name of the picture that goes with every goal.</param>
public sealed class EventManager(ApiClient backend, UserManager users, string? defaultAchievementsIcon)
{
    /// <summary>Raised once the user has got it.</summary>
    public event Action<EventReward>? OnRewardClaimed;

    public async Task<IEnumerable<EventGoalProgress>> GetAchievements(long userId, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        var goals = await backend.Call(ProgressionApi.GetEventGoalsAndProgress.With(userId));
        return goals.Select(goal => new EventGoalProgress(goal, defaultAchievementsIcon));
    }

    /// <summary>Those of the signed-in user, for whoever can do without: what can't be read is reported, and counts as nothing.</summary>
    public async Task<IReadOnlyList<EventGoalProgress>> TryGetAchievements(CancellationToken ct)
    {
        IReadOnlyList<EventGoalProgress> achievements = [];
        if (users.UserProfile is { } user)
            await AppManager.Try(async () => achievements = [.. await GetAchievements(user.UserId, ct)]);
        ct.ThrowIfCancellationRequested();
        return achievements;
    }

    /// <summary>Collects a reward, if its goal is reached and nobody has collected it yet.</summary>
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
            // The coins may have come although the answer got lost, or nobody waits for it any more.
            if (reward.Diamonds > 0)
                await users.UpdateProfile(CancellationToken.None);
        }
        OnRewardClaimed?.Invoke(reward);
    }
}
