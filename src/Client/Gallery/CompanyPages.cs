/*
 * Lists gallery pages of CompanyView in several states of friendship, rooms and waiting. Show
 * signs up Rowan and four others on a new sample backend, lets the page prepare the data through
 * their clients, and only then starts the app and opens the view. Pages that go further click the
 * app's own buttons through Press, and act for the other people by calling the backend directly.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Client.Development;
using static Tavorin.Zorvik.Client.Gallery.SampleBackend;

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
            // One request comes in from others[2] and one goes out to others[3]. Neither is
            // answered here, so the page has both directions to show.
            await others[2].Call(UserApi.SendFriendRequest.With(await Id(others[2]), await Id(me)));
            await me.Call(UserApi.SendFriendRequest.With(await Id(me), await Id(others[3])));
            var room = await others[0].Call(
                RoomApi.CreateRoom.With(new() { GameId = Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }));
            await others[0].Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = await Id(me) }));
        })),
        new("company/host", async _ =>
        {
            // Show hands the other people only to its callback, so they are kept here for the
            // calls that one of them makes once the app is running.
            ApiClient[] people = [];
            await Show(async (me, others) =>
            {
                people = others;
                await Befriend(me, others[0]);
                await Befriend(me, others[1]);
            });
            await Press("Open a room");
            await Press("Invite");
            // Press takes the first active button of that name, so this reaches another one only
            // if the button before it is no longer active.
            await Press("Invite");
            var guest = await Id(people[0]);
            // The invitation has to be in the inbox by now, or taking the first one fails. Its
            // room and access token are what joining needs.
            var invite = (await people[0].Call(UserApi.GetUserRoomInvitesInbox.With(guest))).Invite![0];
            await people[0].Call(RoomApi.JoinRoom.With(invite.Room!.RoomId, new() { AccessToken = invite.AccessToken }));
            await people[0].Call(RoomApi.UserIsReadyToStartGame.With(invite.Room.RoomId, new() { Flag = true }));
            await Press("Computer");
        }),
        new("company/waiting", async _ =>
        {
            // The handler holds back the calls to the lobby, so the search for strangers stays
            // open long enough to be seen.
            await Show((_, _) => Task.CompletedTask, new Busy());
            await Press("Play with strangers");
        }),
        new("company/stranger", async _ =>
        {
            // The other person joins the lobby before the app starts, so somebody is there already
            // when the button is pressed.
            await Show((_, others) => others[0].Call(LobbyApi.JoinLobby.With(Spades, new())));
            await Press("Play with strangers");
        }),
    ];

    private static async Task Show(Func<ApiClient, ApiClient[], Task> prepare, DelegatingHandler? network = null)
    {
        var backend = new SampleBackend(network);
        var me = await backend.SignUp("Rowan");
        await prepare(me,
            [await backend.SignUp("Marlowe"), await backend.SignUp("Odette"), await backend.SignUp("Tariq"), await backend.SignUp("Ingrid")]);
        await backend.Start(me);
        CompanyView.Show(CancellationToken.None).Forget();
        await Clock.FrameDelay(0.5);
    }

    /// <summary>
    /// Fails if no active button has that name, so a page has to have shown it by then. The delay
    /// lets the click take effect before the next step.
    /// </summary>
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
            // Only lobby calls wait, so signing up and starting stay quick. If the call is
            // cancelled during the wait, it ends there and is never sent on.
            if (request.RequestUri!.AbsolutePath.Contains("/lobby/"))
                await Clock.Delay(60, cancellationToken);
            return await base.SendAsync(request, cancellationToken);
        }
    }
}
