/*
 * Loads the user's goals from the backend and draws a line for each, with its progress, its reward
 * and, where one is due, a button to collect it. Work fills the list through ShowGoals before the
 * base class goes on with its own work. A press on a button claims the reward and then calls
 * ShowGoals again, so the lines are made anew from the backend's answer and not changed in place.
 */
using System.Globalization;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>
/// Lists the signed-in user's goals, with a button to collect each
/// reward. In the players' app, rewards are collected without a button.
/// </summary>
internal sealed class GoalsPage(AppPass app) : DevelopmentPage("Goals", "Each is worth some coins, waiting here until you collect them.")
{
    private const float Width = 760;

    /// <summary>The list of goals, with room for the scroll bar on its right.</summary>
    private readonly SceneObject goals = Column(spacing: 0, new Insets(0, 0, 14, 0)).GrowWidth();

    protected override SceneObject BuildContent()
    {
        var coins = WalletComponent.Make();
        coins.Bind(app.Coins);
        return Column(spacing: 16).Width(Width).GrowHeight().With(
            coins, Panel().GrowWidth().GrowHeight().With(Scroll(goals).GrowWidth().GrowHeight()));
    }

    protected override async Task Work(CancellationToken ct)
    {
        await ShowGoals();
        await base.Work(ct);
    }

    /// <summary>Shows the goals: first those whose reward can be collected, last those whose reward was collected.</summary>
    private async Task ShowGoals()
    {
        // Waits for the answer before the old lines are removed, so they stay in view meanwhile,
        // and also if the call fails.
        var all = await app.Events.GetAchievements(app.Users.UserProfile!.UserId, Lifetime);
        goals.DestroyChildren();
        // Claimed is tested first, because a claimed goal can be achieved as well. The sort is
        // stable: a claimed, an open and an achieved goal come out as achieved, open, claimed, and
        // goals of the same group keep the backend's order.
        goals.With(all.OrderBy(goal => goal.Reward.RewardState == RewardState.Claimed ? 2 : goal.IsAchieved ? 0 : 1).SelectMany(goal => new[]
        {
            Line(goal), Divider(),
        }));
    }

    private SceneObject Line(EventGoalProgress goal)
    {
        var isClaimed = goal.Reward.RewardState == RewardState.Claimed;
        // Progress can go beyond the limit. With 7 of 5, the line shows 5 / 5 and the bar is just
        // full.
        var count = Math.Min(goal.Progress.Count, goal.Goal.Limit);
        var canBeCollected = goal.IsAchieved && !isClaimed;
        var style = TextStyle.Strong with { Color = canBeCollected ? Theme.Ink : Theme.Text };
        var coins = Coins.Amount(Plain(style, goal.Reward.Diamonds.ToString("N0", CultureInfo.CurrentCulture)));
        return Row(spacing: 16, padding: new Insets(0, 12)).GrowWidth().With(
            Icon(isClaimed ? Icons.Check : Icons.Trophy, isClaimed ? Theme.Agree : goal.IsAchieved ? Theme.Accent : Theme.TextQuiet, size: 26),
            Column(spacing: 4).GrowWidth().With(
                Label(TextStyle.Strong, goal.Goal.Name ?? "").GrowWidth(),
                Label(TextStyle.Note, goal.Goal.Description?.LocaliseAndFormat(goal.Reward.Diamonds) ?? "").GrowWidth(),
                Row(spacing: 10).GrowWidth().With(
                    Bar((float)count / goal.Goal.Limit), Plain(TextStyle.Note, $"{count} / {goal.Goal.Limit}")).ShownIf(!isClaimed)),
            canBeCollected ? Collect(goal.Reward, coins) : coins);
    }

    /// <summary>
    /// Draws the done part by its anchors, from the left edge to the given share of the width, so
    /// it fits at whatever width the bar gets. With 3 of 12, share is 0.25 and the left quarter is
    /// filled; at 1 the colour changes.
    /// </summary>
    private static SceneObject Bar(float share)
    {
        var bar = new SceneObject("progress") { Size = new(1, 6) };
        bar.Add(new Box { Fill = Color.White.Fade(0.1f), Radius = 3 });
        var done = new SceneObject("done", bar) { AnchorMin = Align.LowerLeft, AnchorMax = new(share, 1), SizeDelta = new(0) };
        done.Add(new Box { Fill = share < 1 ? Theme.Accent : Theme.Agree, Radius = 3 });
        return bar.GrowWidth();
    }

    private SceneObject Collect(EventReward reward, SceneObject coins)
    {
        var button = Button("Collect", ButtonStyle.Primary).Named($"collect-{reward.EventGoalId}");
        button.Object.With(coins);
        // The claim has to be finished before the goals are loaded again, or the reward could
        // still come back as unclaimed. ShowGoals then removes this button along with the old
        // lines.
        button.Clicked += () => button.DoAndTell(async () =>
        {
            await app.Events.ClaimReward(reward, Lifetime);
            await ShowGoals();
        }).Forget();
        return button.Object;
    }
}
