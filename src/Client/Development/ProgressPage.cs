using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>What the user has achieved, and how good everybody is.</summary>
internal static class ProgressPage
{
    public static async Task Show(CancellationToken ct)
    {
        try
        {
            var user = await UserServices.Get(ct);
            await using var view = await ViewController.Instance!.Open(() => new ProgressView(user.Wallet), ct);
            await Task.WhenAll(ShowGoals(user, view, ct), ShowBoards(user, view));
            var isOpen = true;
            while (isOpen)
            {
                await AsyncFlow.Branch()
                    .AddBranch(view.SelectReward, async (reward, token) =>
                    {
                        await user.Events.ClaimReward(reward, token);
                        await ShowGoals(user, view, token);
                    })
                    .AddBranch(view.SelectClose, () => isOpen = false)
                    .AddBranch(BackHandler.SelectBack, () => isOpen = false)
                    .Await(ct);
            }
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    private static async Task ShowGoals(UserServices user, ProgressView view, CancellationToken ct) =>
        view.ShowGoals([.. await user.Events.GetAchievements(user.Users.UserProfile!.UserId, ct)]);

    private static async Task ShowBoards(UserServices user, ProgressView view)
    {
        await Task.WhenAll(user.Rankings.RefreshMyLeaderboards(), user.Rankings.RefreshLeaderboardTopX());
        var own = await user.Rankings.GetMyLeaderboards();
        foreach (var game in user.Games)
        {
            if (await user.Rankings.GetLeaderboardTopX(game.GameId) is { } board)
                view.AddBoard(board, own.FirstOrDefault(mine => mine.Game?.GameCode == game.GameCode)?.MyScore);
        }
    }
}
