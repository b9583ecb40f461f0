using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Lobby;

namespace Tavorin.Zorvik.Client;

/// <summary>Sets the app up, leads people through it for as long as it runs, and tells the backend how it is doing.</summary>
internal sealed partial class Bootstrap(ZorvikApp app) : Component
{
    private const string Texts = "bootstrap.";

    private readonly Connection connection = new(app);
    private bool isSilenceKnown;

    /// <summary>The way of links into the app, once <see cref="Initialize"/> has opened it.</summary>
    public DeepLinkingManager Links
    {
        get => field ?? throw new InvalidOperationException("The app hasn't started yet.");
        private set;
    }

    /// <summary>
    /// Sets to work what needs the backend or the person. It can't be done without: whatever goes wrong is told, and then tried again.
    /// </summary>
    /// <param name="catalogs">Where the list of catalogs with more art is; null if there is none.</param>
    /// <param name="links">Brings links into the app.</param>
    /// <param name="ct">Ends with the app.</param>
    public async Task Initialize(string? catalogs, DeepLinkService links, CancellationToken ct)
    {
        var spinner = new SpinnerController(app.Screens);
        spinner.ShowSpinner();
        // The first picture goes first.
        await Clock.NextFrame(ct);
        await Clock.NextFrame(ct);
        InitRemoteContent(catalogs, ct).Forget();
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
                // Whoever tests links types the first one now.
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

    protected override void Created()
    {
        // Until the gatekeeper has said whether anybody wants to read it.
        TaggedEngineLogger.Enabled = true;
        IZorvikLogger.Create<Bootstrap>().Info("Started");
        AppManager.Start(app.Reports);
        LobbyContent.Register();
        app.Screens.OpenBackground();
        GameLoop.Current.SayingGoodbye += app.Reports.SendExitedEvent;
    }

    protected override void AppPaused(bool paused)
    {
        if (paused)
        {
            app.Reports.SendFreezeEvent();
            return;
        }
        app.Reports.SendResumeEvent();
        app.PushMessages.Refresh();
    }

    /// <summary>
    /// The backend doesn't know that the user is here. Whoever has read that has it told again. They read it once: without a connection people
    /// go on playing.
    /// </summary>
    private async Task TellOfSilence(string report, string key, Action tell)
    {
        if (DebugBuild.IsOn)
            await Dialog.ShowMessage($"{report} couldn't be called", "Debug mode so app not closed.", Lifetime);
        else if (!isSilenceKnown)
        {
            isSilenceKnown = true;
            await Dialog.Tell($"{Texts}{key}", Lifetime);
            tell();
        }
    }

    /// <summary>Whoever develops may choose by hand what is switched on.</summary>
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

    /// <summary>No game waits for art from elsewhere.</summary>
    private async Task InitRemoteContent(string? place, CancellationToken ct)
    {
        await RemoteContentLoader.LoadRemoteCatalogs(app.Catalogs, await ContentCatalogLoader.LoadPaths(app.Catalogs, place), ct);
    }
}
