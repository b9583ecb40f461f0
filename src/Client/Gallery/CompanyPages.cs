using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Client.Development;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client.Gallery;

/// <summary>The page for rooms and friends, before a backend with some people on it.</summary>
internal sealed class CompanyPages : IGalleryPages
{
    private const long Spades = 11;

    public IEnumerable<GalleryPage> Pages =>
    [
        new("company/alone", _ => Show((_, _) => Task.CompletedTask)),
        new("company/friends", _ => Show(async (me, others) =>
        {
            await Befriend(me, others[0]);
            await Befriend(me, others[1]);
            await others[2].Call(UserApi.SendFriendRequest.With(await Id(others[2]), await Id(me)));
            await me.Call(UserApi.SendFriendRequest.With(await Id(me), await Id(others[3])));
            var room = await others[0].Call(
                RoomApi.CreateRoom.With(new() { GameId = Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }));
            await others[0].Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = await Id(me) }));
        })),
        new("company/host", async _ =>
        {
            ApiClient[] people = [];
            await Show(async (me, others) =>
            {
                people = others;
                await Befriend(me, others[0]);
                await Befriend(me, others[1]);
            });
            await Press("Open a room");
            await Press("Invite");
            await Press("Invite");
            var guest = await Id(people[0]);
            var invite = (await people[0].Call(UserApi.GetUserRoomInvitesInbox.With(guest))).Invite![0];
            await people[0].Call(RoomApi.JoinRoom.With(invite.Room!.RoomId, new() { AccessToken = invite.AccessToken }));
            await people[0].Call(RoomApi.UserIsReadyToStartGame.With(invite.Room.RoomId, new() { Flag = true }));
            await Press("Computer");
        }),
        new("company/waiting", async _ =>
        {
            await Show((_, _) => Task.CompletedTask, new Busy());
            await Press("Play with strangers");
        }),
        new("company/stranger", async _ =>
        {
            await Show((_, others) => others[0].Call(LobbyApi.JoinLobby.With(Spades, new())));
            await Press("Play with strangers");
        }),
    ];

    private static async Task Show(Func<ApiClient, ApiClient[], Task> prepare, DelegatingHandler? network = null)
    {
        var folder = Directory.CreateTempSubdirectory("gallery-").FullName;
        var backend = new InProcess(new ZorvikService(
            new ServiceSettings(folder) { GameServer = "games:gallery", VoicePort = 7778 }));
        network?.InnerHandler = backend;
        var web = new Web((HttpMessageHandler?)network ?? backend);
        var me = await SignUp(web, "Rowan");
        await prepare(me, [await SignUp(web, "Marlowe"), await SignUp(web, "Odette"), await SignUp(web, "Tariq"), await SignUp(web, "Ingrid")]);

        var app = new Bootstrap(
            new Preferences(), folder, new BackendAccess(me, me, (_, _, ct) => AsyncUtil.Infinite(ct), web));
        Services.Register(new Preferences(), app);
        await AppManager.Initialize(CancellationToken.None);
        await app.Users.Login(new(null, null, me.Configuration.AccessToken, me.Configuration.RefreshToken), CancellationToken.None);
        CompanyView.Show(CancellationToken.None).Forget();
        await Clock.FrameDelay(0.5);
    }

    private static async Task<ApiClient> SignUp(Web web, string name)
    {
        var app = new ApiClient(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, web);
        var tokens = await app.Call(AuthApi.AuthGuestSignup);
        (app.Configuration.AccessToken, app.Configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        await app.Call(UserApi.SetUserDisplayName.With(await Id(app), new() { DisplayName = name }));
        return app;
    }

    private static async Task<long> Id(ApiClient app) => (await app.Call(UserApi.GetCurrentUser)).UserId;

    private static async Task Befriend(ApiClient one, ApiClient other)
    {
        var (me, friend) = (await Id(one), await Id(other));
        await one.Call(UserApi.SendFriendRequest.With(me, friend));
        await other.Call(UserApi.RespondFriendRequest.With(friend, me, new() { Rsvp = true }));
    }

    private static Task Press(string button)
    {
        GameLoop.Current.Scene.Root.FindAll<Button>().First(one => one.IsActive && one.Object.Name == button).Click();
        return Clock.FrameDelay(0.2);
    }

    /// <summary>Has no seat for anybody yet.</summary>
    private sealed class Busy : DelegatingHandler
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            if (request.RequestUri!.AbsolutePath.Contains("/lobby/"))
                await Clock.Delay(60, cancellationToken);
            return await base.SendAsync(request, cancellationToken);
        }
    }
}
