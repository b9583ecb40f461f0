using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Gallery;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Tests of the lobby's screens, with a real backend on which there are other users, too.</summary>
public abstract class LobbyTest : LoopTest
{
    private protected Network Network { get; init; } = new() { Delay = 0.01 };

    private protected Preferences Preferences { get; } = new();

    /// <summary>What the gatekeeper answers.</summary>
    private protected ApplicationInfo Info { get; set; } =
        new(ApplicationInfo.ServerStatus.Ok, null, null, null) { Host = Samples.GenerousHost };

    /// <summary>The app that the journeys get.</summary>
    private protected AppPass App { get; private set; } = null!;

    private protected UserManager Users => App.Users;

    private protected LandingView Header { get; private set; } = null!;

    /// <summary>Starts the app, and signs a new user in.</summary>
    /// <param name="name">The name that others see.</param>
    /// <param name="isGuest">Whether the user is a guest.</param>
    /// <param name="server">The address of the server; null for an app without one.</param>
    private protected void Start(string name, bool isGuest = true, string? server = InProcess.Server)
    {
        Loop.Scene.Root.Size = new(1280, 720);
        LobbyContent.Register();
        var client = SignUp(name, isGuest);
        var backend = new BackendAccess(client, () => Task.FromResult(Info), (_, _, ct) => AsyncUtil.Infinite(ct), new Web(Network), server);
        App = new AppPass(new ZorvikApp(backend, Preferences, Directory.CreateTempSubdirectory("lobby-").FullName));
        Run(AppManager.Initialize(App, default));
        Run(Users.Login(new(null, null, client.Configuration.AccessToken, client.Configuration.RefreshToken), default));
        Header = Open<LandingView>();
    }

    /// <summary>Makes a new user on another device.</summary>
    private protected ApiClient SignUp(string name, bool isGuest = false)
    {
        var app = Network.App(Loop.RunUntilEnd(isGuest ? Network.App().Call(AuthApi.AuthGuestSignup) : Network.SignUp()));
        Run(app.Call(UserApi.SetUserDisplayName.With(Id(app), new() { DisplayName = name })));
        return app;
    }

    private protected long Id(ApiClient app) => Loop.RunUntilEnd(app.Call(UserApi.GetCurrentUser)).UserId;

    /// <summary>A new friend invites the user to a game of Spades, and waits in this room.</summary>
    private protected (ApiClient Friend, long RoomId) BeInvitedBy(string name)
    {
        var (friend, me) = (SignUp(name), Users.UserProfile!.UserId);
        Run(friend.Call(UserApi.SendFriendRequest.With(Id(friend), me)));
        Run(App.Friends.UpdateAll(default));
        Run(App.Friends.RespondFriendRequest(App.Friends.FriendInviteInbox[0], accept: true));
        var room = Loop.RunUntilEnd(friend.Call(
            RoomApi.CreateRoom.With(new() { GameId = 11, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 })));
        Run(friend.Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = me })));
        Run(App.Invitations.UpdateRoomInviteInbox());
        Loop.Step(1);
        return (friend, room.RoomId);
    }

    private protected void Run(Task task) => Loop.RunUntilEnd(task);

    private protected T Open<T>()
        where T : Screen, new() => Loop.RunUntilEnd(App.Screens.Open(() => new T(), default));

    private protected void Escape() => Type(Key.Escape);

    /// <summary>Presses a key, and waits a second until the screens are at rest.</summary>
    private protected void Type(Key key)
    {
        Loop.Keys.Press(key);
        Loop.Keys.Release(key);
        Loop.Step(1);
    }

    /// <summary>The filled form for a new account.</summary>
    private protected static UserSignupData Form(string email, string password) =>
        new(email, password, null, null, null, null, MarketingMails: false, Referral: null);
}
