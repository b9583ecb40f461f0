using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Lobby;

namespace Tavorin.Zorvik.Client;

/// <summary>Starts the app, leads the user through it for as long as it runs, and tells the backend when it starts, freezes and ends.</summary>
internal sealed partial class Bootstrap(ZorvikApp app) : Component
{
    private const string Texts = "bootstrap.";
    private const float GreetingSeconds = 10;

    /// <summary>After the user was told that a report can't be sent, it is sent again at intervals of so many seconds.</summary>
    private const double SecondsBetweenReports = 15;

    private readonly Connection connection = new(app);

    /// <summary>
    /// The reports that will be sent again.
    /// Another failure of the same report, such as after each return of the app, adds nothing.
    /// </summary>
    private readonly HashSet<string> unsentReports = [];
    private bool isSilenceKnown;
    private bool isPaused;

    /// <summary>Receives the links into the app. It can be used after <see cref="Initialize"/>.</summary>
    public DeepLinkingManager Links
    {
        get => field ?? throw new InvalidOperationException("The app hasn't started yet.");
        private set;
    }

    /// <summary>
    /// Starts all that needs the backend or an answer of the user. The app
    /// can't go on without it: a failure is shown, and then it is tried again.
    /// </summary>
    /// <param name="catalogs">Where the list of catalogs with more art is; null if there is none.</param>
    /// <param name="links">Reports the links that come in.</param>
    /// <param name="ct">Cancelled when the app ends.</param>
    public async Task Initialize(string? catalogs, DeepLinkService links, CancellationToken ct)
    {
        var spinner = new SpinnerController(app.Screens);
        spinner.ShowSpinner();
        // The window shows its first frame before the work begins.
        await Clock.NextFrame(ct);
        await Clock.NextFrame(ct);
        // The start of the app doesn't wait for more art.
        app.Art.CatalogList = catalogs;
        app.Art.ReadCatalogs().Forget();
        await connection.GetApplicationInfo(spinner, ct);
        await InitFeatureFlags(spinner, ct);
        while (await Try() is { } failure)
        {
            ct.ThrowIfCancellationRequested();
            AppManager.LogException(new InvalidOperationException("Init failed", failure));
            await spinner.HideSpinner(ct);
            await Dialog.ShowMessage($"{Texts}failed.title".Localise(), $"{Texts}failed.message".Localise(), "btn.retry".Localise(), ct);
            spinner.ShowSpinner();
        }
        app.Reports.OnAppStartedFailed += _ => TellOfSilence("Start", "app_started_failed", app.Reports.SendStartedEvent).Forget();
        app.Reports.OnAppResumedFailed += _ => TellOfSilence("Resume", "app_resumed_failed", app.Reports.SendResumeEvent).Forget();
        await spinner.HideSpinner(ct);

        async Task<Exception?> Try()
        {
            try
            {
                await connection.Open(ct);
                // In this test, a developer types the first link now, in a dialog that the spinner would cover.
                if (FeatureFlags.Enabled(FeatureFlagsConstants.DeepLinkingInputTest))
                    await spinner.HideSpinner(ct);
                Links = await DeepLinkingManager.Create(links, ct);
                return null;
            }
            catch (Exception error)
            {
                return error;
            }
        }
    }

    /// <summary>Tells a user who has started the app once more, to play on another server, why it has only come to the front.</summary>
    public void Greet(LaterStart later)
    {
        const string OtherServer = $"{Texts}other_server.";
        var (own, wanted) = (app.Backend.Server, later.Server?.TrimEnd('/'));
        if (!string.IsNullOrEmpty(wanted) && !wanted.Equals(own?.TrimEnd('/'), StringComparison.OrdinalIgnoreCase))
            AchievementsNotifications.Inform(
                $"{OtherServer}title".Localise(), $"{OtherServer}body".LocaliseAndFormat(Markup.Escape(wanted), own), GreetingSeconds);
    }

    protected override void Created()
    {
        // All classes write to the log until the gatekeeper has answered, which may switch that off.
        TaggedEngineLogger.Enabled = true;
        IZorvikLogger.Create<Bootstrap>().Info("Started");
        AppManager.Start(app.Reports);
        LobbyContent.Register();
        app.Screens.OpenBackground();
        MessageDialogController.LeaveServer = app.Servers.WayBack;
        GameLoop.Current.SayingGoodbye += app.Reports.SendExitedEvent;
    }

    protected override void AppPaused(bool paused)
    {
        isPaused = paused;
        app.Voice.PauseVideo(paused);
        if (paused)
        {
            app.Reports.SendFreezeEvent();
        }
        else
        {
            app.Reports.SendResumeEvent();
            app.PushMessages.Refresh();
        }
        AppEventsManager.OnAppPaused(paused);
    }

    /// <summary>
    /// The goodbye to a server that is away takes two seconds, before the app starts anew in this window. The spinner also covers what opens
    /// meanwhile, such as a dialog, since nobody could answer it.
    /// </summary>
    protected override void AppQuitting()
    {
        if (!app.Servers.StartsAnew)
            return;
        app.Screens.Open(() => new LoaderView(), Lifetime, loader =>
        {
            loader.View.AlwaysOnTop = true;
            loader.ShowInstant();
        }).Forget();
    }

    /// <summary>
    /// Tells the user that the backend can't be reached, and then reports the app's start or return again, until the report has arrived. The
    /// user reads this only once, since people can play without a connection.
    /// </summary>
    private async Task TellOfSilence(string report, string key, Action tell)
    {
        if (DebugBuild.IsOn)
        {
            await Dialog.ShowMessage($"{report} couldn't be called", "Debug mode so app not closed.", Lifetime);
            return;
        }
        if (!unsentReports.Add(report))
            return;
        // The dialog would take the place of one that is open, such as a message that is shown only once.
        if (isSilenceKnown || Dialog.IsShowingDialog)
        {
            await Clock.Delay(SecondsBetweenReports, Lifetime);
        }
        else
        {
            isSilenceKnown = true;
            await Dialog.Tell($"{Texts}{key}", Lifetime);
        }
        unsentReports.Remove(report);
        // A minimised app reports its return anyway.
        if (!isPaused)
            tell();
    }

    /// <summary>Tells a user whose files can't be saved why that is, and what to do.</summary>
    private async Task TellIfNothingIsSaved(CancellationToken ct)
    {
        const string NotSaved = $"{Texts}not_saved.";
        if (app.Storage.FindTrouble() is not { } trouble)
            return;
        Log.Warning($"Nothing can be saved: {trouble.Message}");
        var folder = app.Storage.PersistentDataPath;
        var message = $"{NotSaved}full".LocaliseAndFormat(Markup.Escape(folder));
        if (trouble is UnauthorizedAccessException)
        {
            // If the app's folder can't be made, the one around it is closed.
            while (!Directory.Exists(folder))
                folder = Path.GetDirectoryName(folder)!;
            message = $"{NotSaved}denied".LocaliseAndFormat(Markup.Escape(folder));
            // Other folders may belong to the system. On Windows, there is no such command.
            if (folder.StartsWith($"{Environment.GetFolderPath(Environment.SpecialFolder.UserProfile)}/", StringComparison.Ordinal))
                message += $"\n\n{$"{NotSaved}command".LocaliseAndFormat(Markup.Escape(folder))}";
        }
        await Dialog.ShowMessage($"{NotSaved}title".Localise(), message, ct);
    }

    /// <summary>Tells the user of damage to the accounts, coins and results on this device, once for each time.</summary>
    private async Task TellOfDamage(CancellationToken ct)
    {
        const string Damaged = $"{Texts}damaged.";
        if (!app.Backend.IsAlone || app.Storage.FindDamaged() is not { } file)
            return;
        await Dialog.ShowMessage(
            $"{Damaged}title".Localise(), $"{Damaged}body".LocaliseAndFormat(Markup.Escape(app.Storage.GetBackendPath())), ct);
        ct.ThrowIfCancellationRequested();
        // The new name goes along with every copy of the folder.
        await AppManager.Try(() =>
        {
            File.Move(file, $"{file}.told", overwrite: true);
            return Task.CompletedTask;
        });
    }

    /// <summary>Lets a developer switch the features by hand, if the app was started for that.</summary>
    private async Task InitFeatureFlags(SpinnerController spinner, CancellationToken ct)
    {
        if (!FeatureFlags.Debug.CanOverride())
            return;
        await spinner.HideSpinner(ct);
        var offered = GatekeeperFeatureFlagsProvider.Create(app.Gatekeeper.Info.Flags);
        var chosen = await OverrideFeatureFlagsProvider.Create(offered, app.Screens, ct);
        GatekeeperService.Switch(chosen.EnabledFeatureFlags);
        spinner.ShowSpinner();
    }
}
