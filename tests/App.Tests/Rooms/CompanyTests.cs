/*
 * Runs the apps of several users against one backend and checks that friends, invitations and
 * rooms end up the same on each side. A test signs users up, calls the managers of their apps
 * through Wait, which turns the loop until a task ends, and then lets time pass with Loop.Step. An
 * app hears of another user's action either from an event, if backend.Push was called for it, or
 * from its own reading at intervals. So the length of a step belongs to the check: 0.6 seconds are
 * enough with events, 5.1 for a reading of the room and 15.1 for one of the friends.
 */
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>Several users on one backend, each with an app.</summary>
public sealed class CompanyTests : LoopTest
{
    private static readonly GamesData Spades = new(11, "SPADES", 4);

    private readonly Network backend = new() { Delay = 0.01 };

    /// <summary>
    /// Both apps get events here, so each change must have reached the other side within 0.6
    /// seconds, long before a reading at intervals would bring it.
    /// </summary>
    [Fact]
    public void Two_people_find_each_other_and_share_a_room()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        foreach (var app in new[] { ann, ben })
        {
            Wait(backend.Push(app));
            app.Start();
        }
        Loop.Step(1);

        // The space and the number sign in front of the hash are there on purpose, since the
        // search has to strip them.
        var (found, _) = Wait(ann.Friends.FindOtherUserNotSelf($" #{ben.Hash}"));
        // Null means that the request went through. A refusal comes back as an object with a
        // Message, as with the invitation without a room further down.
        Assert.Null(Wait(ann.Friends.InviteFriend(found!)));
        Loop.Step(0.6);
        Assert.True(ann.Friends.IsInvitePending(ben.Id));
        Assert.Null(Wait(ben.Friends.RespondFriendRequest(Assert.Single(ben.Friends.FriendInviteInbox), accept: true)));
        Loop.Step(0.6);
        Assert.Equal(ben.Id, Assert.Single(ann.Friends.FriendList).UserId);
        Assert.Empty(ann.Friends.FriendInviteList);
        Assert.Empty(ben.Friends.FriendInviteList);

        Wait(ann.Rooms.StartPrivateRoom(Spades));
        // The hash goes in as capitals, so the look-up among the friends has to ignore case;
        // otherwise GetFriend would find nobody.
        Assert.Null(Wait(ann.Rooms.InviteFriend(ann.Friends.GetFriend(ben.Hash.ToUpperInvariant())!)));
        Loop.Step(0.6);
        Assert.NotNull(ann.Invitations.GetFromRoomInviteOutbox(ben.Id, ann.Rooms.RoomDto!.RoomId));
        Wait(ben.Rooms.JoinPrivateRoom(Assert.Single(ben.Invitations.RoomInviteInbox)));
        Loop.Step(0.6);
        // Seats describes a room as text: the number of each seat with "not" or "ready", then a
        // plus sign and the number of bots, if there are some.
        Assert.Equal(("1:not 2:not", "1:not 2:not"), (ann.Seats, ben.Seats));
        Assert.Empty(ben.Invitations.RoomInviteInbox);
        Assert.Empty(ann.Invitations.RoomInviteOutbox);

        // A user who changes the room is shown it once, with the backend's answer.
        ann.Seen.Clear();
        Wait(ann.Rooms.AddBot());
        Assert.Equal(["1:not 2:not +1"], ann.Seen);
        Loop.Step(0.6);
        Assert.Equal("1:not 2:not +1", ben.Seats);
        Wait(ann.Rooms.RemoveBot(ann.Rooms.RoomDto.Players.Bots[0]));
        // Two people are in the room, so filling it adds two bots to make four players, which
        // gives the "+2" below.
        Wait(ann.Rooms.FillWithBots());
        Wait(ben.Rooms.PlayerSetReady());
        Loop.Step(0.6);
        Assert.Equal("1:not 2:ready +2", ann.Seats);

        var match = Wait(ann.Rooms.GetClientData(isHost: true, CancellationToken.None));
        Assert.Equal(("localhost", 7777, "1", true), (match.RoomData.NetworkAddress, match.RoomData.Port, match.UserData.TeamID, match.UserData.IsHost));
        // The order counts too: the people come first as they joined, then the bots, and the
        // positions 1 to 4 follow the same order.
        Assert.Equal([$"{ann.Id}", $"{ben.Id}", .. match.BotsData.Select(bot => bot.UserID)], match.AvatarDatas.Keys);
        Assert.Equal([1, 2, 3, 4], match.AvatarDatas.Values.Select(player => player.Position));
        Assert.All(match.AvatarDatas.Values, player => Assert.NotNull(player.Avatar?.InventoryItem?.RemoteContentId));
        Assert.All(match.GameCosmeticDatas.Values, items => Assert.NotNull(items.Back));

        Wait(ben.Rooms.PlayerSetNotReady());
        // Ben joined second, so he is at index 1. No step follows, because Ann's own app has to
        // show the change as soon as her request ends.
        Wait(ann.Rooms.KickPlayer(ann.Rooms.RoomDto.Players.Joined[1]));
        Assert.Equal("1:not +2", ann.Seats);

        Wait(ann.Rooms.CleanUp());
        Assert.Null(Wait(ann.Friends.RemoveFriend(found!)));
        Assert.Empty(ann.Friends.FriendList);
        Assert.Empty(ann.Errors.Concat(ben.Errors));
    }

    /// <summary>
    /// Backend.Push is not called here, so the apps learn of each other only by reading. The steps
    /// are a little longer than the intervals, 15.1 for 15 seconds and 5.1 for 5, so that one
    /// reading surely falls into each.
    /// </summary>
    [Fact]
    public void Without_events_everything_comes_a_little_later()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        ann.Start();
        ben.Start();
        Wait(ann.Friends.InviteFriend(ben.Id));
        Loop.Step(15.1);
        Wait(ben.Friends.RespondFriendRequest(Assert.Single(ben.Friends.FriendInviteInbox), accept: true));
        Wait(ann.Rooms.StartPrivateRoom(Spades));
        // Ben has only just accepted, and Ann's app may not have read her friends since then. So
        // the user comes from a search on the backend and not from her own list.
        Wait(ann.Rooms.InviteFriend(Wait(ann.Friends.FindOtherUser(ben.Hash)).User!));
        Loop.Step(15.1);
        Wait(ben.Rooms.JoinPrivateRoom(Assert.Single(ben.Invitations.RoomInviteInbox)));
        Loop.Step(5.1);
        Assert.Equal("1:not 2:not", ann.Seats);

        // While the user sits in a room, the app only reads this room.
        ann.Rooms.StopUpdatingRoom();
        ben.Friends.StartUpdatingFriendList();
        backend.Requests.Clear();
        ben.Rooms.StartUpdatingRoom();
        for (var reading = 1; reading <= 4; reading++)
        {
            // The first reading comes at once and the others 5 seconds apart, so after 0.1, 5.1,
            // 10.1 and 15.1 seconds there must be 1, 2, 3 and 4 requests. The last of these lies
            // beyond the 15 seconds after which friends would be read, so such a reading would
            // show up here.
            Loop.Step(reading == 1 ? 0.1 : 5);
            Assert.Equal(Enumerable.Repeat($"GET /room/{ben.Rooms.RoomDto!.RoomId}", reading), backend.Requests);
        }
    }

    /// <summary>
    /// With events, Ben's list loses Ann within 0.6 seconds. Without them it still shows her then,
    /// and only the next reading corrects it. The end is the same in both cases: no friend, and one
    /// new request in the inbox.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_friend_who_has_ended_the_friendship_disappears_with_the_next_request(bool hasEvents)
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        if (hasEvents)
            Wait(backend.Push(ben));
        ben.Start();
        Wait(ann.Friends.InviteFriend(ben.Id));
        // Ann's request is still open, so Ben's request to her counts as a yes and makes them
        // friends at once.
        Wait(ben.Friends.InviteFriend(ann.Id));
        Assert.Equal(ann.Id, Assert.Single(ben.Friends.FriendList).UserId);

        Wait(ann.Friends.RemoveFriend(Wait(ann.Friends.FindOtherUser(ben.Hash)).User!));
        Loop.Step(0.6);
        Assert.Equal(!hasEvents, ben.Friends.FriendList.Any());
        Wait(ann.Friends.InviteFriend(ben.Id));
        Loop.Step(15.1);
        Assert.Empty(ben.Friends.FriendList);
        Assert.Single(ben.Friends.FriendInviteInbox);
    }

    /// <summary>
    /// Neither app is started nor gets events. Joining a room is enough to begin the reading every
    /// 5 seconds, through which Ann sees Ben come and go.
    /// </summary>
    [Fact]
    public void Strangers_meet_in_the_lobby()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        Wait(ann.Rooms.JoinPublicRoom(Spades));
        Wait(ben.Rooms.JoinPublicRoom(Spades));
        Loop.Step(5.1);
        Assert.Equal(("1:not 2:not", "1:not 2:not"), (ann.Seats, ben.Seats));
        Assert.Equal(0, ann.Voice.Joined);

        Wait(ben.Rooms.CleanUp());
        Assert.False(ben.Rooms.IsInRoom);
        Loop.Step(5.1);
        Assert.Equal("1:not", ann.Seats);
    }

    /// <summary>
    /// Both devices are signed in as the same user, but only the desk has joined. The laptop shows
    /// no room, so its cleaning up must not give away the user's seat.
    /// </summary>
    [Fact]
    public void Closing_the_app_on_one_device_keeps_the_seat_of_the_other()
    {
        var desk = SignUp("desk");
        var laptop = Wait(backend.Second(desk, "laptop"));
        Wait(backend.Push(laptop));
        Wait(desk.Rooms.JoinPublicRoom(Spades));
        Loop.Step(1);
        Assert.Equal(("1:not", null), (desk.Seats, laptop.Seats));
        Wait(laptop.Rooms.CleanUp());
        // Six seconds are longer than the interval of 5 at which a room is read, so the desk would
        // have noticed a lost seat by now.
        Loop.Step(6);
        Assert.Equal("1:not", desk.Seats);
    }

    [Fact]
    public void Signing_out_leaves_the_room()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        Wait(ann.Rooms.JoinPublicRoom(Spades));
        Wait(ben.Rooms.JoinPublicRoom(Spades));
        Wait(ann.Users.Logout());
        Loop.Step(6);
        // Ben keeps seat 2 after Ann has left seat 1; those who stay do not move up.
        Assert.Equal("2:not", ben.Seats);
    }

    /// <summary>
    /// Both users sit in a room, where the apps do not read the friends on their own. So what Ben
    /// sees within a second of Ann's request comes from the event.
    /// </summary>
    [Fact]
    public void Two_players_who_send_each_other_requests_are_friends_on_both_devices()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        foreach (var app in new[] { ann, ben })
        {
            app.Start();
            Wait(app.Rooms.JoinPublicRoom(Spades));
        }
        // Only Ben's app receives events.
        Wait(backend.Push(ben));
        Wait(ann.Friends.InviteFriend(ben.Id));
        Loop.Step(1);
        Assert.Single(ben.Friends.FriendInviteInbox);
        Wait(ben.Friends.InviteFriend(ann.Id));
        Loop.Step(1);
        Assert.Equal((0, true), (ben.Friends.FriendInviteInbox.Count, ben.Friends.IsInFriendsList(ann.Hash)));
    }

    [Fact]
    public void An_invitation_can_be_taken_back_and_declined()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        Wait(ann.Friends.InviteFriend(ben.Id));
        Wait(ben.Friends.InviteFriend(ann.Id));
        var guest = Wait(ann.Friends.FindOtherUser(ben.Hash)).User!;
        Assert.Equal("There is no room right now!", Wait(ann.Rooms.InviteFriend(guest))!.Message);
        Wait(ann.Rooms.StartPrivateRoom(Spades));
        Wait(ann.Rooms.InviteFriend(guest));
        // Requests whose address contains this text fail until Lost is null again. The failure
        // must be told to the user once and must leave the invitation in the outbox, so that it
        // can be cancelled a second time.
        backend.Lost = "/cancel";
        Wait(ann.Rooms.CancelInvite(guest));
        backend.Lost = null;
        Assert.Equal(["The connection was lost."], ann.Errors);
        Wait(ann.Rooms.CancelInvite(guest));
        Assert.Empty(ann.Invitations.RoomInviteOutbox);
        Wait(ann.Rooms.InviteFriend(guest));

        Wait(ben.Invitations.UpdateRoomInviteInbox());
        var invitation = Assert.Single(ben.Invitations.RoomInviteInbox);
        // The same invitation may have come once more meanwhile.
        Wait(ben.Invitations.UpdateRoomInviteInbox());
        // The invitation was taken from an earlier reading than the one the inbox shows now, so
        // declining must work without that very object being in the list.
        Wait(ben.Invitations.DeclineRoomInvite(invitation));
        Assert.Empty(ben.Invitations.RoomInviteInbox);
        Wait(ann.Invitations.UpdateRoomInviteOutbox());
        Assert.Empty(ann.Invitations.RoomInviteOutbox);
    }

    /// <summary>
    /// Each manager may answer a burst with one reading and must put later events together into one
    /// more. Tell raises 400 events, 100 of each kind, and Count gives the readings of friends,
    /// invitations and room.
    /// </summary>
    [Fact]
    public void Many_events_at_once_cause_one_reading()
    {
        var ann = SignUp("ann");
        Wait(ann.Rooms.StartPrivateRoom(Spades));
        // The reading at intervals would add to the number of room requests, so only events may
        // cause them here.
        ann.Rooms.StopUpdatingRoom();
        ann.Start();
        Loop.Step(2);
        backend.Requests.Clear();
        Tell();
        Loop.Step(0.1);
        Assert.Equal((1, 1, 1), Count());

        // Events that come soon afterwards cause one more.
        Tell();
        Loop.Step(0.1);
        Tell();
        // The second and third bursts come within about 0.2 seconds of the first, so their reading
        // is still held back. After 2 more seconds it has happened, once for both.
        Assert.Equal((1, 1, 1), Count());
        Loop.Step(2);
        Assert.Equal((2, 2, 2), Count());

        static void Tell()
        {
            for (var i = 0; i < 100; i++)
            {
                EventController.InvokeNewFriendInvites();
                EventController.InvokeFriendInviteCancelled();
                EventController.InvokeNewRoomInvites();
                EventController.InvokeRoomOccupancyChanged();
            }
        }

        (int Friends, int Invitations, int Room) Count() => (Questions("friendrequests/inbox"), Questions("room-invites/inbox"), Questions("GET /room/"));

        int Questions(string about) => backend.Requests.Count(line => line.Contains(about));
    }

    [Fact]
    public void Signing_out_clears_the_friends_the_invitations_and_the_room()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        Wait(ann.Friends.InviteFriend(ben.Id));
        Wait(ben.Friends.InviteFriend(ann.Id));
        Wait(ben.Rooms.StartPrivateRoom(Spades));
        Wait(ben.Rooms.InviteFriend(Wait(ben.Friends.FindOtherUser(ann.Hash)).User!));
        // Ann's app was never started and gets no events, so it must be told to read before there
        // is anything that signing out could clear.
        Wait(ann.Friends.UpdateAll(CancellationToken.None));
        Wait(ann.Invitations.UpdateRoomInviteInbox());
        Assert.Equal((1, 1), (ann.Friends.FriendList.Count, ann.Invitations.RoomInviteInbox.Count));

        Wait(ann.Rooms.StartPrivateRoom(Spades));
        Wait(ann.Users.Logout());
        Assert.Equal((0, 0, false), (ann.Friends.FriendList.Count, ann.Invitations.RoomInviteInbox.Count, ann.Rooms.IsInRoom));
    }

    /// <summary>
    /// The app finds the owner of the link while nobody is signed in, and then signs in to another
    /// new account. The user found before must still be good for AddFriendImmediate afterwards. Ann
    /// accepts nothing; reading her friends again is enough.
    /// </summary>
    [Fact]
    public void A_user_who_follows_a_friends_link_and_then_signs_in_is_a_friend_at_once()
    {
        var (ann, ben) = (SignUp("ann"), SignUp("ben"));
        var tokens = Wait(backend.SignUp());
        var link = ann.Users.LoggedInUserFriendReferralLink!.Split("user_hash=")[1];
        Wait(ben.Users.Logout());

        var found = Wait(ben.Friends.FindOtherUser(link)).User!;
        Assert.Equal(ann.Id, found.UserId);
        Wait(ben.Users.Login(new(null, null, tokens.AccessToken, tokens.RefreshToken), default));
        Wait(ben.Friends.AddFriendImmediate(found, default));
        Wait(ann.Friends.UpdateAll(default));
        Assert.True(ann.Friends.IsInFriendsList(ben.Hash));
    }

    /// <summary>
    /// Spaces and number signs are stripped before the length is looked at, and at least five
    /// characters must be left. "  ##12345 " becomes "12345" and is sent, while "#1234" becomes
    /// "1234" and causes no request.
    /// </summary>
    [Theory]
    [InlineData("  ##12345 ", "12345")]
    [InlineData("#12345", "12345")]
    [InlineData("#1234", null)]
    [InlineData("1234", null)]
    [InlineData("#", null)]
    [InlineData(null, null)]
    public void Only_a_long_enough_text_is_searched(string? text, string? sent)
    {
        var ann = SignUp("ann");
        backend.Requests.Clear();
        Assert.Equal((null, null), Wait(ann.Friends.FindOtherUser(text)));
        Assert.Equal(sent is null ? 0 : 1, backend.Requests.Count);
        Assert.Contains(sent is null ? "" : $"{{\"freeText\":\"{sent}\"}}", backend.LastBody);
        Assert.Equal(ann.Id, Wait(ann.Friends.FindOtherUser("#" + ann.Hash)).User!.UserId);
        Assert.Equal((null, null), Wait(ann.Friends.FindOtherUserNotSelf(ann.Hash)));
        Assert.False(ann.Friends.IsValidOtherHash(ann.Hash));
        Assert.True(ann.Friends.IsValidOtherHash("other"));
        Assert.True(ann.Friends.IsNotInFriendsList("other"));
        // A guest gets false even for a hash that is not among the friends.
        Assert.False(Wait(backend.SignUp("guest", isGuest: true)).Friends.IsNotInFriendsList("other"));
    }

    /// <summary>
    /// The answer to leaving is held back. Whether the user has already begun to leave or
    /// StartPrivateRoom does it, there must be one request to leave and none for the new room until
    /// LetGo.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_next_room_waits_until_the_backend_knows_that_the_last_one_was_left(bool isLeftBefore)
    {
        var ann = SignUp("ann");
        Wait(ann.Rooms.JoinPublicRoom(Spades));
        ann.Rooms.StopUpdatingRoom();
        backend.Requests.Clear();
        backend.Held = "/leave";
        if (isLeftBefore)
            ann.Rooms.LeaveRoom().Forget();
        // Not waited for here, because the task cannot end before LetGo; waiting now would hang
        // the test.
        var next = ann.Rooms.StartPrivateRoom(Spades);
        Loop.Step(1);
        Assert.Equal(["PUT /room/-1/leave"], backend.Requests);
        backend.LetGo();
        Wait(next);
        Assert.Equal("1:not", ann.Seats);
    }

    private TestApp SignUp(string name) => Wait(backend.SignUp(name));

    private void Wait(Task task) => Loop.RunUntilEnd(task);

    private T Wait<T>(Task<T> task) => Loop.RunUntilEnd(task);
}
