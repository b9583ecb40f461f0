using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Lobby.Accounts;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>
/// A visit to the settings. A page stays open until the user goes to another one, or until it leads to a next step. During that step the menu
/// isn't answered, and covers the lobby's header, so that the user can't leave while the account is being erased.
/// </summary>
public sealed class SettingsFlow
{
    /// <summary>For this long after a page has opened, presses on the menu are ignored: they may be meant for the page before.</summary>
    private const float SecondsToArrive = 0.5f;

    private const float SlideSeconds = 0.3f;

    /// <summary>How often the status page asks the backend whether it is there, unless the app notices sooner that this has changed.</summary>
    private const float SecondsBetweenChecks = 10;

    private readonly AppPass app;
    private readonly AccountFlow account;

    /// <summary>The journey of each page, which answers with the next step.</summary>
    private readonly OrderedDictionary<SettingState, Select<Select<SettingState>>> pages;

    /// <summary>The page that was opened last.</summary>
    private SettingsPage? open;

    /// <summary>How the next page comes.</summary>
    private UiAnimation motion = SettingsPage.Appear;

    /// <param name="hasTutorial">Whether there is a guided tour to be seen again.</param>
    /// <param name="withEmptyPages">Whether to show pages that are still empty.</param>
    public SettingsFlow(AppPass app, bool hasTutorial, bool withEmptyPages = false)
    {
        this.app = app;
        account = new AccountFlow(app, hasTutorial);
        pages = new()
        {
            [SettingState.Status] = LastingPage(() => new SettingsStatusView().Showing(Status), ShowStatus),
            [SettingState.Account] = app.Users.UserProfile is { IsGuest: true }
                ? Page(() => new SettingsGuestAccountView().Showing(hasTutorial), account.Execute)
                : Page(() => new SettingsAccountView().Showing(account.Data), account.Execute),
            [SettingState.Legal] = LastingPage(() => new SettingsLegalView(), ShowLegal),
            [SettingState.Sound] = LastingPage(() => new SettingsAudioView().Showing(SoundManager.Instance), SoundSettingsFlow.Execute),
        };
        if (!withEmptyPages)
            return;
        pages.Insert(2, SettingState.Appearance, LastingPage(() => new SettingsEmptyView(), (_, ct) => AsyncUtil.Infinite(ct)));
        pages.Add(SettingState.Voice, LastingPage(() => new SettingsEmptyView(), (_, ct) => AsyncUtil.Infinite(ct)));
    }

    /// <summary>Whether the user can leave for another place of the lobby, by its header.</summary>
    public bool IsInLobby { private get; init; }

    /// <summary>The status before the backend has answered.</summary>
    private SettingsStatusView.Data Status => new(
        GameLoop.Current.Machine.HasNetwork, null, AppInfo.CurrentVersion,
        AppInfo.GetCurrentApiName(app.Backend.Client.Configuration.BasePath), app.Host);

    /// <summary>Answers how the visit has ended. A failure is logged, and closes the settings.</summary>
    /// <param name="start">The page to begin with.</param>
    /// <param name="ct">Closes the settings.</param>
    public async Task<SettingState> Execute(SettingState start, CancellationToken ct)
    {
        try
        {
            var end = await Visit(start, ct);
            if (end == SettingState.Deactivated)
                await AppManager.Try(() => new AccountDeactivatedController(app).Execute(ct));
            return end;
        }
        catch (Exception error)
        {
            if (error is not OperationCanceledException)
                Log.Exception(error);
            return SettingState.Closed;
        }
        finally
        {
            account.Dispose();
        }
    }

    private async Task<SettingState> Visit(SettingState state, CancellationToken ct)
    {
        await using var menu = await app.Screens.Open(
            () => new MenuView { LeavesHeaderFree = IsInLobby }.Showing(pages.Keys), ct, menu => menu.SelectItem(state));
        while (pages.TryGetValue(state, out var page))
        {
            menu.SelectItem(state);
            menu.LeavesHeaderFree = IsInLobby;
            Select<SettingState> next = null!;
            await AsyncFlow.Branch()
                .AddBranch(page, step =>
                {
                    next = step;
                    menu.LeavesHeaderFree = false;
                })
                .AddBranch(end => Navigate(menu, state, end), other => next = _ => Task.FromResult(other))
                .Await(ct);
            ct.ThrowIfCancellationRequested();
            state = await next(ct);
        }
        return state;
    }

    private async Task<SettingState> Navigate(MenuView menu, SettingState present, CancellationToken ct)
    {
        await Clock.FrameDelay(SecondsToArrive, ct);
        var next = SettingState.Closed;
        await AsyncFlow.Branch()
            .AddBranch(menu.Select, other => Slide(present, next = other))
            .AddBranch(menu.SelectClose)
            // The user may be signed out meanwhile.
            .AddBranch(end => Clock.NextFrameWhen(() => !app.Users.LoggedIn, end))
            .Await(ct);
        return next;
    }

    /// <summary>The next page comes from the side on which its tab lies, and the present one leaves on the other.</summary>
    private void Slide(SettingState present, SettingState next)
    {
        var (from, to) = pages.IndexOf(next) > pages.IndexOf(present)
            ? (SlideDirection.Down, SlideDirection.Up)
            : (SlideDirection.Up, SlideDirection.Down);
        motion = new UiJoinedAnimation(UiAnimation.Slide(SlideReference.Parent, from, to).Lasting(SlideSeconds), UiAnimation.Fade(SlideSeconds));
        open?.Motion = motion;
    }

    private Select<Select<SettingState>> Page<T>(Func<T> make, Func<T, CancellationToken, Task<Select<SettingState>>> visit)
        where T : SettingsPage => async ct =>
    {
        await using var page = await app.Screens.Open(make, ct, page => (open, page.Motion, motion) = (page, motion, SettingsPage.Appear));
        return await visit(page, ct);
    };

    /// <summary>A page without a next step. It stays open until the user leaves it.</summary>
    private Select<Select<SettingState>> LastingPage<T>(Func<T> make, ExecuteAsync<T> visit)
        where T : SettingsPage => Page(make, async (page, ct) =>
    {
        await visit(page, ct);
        throw new OperationCanceledException(ct);
    });

    private async Task ShowStatus(SettingsStatusView page, CancellationToken ct)
    {
        while (page.IsAlive)
        {
            var failure = await app.Users.UpdateProfile(ct).WaitAsync(ct);
            if (page.IsAlive)
                page.SetData(Status with { HasServices = failure is null });
            var known = app.Gatekeeper.Info.Status;
            await AsyncFlow.Branch()
                .AddBranch(end => Clock.FrameDelay(SecondsBetweenChecks, end))
                .AddBranch(end => AsyncUtil.WaitUntil(end, () => app.Gatekeeper.Info.Status != known))
                .Await(ct);
        }
    }

    private Task ShowLegal(SettingsLegalView page, CancellationToken ct) =>
        AsyncFlow.Branch().On(page.ShowLegal.Select, end => LegalFlow.ExecuteShow(app, startLink: null, end)).Await(ct);
}
