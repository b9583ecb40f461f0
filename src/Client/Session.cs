using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// Sees to it that somebody is signed in: whoever was at the last start, or else this device's guest, whom the first start makes. No game
/// waits for that. Who can't be signed in for want of a connection will be as soon as there is one.
/// </summary>
internal sealed class Session
{
    private const int MillisecondsBetweenTries = 30_000;

    /// <summary>For how long after its beginning a sign-in is worth waiting for, in seconds.</summary>
    private const double LongestWait = 3;

    private readonly Bootstrap app;
    private readonly Poller tries;

    /// <summary>Until then, games wait to know who plays.</summary>
    private double patience = Clock.Time + LongestWait;

    /// <param name="app">Has the way to the backend, and what is needed there.</param>
    public Session(Bootstrap app)
    {
        this.app = app;
        tries = new Poller(MillisecondsBetweenTries, SignIn);
    }

    private UserManager Users => app.Users;

    /// <summary>Whether it is known who plays, and with what.</summary>
    private bool IsReady => Users.LoggedIn && DI.Get<Inventory>().Items.Count > 0;

    /// <summary>Finds the backend, sets the managers to work, and then sees to whoever is signed in.</summary>
    public async Task Start()
    {
        try
        {
            await app.FindBackend();
        }
        catch (OperationCanceledException)
        {
            // The person would rather play without it.
            patience = 0;
            return;
        }
        await AppManager.Try(() => AppManager.Initialize(app.Lifetime));
        EndTalksWithTheirMatch();
        Users.OnUserChanged += () =>
        {
            patience = Clock.Time + LongestWait;
            if (!Users.LoggedIn)
                tries.Start();
        };
        tries.Start();
    }

    /// <summary>Opens all that belongs to whoever is signed in, until the scope ends.</summary>
    public void Open(Scope scope)
    {
        UserServices.Register(scope);
        if (!Users.LoggedIn)
            return;
        patience = Clock.Time + LongestWait;
        AppManager.Try(() => DI.Get<Inventory>().RefreshInventoryItems(CancellationToken.None)).Forget();
    }

    /// <inheritdoc cref="App.Managers.FindUser"/>
    public async Task<bool> FindUser(CancellationToken ct)
    {
        while (Clock.Time < patience && !IsReady)
            await Clock.NextFrame(ct);
        return Users.LoggedIn;
    }

    private async Task SignIn(CancellationToken ct)
    {
        // If somebody has signed out, everybody else hears of that first.
        await Clock.NextFrame(ct);
        patience = Clock.Time + LongestWait;
        try
        {
            if (!Users.LoggedIn)
                await AppManager.Refresh();
            await Users.KeepSignedIn(ct);
            if (Users.LoggedIn && !IsReady)
                await DI.Get<Inventory>().RefreshInventoryItems(ct);
        }
        finally
        {
            // If it was cancelled, the next one has begun.
            if (!ct.IsCancellationRequested)
                patience = 0;
        }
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
