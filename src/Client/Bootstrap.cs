using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Services.Flags;

namespace Tavorin.Zorvik.Client;

/// <summary>Sets the app up, leads people through it for as long as it runs, and tells the backend how it is doing.</summary>
internal sealed partial class Bootstrap : Component
{
    private const string Texts = "bootstrap.";

    private readonly Connection connection;
    private bool isSilenceKnown;

    /// <param name="preferences">What the person has set.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="backend">The way to the backend.</param>
    /// <param name="server">Scheme, host and port of a server; null for the backend within the app.</param>
    public Bootstrap(Preferences preferences, string folder, BackendAccess backend, string? server = null)
    {
        var client = backend.Client;
        (Backend, Storage) = (backend, new StorageManager(folder));
        PushMessages = new PushMessagingManager(preferences, backend.Events);
        Media = new MediaAssetManager(Storage.GetMediaAssetsPath(), backend.Web);
        Updates = new UpdateService(client);
        Reports = new AppServices(client, () => Users!.UserProfile, () => PushMessages.PushToken) { Updates = Updates };
        Users = new UserManager(client, folder, server)
        {
            Reports = Reports,
            PushTokens = new PushTokenService(client, PushMessages),
            SignLegal = new LegalServices(client).SignLegal,
            CacheMediaAsset = Media.CacheMediaAsset,
        };
        Gatekeeper = new Gatekeeper(backend.AskGatekeeper, client.Configuration, Users);
        connection = new Connection(Gatekeeper, Users);
        Games = new GameCatalogManager(client, Media);
    }

    public BackendAccess Backend { get; }

    public StorageManager Storage { get; }

    public PushMessagingManager PushMessages { get; }

    public MediaAssetManager Media { get; }

    public UpdateService Updates { get; }

    public AppServices Reports { get; }

    public UserManager Users { get; }

    public Gatekeeper Gatekeeper { get; }

    public GameCatalogManager Games { get; }

    /// <summary>
    /// Sets to work what needs the backend or the person. It can't be done without: whatever goes wrong is told, and then tried again.
    /// </summary>
    /// <param name="catalogs">Where the list of catalogs with more art is; null if there is none.</param>
    /// <param name="links">Brings links into the app.</param>
    /// <param name="ct">Ends with the app.</param>
    public async Task Initialize(string? catalogs, DeepLinkService links, CancellationToken ct)
    {
        var spinner = new SpinnerController(DI.Get<ViewController>());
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
        Reports.OnAppStartedFailed += _ => TellOfSilence("Start", "app_started_failed", Reports.SendStartedEvent).Forget();
        Reports.OnAppResumedFailed += _ => TellOfSilence("Resume", "app_resumed_failed", Reports.SendResumeEvent).Forget();
        await spinner.HideSpinner(ct);

        async Task<Exception?> Try()
        {
            try
            {
                await connection.Open(ct);
                // Whoever tests links types the first one now.
                if (FeatureFlags.Enabled(FeatureFlagsConstants.DeepLinkingInputTest))
                    await spinner.HideSpinner(ct);
                DI.Register(await DeepLinkingManager.Create(links, ct));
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
        AppManager.Start(Reports);
        GameLoop.Current.SayingGoodbye += Reports.SendExitedEvent;
    }

    protected override void AppPaused(bool paused)
    {
        if (paused)
        {
            Reports.SendFreezeEvent();
            return;
        }
        Reports.SendResumeEvent();
        PushMessages.Refresh();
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
        var offered = GatekeeperFeatureFlagsProvider.Create(Gatekeeper.Info.Flags);
        var chosen = await OverrideFeatureFlagsProvider.Create(offered, DI.Get<ViewController>(), ct);
        GatekeeperService.Switch(chosen.EnabledFeatureFlags);
        spinner.ShowSpinner();
    }

    /// <summary>No game waits for art from elsewhere.</summary>
    private static async Task InitRemoteContent(string? place, CancellationToken ct)
    {
        var catalogs = DI.Get<ContentCatalogs>();
        await RemoteContentLoader.LoadRemoteCatalogs(catalogs, await ContentCatalogLoader.LoadPaths(catalogs, place), ct);
    }
}
