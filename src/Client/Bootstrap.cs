using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using static Tavorin.Zorvik.App.Services.ApplicationInfo;

namespace Tavorin.Zorvik.Client;

/// <summary>What runs beside the screens from the first frame to the last. It also tells the backend how the app is doing.</summary>
internal sealed class Bootstrap : Component
{
    public Bootstrap(Preferences preferences, BackendAccess backend)
    {
        Backend = backend;
        PushMessages = new PushMessagingManager(preferences, backend.Events);
        Updates = new UpdateService(backend.Client);
        Reports = new AppServices(backend.Client, () => User, () => PushMessages.PushToken) { Updates = Updates };
    }

    public BackendAccess Backend { get; }

    public PushMessagingManager PushMessages { get; }

    public UpdateService Updates { get; }

    public AppServices Reports { get; }

    /// <summary>What the gatekeeper said last.</summary>
    public ApplicationInfo Info { get; private set; } = new(ServerStatus.Undetermined, Message: null, BasePath: null, Flags: null);

    /// <summary>Who is signed in.</summary>
    public UserProfileData? User { get; set; }

    /// <summary>
    /// Asks where the backend is and whether it is open, and begins to listen to it. No game has to wait for that.
    /// </summary>
    /// <exception cref="OperationCanceledException">It is closed, and the person would rather play without it.</exception>
    public async Task FindBackend()
    {
        while (true)
        {
            // On another thread, compiling included.
            Info = await Task.Run(() => GatekeeperService.Get(Backend.Gatekeeper));
            GatekeeperService.Follow(Info, Backend.Client.Configuration);
            if (Info.Status is not (ServerStatus.Maintenance or ServerStatus.Offline))
                break;
            if (!await AskToTryAgain())
                throw new OperationCanceledException();
        }
        Updates.Initialize(Lifetime);
        await PushMessages.Initialize(Lifetime);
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

    private async Task<bool> AskToTryAgain()
    {
        var reason = Info.Status == ServerStatus.Maintenance ? "message.maintenance" : "message.server_offline";
        var answer = await Dialog.ShowYesNoMessage(
            $"{reason}.title".Localise(), Info.Message is { Length: > 0 } message ? message : $"{reason}.body".Localise(),
            "btn.retry".Localise(), "btn.play_offline".Localise(), Lifetime);
        return answer.Yes;
    }
}
