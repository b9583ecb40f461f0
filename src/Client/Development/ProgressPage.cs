/*
 * Opens the progress screen, fills it with goals and rankings, and keeps it until the user closes
 * it or goes back. Show first awaits FindUser, then loads both halves side by side through
 * ShowGoals and ShowBoards, and at last waits for close, back or a press on a reward.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>What the user has achieved, and how good everybody is.</summary>
internal static class ProgressPage
{
    public static async Task Show(CancellationToken ct)
    {
        try
        {
            await DI.Get<FindUser>()(ct);
            await using var view = await ViewController.Instance!.Open(() => new ProgressView(DI.Get<Wallet>()), ct);
            await Task.WhenAll(ShowGoals(view, ct), ShowBoards(view));
            await AsyncFlow.Branch()
                .AddBranch(view.SelectClose)
                .AddBranch(BackHandler.SelectBack)
                .On(view.SelectReward, async (reward, token) =>
                {
                    // The claim has to finish before the goals are read again, or the list could
                    // still offer the reward.
                    await DI.Get<EventManager>().ClaimReward(reward, token);
                    await ShowGoals(view, token);
                })
                .Await(ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            // Errors end the page here with a log entry and a dialog. Once ct is cancelled, the
            // filter lets them pass to the caller instead.
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    private static async Task ShowGoals(ProgressView view, CancellationToken ct) =>
        view.ShowGoals([.. await DI.Get<EventManager>().GetAchievements(DI.Get<UserManager>().UserProfile!.UserId, ct)]);

    private static async Task ShowBoards(ProgressView view)
    {
        var rankings = DI.Get<LeaderboardRankingHelper>();
        await Task.WhenAll(rankings.RefreshMyLeaderboards(), rankings.RefreshLeaderboardTopX());
        var own = await rankings.GetMyLeaderboards();
        foreach (var game in DI.Get<GameCatalogManager>().GameList)
        {
            // A game without a top list gets no tab. The user's own score is found by game code
            // and stays null if there is none.
            if (await rankings.GetLeaderboardTopX(game.GameId) is { } board)
                view.AddBoard(board, own.FirstOrDefault(mine => mine.Game?.GameCode == game.GameCode)?.MyScore);
        }
    }
}
