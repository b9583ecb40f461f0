using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Seats;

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
    private UserServices? services;

    /// <summary>Until then, games wait to know who plays.</summary>
    private double patience = Clock.Time + LongestWait;

    /// <param name="app">Has the way to the backend, and what is needed there.</param>
    public Session(Bootstrap app)
    {
        this.app = app;
        tries = new Poller(MillisecondsBetweenTries, SignIn);
    }

    /// <summary>What this device knows of the people at an online table.</summary>
    public TableCompany Company { get; private set; } = TableCompany.None;

    private UserManager Users => app.Users;

    /// <summary>Whether it is known who plays, and with what.</summary>
    private bool IsReady => Users.LoggedIn && services is { Inventory.Items.Count: > 0 };

    /// <summary>Finds the backend, sets the managers to work, and then sees to whoever is signed in.</summary>
    public async Task Start()
    {
        try
        {
            await app.FindBackend();
        }
        catch (OperationCanceledException)
        {
            // The person would rather play without it, for as long as it is closed.
            patience = 0;
            await app.Gatekeeper.WaitUntilOpen(app.Lifetime);
        }
        await AppManager.Try(() => AppManager.Initialize(app.Lifetime));
        Users.OnUserChanged += () =>
        {
            patience = Clock.Time + LongestWait;
            if (!Users.LoggedIn)
                tries.Start();
        };
        tries.Start();
    }

    /// <summary>Null if nobody is signed in, and nobody will be soon.</summary>
    public async Task<UserServices?> FindUser(CancellationToken ct)
    {
        while (Clock.Time < patience && !IsReady)
            await Clock.NextFrame(ct);
        return Users.LoggedIn ? services : null;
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
            if (Users.LoggedIn && services is null)
                Welcome(await UserServices.Create(app.Backend.Client, Users, app.Games, app.Folder, ct));
            else if (Users.LoggedIn && !IsReady)
                await services!.Inventory.RefreshInventoryItems(ct);
        }
        finally
        {
            // If it was cancelled, the next one has begun.
            if (!ct.IsCancellationRequested)
                patience = 0;
        }
    }

    private void Welcome(UserServices user)
    {
        var (voice, network) = (DI.Get<ILiveChat>(), DI.Get<IMatchNetworkManager>());
        // A match that breaks takes the talk along.
        network.OnDisconnected += EndTalk;
        network.OnNetworkError += _ => EndTalk();
        network.OnAnyClientDisconnected += (_, _) => EndTalk();

        var people = new PeopleAtTable(DI.Get<FriendManager>(), user.Rankings);
        Company = new TableCompany(people, new SeatVoice(() => voice), (people, DI.Get<ITableLoader>()));
        services = user;

        void EndTalk()
        {
            voice.LeaveChannel();
            voice.Unload();
        }
    }
}
