using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Table.Boards;
using static Tavorin.Zorvik.App.Play.AchievementsNotifications;

namespace Tavorin.Zorvik.App.Play;

/// <summary>Tells the user of new achievements, on any screen, and collects the rewards.</summary>
public static class AchievementsFlow
{
    /// <summary>The pause from the end of one look at the achievements to the next, in milliseconds.</summary>
    private const int RefreshTime = 10_000;

    // All these times are in seconds.
    private const float DisplayTime = 5;
    private const double WaitAfterDisplay = 5;
    private const double WaitAfterSkippedDisplay = 1;

    /// <summary>Looks for new achievements until the result is disposed. After another user has signed in, it looks for that user's.</summary>
    public static IDisposable StartPolling(AppPass app)
    {
        var day = Today();
        var polling = new Poller(RefreshTime, AnnounceNew);
        app.Users.OnUserChanged += polling.Start;
        polling.Start();
        return new Subscription(() =>
        {
            app.Users.OnUserChanged -= polling.Start;
            polling.Stop();
        });

        async Task AnnounceNew(CancellationToken ct)
        {
            if (app.Users.UserProfile is not { } user)
                return;
            // At midnight, the backend pays the rewards that weren't collected. The profile has the new balance.
            if (day != Today() && await app.Users.UpdateProfile(ct) is null)
                day = Today();
            var achievements = await app.Events.GetAchievements(user.UserId, ct);
            foreach (var achievement in achievements.Where(one => one is { IsAchieved: true, Reward.RewardState: RewardState.Unclaimed }))
            {
                if (achievement.Reward.IsNew)
                    await Announce(achievement, ct);
                await app.Events.ClaimReward(achievement.Reward, ct);
                await Clock.FrameDelay(achievement.Reward.IsNew ? WaitAfterDisplay : WaitAfterSkippedDisplay, ct);
            }
        }
    }

    /// <summary>The date in UTC. The backend's clock may be a little behind, so each day begins a minute late.</summary>
    private static DateTime Today() => Clock.UtcNow.UtcDateTime.AddMinutes(-1).Date;

    /// <summary>
    /// Shows an achievement and what it is worth, and ends when it is gone. It waits for other notices, and for the result of a game, which it
    /// would give away.
    /// </summary>
    private static async Task Announce(EventGoalProgress achievement, CancellationToken ct)
    {
        var goal = achievement.Goal;
        while (!HasPriorityOverCurrent(Priority.Achievement) || GameLoop.Current.Scene.Root.Find<CoreScoreboard>() is { IsResultDue: true })
            await Clock.FrameDelay(WaitAfterDisplay, ct);
        var title = string.IsNullOrEmpty(goal.Name) ? "Unknown achievement unlocked" : goal.Name.Localise();
        var body = string.IsNullOrEmpty(goal.Description)
            ? @"Who knows what it is, but you got it ¯\_(ツ)_/¯"
            : goal.Description.LocaliseAndFormat(achievement.Reward.Diamonds);
        var sign = Icons.All.FirstOrDefault(icon => icon.Name == goal.Icon);
        var picture = sign is null ? null : NoticeIcon.Of(sign, Theme.Agree);
        await ShowNotification(title, body, DisplayTime, hideOnPress: true, picture, ct);
        ct.ThrowIfCancellationRequested();
    }
}
