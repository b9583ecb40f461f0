using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Lobby.Accounts;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>
/// A visit to the settings. A page is open until the user goes to another one, or until something there leads on. That next step is taken
/// alone: nobody can leave in the middle of closing an account.
/// </summary>
public sealed class SettingsFlow
{
    /// <summary>So long after a page has come, a press on the menu may still be meant for the last one.</summary>
    private const float Patience = 0.5f;

    private readonly AppPass app;
    private readonly AccountFlow account;
    private readonly MenuView window = new();

    /// <summary>What happens on each page until it ends with the next step.</summary>
    private readonly OrderedDictionary<SettingState, Select<Select<SettingState>>> pages;

    /// <param name="hasTutorial">Whether there is a guided tour to be seen again.</param>
    /// <param name="withEmptyPages">Whether pages are shown on which there is nothing yet.</param>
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

    /// <summary>What is known before the backend was asked.</summary>
    private SettingsStatusView.Data Status => new(
        GameLoop.Current.Machine.HasNetwork, null, AppInfo.CurrentVersion,
        AppInfo.GetCurrentApiName(app.Backend.Client.Configuration.BasePath), app.Host);

    /// <summary>Answers how the visit has ended. It never fails: whatever goes wrong closes the settings.</summary>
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
        await using var menu = await app.Screens.Open(() => window.Showing(pages.Keys), ct, menu => menu.SelectItem(state));
        while (pages.TryGetValue(state, out var page))
        {
            menu.SelectItem(state);
            Select<SettingState> next = null!;
            await AsyncFlow.Branch()
                .AddBranch(page, step => next = step)
                .AddBranch(end => Navigate(menu, end), other => next = _ => Task.FromResult(other))
                .Await(ct);
            ct.ThrowIfCancellationRequested();
            state = await next(ct);
        }
        return state;
    }

    private async Task<SettingState> Navigate(MenuView menu, CancellationToken ct)
    {
        await Clock.FrameDelay(Patience, ct);
        var next = SettingState.Closed;
        await AsyncFlow.Branch()
            .AddBranch(menu.Select, other => next = other)
            .AddBranch(menu.SelectClose)
            // The session has ended elsewhere.
            .AddBranch(end => Clock.NextFrameWhen(() => !app.Users.LoggedIn, end))
            .Await(ct);
        return next;
    }

    private Select<Select<SettingState>> Page<T>(Func<T> make, Func<T, CancellationToken, Task<Select<SettingState>>> visit)
        where T : SettingsPage => async ct =>
    {
        await using var page = await app.Screens.Open(make, ct, page => page.Resized += window.Fit);
        return await visit(page, ct);
    };

    /// <summary>A page that leads nowhere.</summary>
    private Select<Select<SettingState>> LastingPage<T>(Func<T> make, ExecuteAsync<T> visit)
        where T : SettingsPage => Page(make, async (page, ct) =>
    {
        await visit(page, ct);
        throw new OperationCanceledException(ct);
    });

    private async Task ShowStatus(SettingsStatusView page, CancellationToken ct)
    {
        var failure = await app.Users.UpdateProfile(ct);
        if (page.IsAlive)
            page.SetData(Status with { HasServices = failure is null });
        await AsyncUtil.Infinite(ct);
    }

    private Task ShowLegal(SettingsLegalView page, CancellationToken ct) =>
        AsyncFlow.Branch().On(page.ShowLegal.Select, end => LegalFlow.ExecuteShow(app, startLink: null, end)).Await(ct);
}
