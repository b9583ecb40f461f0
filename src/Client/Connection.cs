using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// Knows whether there is a backend to sign in to. While there is none, users play without it, and this class keeps asking.
/// It signs in the user whom this device remembers as soon as the backend answers.
/// </summary>
internal sealed class Connection(ZorvikApp app)
{
    private const int MillisecondsBetweenTries = 10_000;

    /// <summary>In seconds. People aren't told of a server that is back by then.</summary>
    private const double ShortInterruption = 3;

    private readonly Gatekeeper gatekeeper = app.Gatekeeper;
    private readonly UserManager users = app.Users;

    private Poller? asking;

    /// <summary>Whether the backend didn't answer in time when it was asked last.</summary>
    private bool isSlow;

    /// <summary>Whether users can sign in, or are signed in. A signed-in user's backend may have gone since.</summary>
    public bool IsOnline { get; private set; }

    /// <summary>The inventory of the current pass. If it couldn't be read, it is read again.</summary>
    public Inventory? Inventory { private get; set; }

    /// <summary>Tells the user why there are only games without the backend.</summary>
    public string Reason => gatekeeper switch
    {
        { IsBackendClosed: true, Info.Message: { Length: > 0 } said } => said,
        { Info.Status: ServerStatus.Maintenance } => "message.maintenance.body".Localise(),
        { Info.Status: ServerStatus.Offline } => "message.server_offline.body".Localise(),
        { Info.Message: null } when app.Backend.IsAlone => "bootstrap.opening.body".Localise(),
        { Info.IsUntrusted: true } => "bootstrap.untrusted.body".LocaliseAndFormat(app.Backend.Server),
        { Info.IsRedirected: true } => "bootstrap.redirected.body".LocaliseAndFormat(app.Backend.Server),
        _ => "bootstrap.offline.body".LocaliseAndFormat(app.Backend.Server ?? gatekeeper.Info.Message),
    };

    /// <summary>Whether the gatekeeper didn't answer when it was asked last.</summary>
    private bool IsSilent => isSlow || gatekeeper.Info.Status == ServerStatus.Undetermined;

    private bool IsReachable => users.LoggedIn || gatekeeper.Info.Status == ServerStatus.Ok;

    /// <summary>Asks where the backend is. While it is closed, it asks again, until the user chooses to play without it.</summary>
    public async Task GetApplicationInfo(SpinnerController spinner, CancellationToken ct)
    {
        do
        {
            spinner.ShowSpinner();
            await AskGatekeeper(ct);
            if (!gatekeeper.IsBackendClosed)
                return;
            await spinner.HideSpinner(ct);
        }
        while (await AskToTryAgain(ct));
    }

    /// <summary>Starts the managers that need the backend, and from now on keeps the user signed in.</summary>
    /// <param name="ct">Cancelled when the app ends.</param>
    public async Task Open(CancellationToken ct)
    {
        if (!gatekeeper.IsBackendClosed && !isSlow)
            await Patience.IsDoneSoon(AppManager.Initialize(app, ct), ct);
        NoteConnection();
        if (asking is null)
        {
            asking = new Poller(MillisecondsBetweenTries, _ => KeepSignedIn(ct));
            app.PushMessages.OnConnectionLost += () => GameLoop.Current.After(ShortInterruption, () => NoteInterruption(ct).Forget());
        }
        asking.Start();
    }

    /// <summary>Shows people in the lobby that the backend doesn't answer, for as long as that lasts. Never ends by itself.</summary>
    public async Task TellOfSilence(CancellationToken ct)
    {
        while (true)
        {
            await AsyncUtil.WaitUntil(ct, () => IsSilent);
            await using var notice = await app.Screens.Open(() => new NoConnectionView(Reason, app.Servers.WayBack), ct);
            await AsyncUtil.WaitUntil(ct, () => !IsSilent);
        }
    }

    /// <summary>Whether users can still sign in. Before a sign-in, the gatekeeper is asked again, since the backend may have gone.</summary>
    public async Task<bool> IsStillOnline(CancellationToken ct)
    {
        if (IsOnline && !users.LoggedIn)
            IsOnline = await Busy.Cover(end => Patience.IsDoneSoon(gatekeeper.Ask(), end), ct) && IsReachable;
        return IsOnline;
    }

    /// <summary>Runs while a user signs in. Ends if the backend has gone and the user chooses to play without it.</summary>
    public async Task SelectOffline(CancellationToken ct)
    {
        await BackendGone();
        while (await AskToTryAgain(ct))
        {
            await gatekeeper.Ask().WaitAsync(ct);
            await BackendGone();
        }
        IsOnline = false;

        // If a dialog is open, the user reads that first.
        Task BackendGone() => AsyncUtil.WaitUntil(ct, () => !IsReachable && !Dialog.IsShowingDialog);
    }

    /// <summary>Tells the user why there is no backend, until it is back. False if the user chooses to play without it.</summary>
    private async Task<bool> AskToTryAgain(CancellationToken ct)
    {
        var (question, playsOffline) = (new MessageFlow(new EmptyMessagePersistence()), false);
        await AsyncFlow.Branch()
            .AddBranch(end => question.Execute([GetRetryMessage()], end), answer => playsOffline = answer.HasDeepLink)
            .AddBranch(end => AsyncUtil.WaitUntil(end, () => IsReachable))
            .AddBranch(end => AsyncUtil.Repeat(AskLater, end))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return !playsOffline;
    }

    /// <summary>Asks the gatekeeper once more after a while, unless <see cref="KeepSignedIn"/> does so.</summary>
    private async Task AskLater(CancellationToken ct)
    {
        await Clock.Delay(MillisecondsBetweenTries / 1000.0, ct);
        if (asking is null)
            await AskGatekeeper(ct);
    }

    private Message GetRetryMessage()
    {
        var title = gatekeeper.Info.Status switch
        {
            ServerStatus.Maintenance => "message.maintenance.title",
            ServerStatus.Offline => "message.server_offline.title",
            _ => "bootstrap.offline.title",
        };
        return new Message(
            Message.Type.Link, Message.LocalId, title.Localise(), Reason, default, default,
            MainButton: new("btn.retry".Localise()),
            SecondaryButton: new("btn.play_offline".Localise(), new Link.Games()));
    }

    private async Task KeepSignedIn(CancellationToken ct)
    {
        var wasSilent = IsSilent;
        if (!users.LoggedIn || wasSilent || gatekeeper.IsBackendClosed)
        {
            await gatekeeper.Ask();
            isSlow = false;
        }
        if (gatekeeper.IsBackendClosed)
            return;
        await AppManager.Initialize(app, ct);
        var isBack = wasSilent && !IsSilent;
        if (!IsOnline || isBack)
            await AppManager.Refresh(app);
        if (isBack && users.LoggedIn)
            await users.UpdateProfile(ct);
        await users.KeepSignedIn(ct);
        NoteConnection();
        if (users.LoggedIn && Inventory is { Items.Count: 0 })
            await Inventory.RefreshInventoryItems(ct);
    }

    /// <summary>Asks whether the backend is still there. It may have been started anew, with more art.</summary>
    private async Task NoteInterruption(CancellationToken ct)
    {
        await AskGatekeeper(ct);
        if (!IsSilent)
            await app.Art.ReadCatalogs();
    }

    private async Task AskGatekeeper(CancellationToken ct) => isSlow = !await Patience.IsDoneSoon(gatekeeper.Ask(), ct);

    private void NoteConnection() => IsOnline |= AppManager.IsInitialized && IsReachable;
}
