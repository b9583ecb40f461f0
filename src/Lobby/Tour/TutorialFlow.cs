using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Accounts;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>
/// The guided tour for new users, chapter by chapter. After an interruption, the app offers it again from the first unfinished chapter. A user
/// who declines or leaves the tour isn't asked again, except after a guest got an account: that adds the chapters about others.
/// </summary>
public sealed class TutorialFlow(AppPass app)
{
    /// <summary>The chapters in their order, with the ids under which the app remembers them.</summary>
    private static readonly Chapter[] Chapters =
    [
        new("Settings", lobby => lobby.Settings),
        new("Friends", lobby => lobby.Friends, IsAboutOthers: true),
        new("Leaderboard", lobby => lobby.Leaderboards, IsAboutOthers: true),
        new("Games", lobby => lobby.Games),
        new("Inventory", lobby => lobby.Inventory),
        new("Store", lobby => lobby.Store),
    ];

    private readonly ITutorialProgression? progression = app.Tour;

    /// <summary>
    /// Offers the tour, unless the user has seen all chapters. A failure is only logged, since the lobby works without a tour. If the user is
    /// signed out meanwhile, the method throws an <see cref="OperationCanceledException"/>.
    /// </summary>
    public async Task Execute(CancellationToken ct)
    {
        if (progression is null)
            return;
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(end => Execute(app.Users.UserProfile!, progression, end))
                .AddBranch(end => Clock.NextFrameWhen(() => !app.Users.LoggedIn, end), () => throw new OperationCanceledException())
                .Await(ct);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogException(error);
        }
        ct.ThrowIfCancellationRequested();
    }

    private async Task Execute(Backend.UserProfileData user, ITutorialProgression progression, CancellationToken ct)
    {
        var meetsOthers = !user.IsGuest && !app.Host.IsAlone;
        var chapters = Chapters.Where(chapter => meetsOthers || !chapter.IsAboutOthers).ToArray();
        var ids = chapters.Select(chapter => chapter.Id).ToArray();
        if (progression.GetTutorialFinished(ids))
            return;
        if (!await AskStartTutorial(ct))
        {
            progression.OverWrite(ids);
            ZORAnalytics.TourSkipped("At Start");
            return;
        }

        string? lastCompleted = null;
        await using var lobby = new TutorialLobby(app, user);
        await lobby.Open(ct);
        foreach (var (number, chapter) in chapters.Index())
        {
            if (progression.HasCompleted(chapter.Id))
                continue;
            if (!await lobby.Execute(chapter.Steps(lobby), new ChapterData(number + 1, chapters.Length), ct))
            {
                progression.OverWrite(ids);
                ZORAnalytics.TourSkipped(lastCompleted);
                return;
            }
            progression.CompleteStage(chapter.Id);
            lastCompleted = chapter.Id;
        }
        progression.OverWrite(ids);
        await lobby.SayGoodbye(ct);
        ZORAnalytics.TourCompleted();
    }

    private async Task<bool> AskStartTutorial(CancellationToken ct)
    {
        var start = false;
        var about = new StartTutorialDialogView.Data("view.start_tutorial_dialog.body".Localise());
        await using var dialog = await app.Screens.Open(() => new StartTutorialDialogView().Showing(about), ct);
        await AsyncFlow.Branch().AddBranch(dialog.SelectStart, () => start = true).AddBranch(dialog.SelectSkip).Await(ct);
        ct.ThrowIfCancellationRequested();
        return start;
    }

    private sealed record Chapter(string Id, Func<TutorialLobby, Select> Steps, bool IsAboutOthers = false);
}
