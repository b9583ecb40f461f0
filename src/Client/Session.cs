using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// Finds the backend at the start of the app, and whoever was signed in when it ended. Who can't be reached for want of a connection will
/// be as soon as there is one; until then people play without a backend.
/// </summary>
internal sealed class Session
{
    private const int MillisecondsBetweenTries = 30_000;

    /// <summary>For how long people look at an empty window while a slow backend answers, in seconds.</summary>
    private const double LongestStart = 6;

    /// <summary>For how long a game waits to know what its player has put on, in seconds.</summary>
    private const double LongestWait = 3;

    private readonly Bootstrap app;
    private readonly Poller tries;
    private readonly Signal known = new();
    private Signal connected = new();
    private double patience;

    /// <param name="app">Has the way to the backend, and what is needed there.</param>
    public Session(Bootstrap app)
    {
        this.app = app;
        tries = new Poller(MillisecondsBetweenTries, KeepSignedIn);
    }

    private UserManager Users => app.Users;

    private bool IsReachable => Users.LoggedIn || app.Gatekeeper.Info.Status == ApplicationInfo.ServerStatus.Ok;

    private bool IsReady => DI.Get<Inventory>().Items.Count > 0;

    /// <summary>Finds the backend, sets the managers to work, and signs in whom this device remembers.</summary>
    public async Task Start()
    {
        try
        {
            await app.FindBackend();
        }
        catch (OperationCanceledException)
        {
            // The person would rather play without it, for as long as it is closed.
            known.Set();
            await app.Gatekeeper.WaitUntilOpen(app.Lifetime);
        }
        await AppManager.Try(() => AppManager.Initialize(app.Lifetime));
        EndTalksWithTheirMatch();
        SilentTable.Watch(DI.Get<IMatchNetworkManager>(), DI.Get<RoomManager>(), app.Backend.Client);
        NoteConnection();
        known.Set();
        tries.Start();
    }

    /// <summary>Waits until it is known whether there is a backend, and who is signed in. A slow one counts as none for the time being.</summary>
    public Task SelectKnown(CancellationToken ct) =>
        AsyncFlow.Branch().AddBranch(known.Wait).AddBranch(end => Clock.Delay(LongestStart, end)).Await(ct);

    /// <summary>Whether people can sign in, or are. The backend may have gone since somebody did.</summary>
    public async Task<bool> IsConnected(CancellationToken ct)
    {
        if (!connected.IsSet || Users.LoggedIn)
            return connected.IsSet;
        var hasAnswered = false;
        await AsyncFlow.Branch()
            .AddBranch(app.Gatekeeper.Ask().WaitAsync, () => hasAnswered = true)
            .AddBranch(end => Clock.Delay(LongestStart, end))
            .Await(ct);
        if (!hasAnswered || !IsReachable)
            connected = new Signal();
        return connected.IsSet;
    }

    /// <summary>Waits until people can sign in.</summary>
    public Task SelectConnected(CancellationToken ct) => connected.Wait(ct);

    /// <summary>For whoever is about to sign in. Ends if the backend has gone, and they would rather play without it.</summary>
    public async Task SelectOffline(CancellationToken ct)
    {
        await AsyncUtil.WaitUntil(ct, () => !IsReachable);
        while (await app.AskToTryAgain(ct))
        {
            await app.Gatekeeper.Ask().WaitAsync(ct);
            await AsyncUtil.WaitUntil(ct, () => !IsReachable);
        }
        connected = new Signal();
    }

    /// <summary>Opens all that belongs to whoever is signed in, until the scope ends.</summary>
    public void Open(Scope scope)
    {
        UserServices.Register(scope);
        patience = Clock.Time + LongestWait;
        if (Users.LoggedIn)
            AppManager.Try(() => DI.Get<Inventory>().RefreshInventoryItems(CancellationToken.None)).Forget();
    }

    /// <inheritdoc cref="App.Managers.FindUser"/>
    public async Task<bool> FindUser(CancellationToken ct)
    {
        while (Clock.Time < patience && Users.LoggedIn && !IsReady)
            await Clock.NextFrame(ct);
        return Users.LoggedIn;
    }

    private async Task KeepSignedIn(CancellationToken ct)
    {
        if (!Users.LoggedIn || app.Gatekeeper.Info.Status != ApplicationInfo.ServerStatus.Ok)
            await app.Gatekeeper.Ask();
        if (!connected.IsSet)
            await AppManager.Refresh();
        await Users.KeepSignedIn(ct);
        NoteConnection();
        if (Users.LoggedIn && !IsReady)
            await DI.Get<Inventory>().RefreshInventoryItems(ct);
    }

    private void NoteConnection()
    {
        if (IsReachable)
            connected.Set();
    }

    private static void EndTalksWithTheirMatch()
    {
        var (voice, network) = (DI.Get<ILiveChat>(), DI.Get<IMatchNetworkManager>());
        network.OnDisconnected += EndTalk;
        network.OnNetworkError += _ => EndTalk();
        network.OnAnyClientDisconnected += (_, _) => EndTalk();

        void EndTalk()
        {
            voice.LeaveChannel();
            voice.Unload();
        }
    }
}
