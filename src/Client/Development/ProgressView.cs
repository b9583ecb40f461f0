/*
 * Lays out goals and rankings in two panels and reports what the user presses. Build places
 * columns that the caller fills through ShowGoals, which replaces the whole list, and AddBoard,
 * which adds one tab for each call. Presses come out as tasks: SelectClose for the close button,
 * SelectReward for the RewardPressed event that the collect buttons raise. The screen claims
 * nothing itself, so after a claim the caller has to hand in the goals again.
 */
using System.Globalization;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Goals with their rewards on one side, the best players of a game on the other.</summary>
internal sealed class ProgressView(Wallet wallet) : Screen
{
    private const float Margin = 32;

    /// <summary>A list leaves room for the line that shows where one is in it.</summary>
    private static readonly Insets ListPadding = new(0, 0, 14, 0);

    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject goals = Column(spacing: 0, ListPadding).GrowWidth();
    private readonly SceneObject tabs = Row(spacing: 4).GrowWidth();
    private readonly SceneObject players = Column(spacing: 0, ListPadding).GrowWidth();
    private readonly Label season = Label(TextStyle.Note).OnOneLine();

    /// <summary>
    /// Links the collect buttons, which are made anew with each ShowGoals, to whoever waits in
    /// SelectReward.
    /// </summary>
    private event Action<EventReward>? RewardPressed;

    public Task SelectClose(CancellationToken ct) => AsyncUtil.SelectButton(close, ct);

    /// <summary>Waits until the user wants to have a reward.</summary>
    public Task<EventReward> SelectReward(CancellationToken ct) =>
        NextEvent.Value<EventReward>(this, handler => RewardPressed += handler, handler => RewardPressed -= handler, ct);

    /// <summary>What can be collected comes first, what was collected last.</summary>
    public void ShowGoals(IReadOnlyList<EventGoalProgress> all)
    {
        // The old lines have to go first, since With adds to what is there.
        goals.DestroyChildren();
        // The sort key is 0 for achieved, 1 for still open and 2 for claimed, so claimed, open,
        // achieved comes out as achieved, open, claimed. Claimed is tested first because such a
        // goal can be achieved as well. OrderBy is stable: goals with the same key keep the order
        // they came in.
        goals.With(all.OrderBy(goal => goal.Reward.RewardState == RewardState.Claimed ? 2 : goal.IsAchieved ? 0 : 1).SelectMany(goal => new[]
        {
            Line(goal), Divider(),
        }));
    }

    /// <param name="board">The best players of a game.</param>
    /// <param name="own">How the user does; null if the user has yet to play it online.</param>
    public void AddBoard(LeaderBoardDTO board, GameRatingDTO? own)
    {
        var tab = Button(board.Game!.Title ?? "", ButtonStyle.Plain);
        tab.Object.Get<LayoutGroup>()!.Padding = new Insets(14, 0);
        // A press shows the board and score that were handed in here; nothing is loaded again.
        tab.Clicked += () => Show(board, own, tab);
        tabs.With(tab);
        // The tab is already in the row, so a count of 1 means the first board, which is shown
        // without a press.
        if (tabs.Children.Count == 1)
            Show(board, own, tab);
    }

    protected override SceneObject Build()
    {
        var page = Column(spacing: 20, padding: Margin).Filling().With(
            Row(spacing: 20).GrowWidth().With(
                Label(TextStyle.Page, "Progress").GrowWidth(), Balance(), close),
            Row(spacing: 20, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
                Panel().ShareWidth().GrowHeight().With(
                    Label(TextStyle.Subtitle, "Goals").OnOneLine(), Scroll(goals).GrowWidth().GrowHeight()),
                Panel().ShareWidth().GrowHeight().With(
                    Row().GrowWidth().With(Label(TextStyle.Subtitle, "Rankings").GrowWidth(), season),
                    tabs,
                    Scroll(players).GrowWidth().GrowHeight())));
        page.Add(new Box { Fill = Theme.Night });
        return page;
    }

    private SceneObject Balance()
    {
        var coins = WalletComponent.Make();
        coins.Bind(wallet);
        return coins;
    }

    private static string Number(int number) => number.ToString("N0", CultureInfo.CurrentCulture);

    private static SceneObject Bar(float share)
    {
        var bar = new SceneObject("progress") { Size = new(1, 6) };
        bar.Add(new Box { Fill = Color.White.Fade(0.1f), Radius = 3 });
        // The anchors stretch the filled part: a share of 0.3 ends it at 30 percent of the bar,
        // however wide the bar grows. A share above 1 would reach past the end, so callers limit
        // it first.
        var done = new SceneObject("done", bar) { AnchorMin = Align.LowerLeft, AnchorMax = new(share, 1), SizeDelta = new(0) };
        done.Add(new Box { Fill = share < 1 ? Theme.Accent : Theme.Agree, Radius = 3 });
        return bar.GrowWidth();
    }

    private SceneObject Line(EventGoalProgress goal)
    {
        var isClaimed = goal.Reward.RewardState == RewardState.Claimed;
        // Progress beyond the limit is cut off: 12 with a limit of 10 counts as 10, which reads
        // “10 / 10” and gives the bar a share of 1.
        var count = Math.Min(goal.Progress.Count, goal.Goal.Limit);
        var amount = Label(TextStyle.Strong).OnOneLine();
        amount.SetPlain(Number(goal.Reward.Diamonds));
        var steps = Label(TextStyle.Note).OnOneLine();
        steps.SetPlain($"{count} / {goal.Goal.Limit}");
        // The amount label has one place: inside the collect button while the reward can be had,
        // otherwise plain at the end of the line. Bar and steps are hidden once the reward is
        // claimed. The cast to float matters, as 3 of 10 would be 0 in whole numbers instead of
        // 0.3.
        return Row(spacing: 16, padding: new Insets(0, 12)).GrowWidth().With(
            Icon(isClaimed ? Icons.Check : Icons.Trophy, isClaimed ? Theme.Agree : goal.IsAchieved ? Theme.Accent : Theme.TextQuiet, size: 26),
            Column(spacing: 4).GrowWidth().With(
                Label(TextStyle.Strong, goal.Goal.Name ?? "").GrowWidth(),
                Label(TextStyle.Note, goal.Goal.Description ?? "").GrowWidth(),
                Row(spacing: 10).GrowWidth().With(Bar((float)count / goal.Goal.Limit), steps).ShownIf(!isClaimed)),
            goal.IsAchieved && !isClaimed ? Claim(goal.Reward, amount) : Coins.Amount(amount));
    }

    private SceneObject Claim(EventReward reward, Label amount)
    {
        var button = Button("Collect", ButtonStyle.Primary).Named($"collect-{reward.EventGoalId}");
        button.Object.With(Coins.Amount(amount));
        // While nobody waits in SelectReward the event has no handler, and the press does nothing.
        button.Clicked += () => RewardPressed?.Invoke(reward);
        return button.Object;
    }

    private void Show(LeaderBoardDTO board, GameRatingDTO? own, Button chosen)
    {
        // All tabs are painted again, because the one chosen before is not remembered.
        foreach (var tab in tabs.Children)
        {
            var style = tab == chosen.Object ? ButtonStyle.Accent : ButtonStyle.Plain;
            tab.Get<Box>()!.Fill = style.Fill;
            tab.Find<Label>()!.Color = style.Text;
        }
        season.SetPlain(board.SeasonName ?? "");
        var scores = board.Scores ?? [];
        var me = own?.UserProfilePublic?.UserId;
        players.DestroyChildren();
        players.With(scores.Select(score => Line(score, score.UserProfilePublic?.UserId == me)));
        // The user gets a line of their own below a divider only when the top list lacks them. If
        // they are in it, their line there is already highlighted.
        if (own is not null && scores.All(score => score.UserProfilePublic?.UserId != me))
            players.With(Divider(), Line(own, isOwn: true));
        if (scores.Count == 0)
            players.With(Row(padding: new Insets(0, 16)).With(Label(TextStyle.Small, "Nobody has played this online yet.").OnOneLine()));
    }

    private static SceneObject Line(GameRatingDTO score, bool isOwn)
    {
        var style = isOwn ? TextStyle.Strong with { Color = Theme.Accent } : TextStyle.Body;
        var (place, name, rating) = (Label(TextStyle.Small).OnOneLine().Width(36), Label(style).OnOneLine(), Label(style).OnOneLine());
        // A ranking of 0 or less is taken as no place yet and shown as a dash.
        place.SetPlain(score.Ranking > 0 ? Number(score.Ranking) : "–");
        name.SetPlain(score.UserProfilePublic?.DisplayName ?? "");
        rating.SetPlain(Number(score.Rating));
        return Row(spacing: 8, padding: new Insets(4, 7)).GrowWidth().With(place, name, Space(), rating);
    }
}
