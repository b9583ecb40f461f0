using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.LiveChat;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// Sees to it that somebody is signed in: whoever was at the last start, or else this device's guest, whom the first start makes. No game
/// waits for that. Who can't be signed in for want of a connection will be as soon as there is one.
/// </summary>
internal sealed class Session
{
    private const int MillisecondsBetweenTries = 30_000;

    /// <summary>How long a game waits to know who plays, in seconds.</summary>
    private const double LongestWait = 2;

    private readonly ApiClient backend;
    private readonly AppServices reports;
    private readonly Poller tries;
    private bool isSigningIn = true;

    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="server">Scheme, host and port of a server; null for the backend within the app.</param>
    public Session(string folder, string? server)
    {
        backend = Connect(folder, server);
        Users = new UserManager(backend, folder, server) { SignLegal = SignLegal };
        reports = new AppServices(backend, () => Users.UserProfile, () => null);
        Users.Reports = reports;
        tries = new Poller(MillisecondsBetweenTries, SignIn);
    }

    public UserManager Users { get; }

    public async Task Start()
    {
        AppManager.Start(reports);
        GameLoop.Current.SayingGoodbye += reports.SendExitedEvent;

        // The first picture goes first. The first request makes the backend, and compiles much: on another thread.
        await Clock.NextFrame();
        await Clock.NextFrame();
        await Task.Run(() => GatekeeperService.Get(backend));

        DI.Register(backend);
        await AppManager.Initialize(backend, Users, reports, new EmptyLiveChat(), () => null, CancellationToken.None);
        Users.OnUserChanged += () =>
        {
            if (!Users.LoggedIn)
                tries.Start();
        };
        tries.Start();
    }

    /// <summary>Null if nobody is signed in, and nobody will be soon.</summary>
    public async Task<LocalPlayer?> FindPlayer(CancellationToken ct)
    {
        for (var end = Clock.Time + LongestWait; isSigningIn && !Users.LoggedIn && Clock.Time < end;)
            await Clock.NextFrame(ct);
        return Users.UserProfile is { } user ? PlayerOf(user) : null;
    }

    private static ApiClient Connect(string folder, string? server)
    {
        HttpMessageHandler way = server is null
            ? new InProcess(new Lazy<ZorvikService>(() => new ZorvikService(new ServiceSettings(Path.Combine(folder, "backend")))))
            : new SocketsHttpHandler();
        return new ApiClient(
            new Configuration { BasePath = new ZorvikRemoteConfig(server ?? InProcess.Server).BasePath }, new Web(new OtherThread(way)));
    }

    private async Task SignIn(CancellationToken ct)
    {
        // Whoever has just signed out may be about to sign in as somebody else.
        await Clock.NextFrame(ct);
        if (Users.LoggedIn)
            return;
        isSigningIn = true;
        try
        {
            // A user who only can't be reached stays the one who is wanted here.
            if (await Users.LoginAgain() is null or ApiException && !Users.LoggedIn)
                await Users.LoginGuest(ct);
        }
        finally
        {
            isSigningIn = false;
        }
    }

    private async Task SignLegal(long userId)
    {
        await backend.Call(LegalApi.LegalSignEula.With(userId));
        await backend.Call(LegalApi.LegalSignPrivacy.With(userId));
    }

    private static LocalPlayer PlayerOf(UserProfileData user) => new(
        $"{user.UserId}",
        new AvatarData(user.DisplayName ?? "", user.UserHash ?? "", user.IsGuest, Position: 1, Worn(user, InventoryItemType.Avatar)),
        new GameCosmeticData(
            Worn(user, InventoryItemType.CardFront), Worn(user, InventoryItemType.CardBack), Worn(user, InventoryItemType.Table)));

    private static UserInventoryItemData? Worn(UserProfileData user, InventoryItemType type) =>
        user.UserInventoryItems.FirstOrDefault(item => item.IsEquiped && item.InventoryItem?.Type == type);
}
