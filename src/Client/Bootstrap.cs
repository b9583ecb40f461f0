using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using static Tavorin.Zorvik.App.Services.ApplicationInfo;

namespace Tavorin.Zorvik.Client;

/// <summary>What runs beside the screens from the first frame to the last. It also tells the backend how the app is doing.</summary>
internal sealed class Bootstrap : Component
{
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
        // On another thread, compiling included.
        Gatekeeper = new Gatekeeper(() => Task.Run(() => GatekeeperService.Get(backend.Gatekeeper)), client.Configuration, Users);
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

    /// <summary>Asks where the backend is and whether it is open.</summary>
    /// <exception cref="OperationCanceledException">It is closed, and the person would rather play without it.</exception>
    public async Task FindBackend()
    {
        await Gatekeeper.Ask();
        while (Gatekeeper.IsBackendClosed)
        {
            if (!await AskToTryAgain(Lifetime))
                throw new OperationCanceledException();
            await Gatekeeper.Ask();
        }
    }

    /// <summary>Says why there is no backend. Answers false if the person would rather play without it.</summary>
    public async Task<bool> AskToTryAgain(CancellationToken ct)
    {
        var (title, text) = Gatekeeper.Info.Status switch
        {
            ServerStatus.Maintenance => ("message.maintenance.title", "message.maintenance.body"),
            ServerStatus.Offline => ("message.server_offline.title", "message.server_offline.body"),
            _ => ("serviceexception.connection_error.title", "serviceexception.connection_error.message"),
        };
        var message = Gatekeeper is { IsBackendClosed: true, Info.Message: { Length: > 0 } reason } ? reason : text.Localise();
        var answer = await Dialog.ShowYesNoMessage(
            title.Localise(), message, "btn.retry".Localise(), "btn.play_offline".Localise(), ct);
        return answer.Yes;
    }

    protected override void Created()
    {
        // Until the gatekeeper has said whether anybody wants to read it.
        TaggedEngineLogger.Enabled = true;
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
}
