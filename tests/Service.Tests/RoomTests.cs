/*
 * Drives the service the way apps and a game server do, and checks who sits where in rooms, who
 * may talk, and who has to wait. Each test starts its own service, creates people, sends requests
 * through their App and compares the replies; requests from the game server go through
 * service.GameServer(). Time passes only where a test calls service.Time.Advance, so waits and
 * silences are exact. The helpers at the end build on one another: CreateRoom opens a private
 * table for four, and Invite seats a guest there, which needs Befriend first. Seats turns a room
 * into a short text, so one comparison covers positions and readiness of the people, but not
 * computer players.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>
/// There are no fields here, and xunit makes a new instance for each case, so tests share no people
/// or rooms through this class. Whatever a test needs must be set up in its own body.
/// </summary>
public class RoomTests
{
    /// <summary>
    /// Runs once for each Door, so that the same steps must give the same results in process and
    /// over HTTP.
    /// </summary>
    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_host_fills_the_room_with_computer_players_and_leaves(Door door)
    {
        await using var service = await Start(door);
        var host = await service.Person();
        var room = await CreateRoom(host);
        // The host is seated at once, at seat 1 and not ready, without a separate request to join.
        Assert.Equal((RoomTypeEnumDTO.Private, host.Id, 4, "1:not"), (room.Type, room.UserId, room.NumberOfPlayers, Seats(room)));
        Assert.Equal(room.RoomId, (await host.App.Call(UserApi.GetCurrentUser)).RoomId);
        // No game server with a voice port has been announced in this test, and the call is
        // expected to answer Nostreaming rather than refuse. The voice tests below announce one
        // first.
        Assert.Equal(LiveStreamStartStateEnumDTO.Nostreaming, (await host.App.Call(LiveApi.JoinStreamingChannel)).StreamingStartState);

        // One request fills all the seats that are left, here 2, 3 and 4. The reply is the whole
        // changed room, so it replaces the older copy.
        room = await host.App.Call(RoomApi.RoomFillWithBots.With(room.RoomId));
        var bots = room.Players!.Bots!;
        // The size that the room states for a picture must match the number of bytes that its
        // address delivers.
        foreach (var bot in bots)
            Assert.Equal(bot.Image!.SizeInBytes, (await service.Web.Bytes(bot.Image.Url!)).Length);
        Assert.Equal([2, 3, 4], bots.Select(bot => bot.Position));
        Assert.Equal(3, bots.Select(bot => bot.Nickname).Distinct().Count());
        // Teams follow from the seats: seats 1 and 2 are team "1", seats 3 and 4 are team "2". The
        // host at seat 1 therefore plays with bots[0] at seat 2, against bots[1] and bots[2].
        Assert.Equal(
            [("1", [host.Id, bots[0].FakeUserId]), ("2", [bots[1].FakeUserId, bots[2].FakeUserId])],
            room.Players.Teams!.TeamPlayersMap!.Select(team => (team.Key, team.Value.ToArray())));
        Assert.Equal("ROOM_FULL", await Refusal(host.App.Call(RoomApi.RoomAddBot.With(room.RoomId))));
        // The id of a computer player is accepted where the id of a user is expected, and gives an
        // empty list instead of a refusal.
        Assert.Empty(await host.App.Call(LeaderboardApi.GetLeaderboardUserRating.With(bots[0].FakeUserId)));

        // bots still holds the reply from before, in which bots[1] sits at seat 3. Removing it
        // leaves a gap between 2 and 4, and the next computer player has to fill that gap, so the
        // positions are 2, 3, 4 again.
        room = await host.App.Call(RoomApi.RoomRemoveBot.With(room.RoomId, new() { FakeUserId = bots[1].FakeUserId }));
        room = await host.App.Call(RoomApi.RoomAddBot.With(room.RoomId));
        Assert.Equal([2, 3, 4], room.Players!.Bots!.Select(bot => bot.Position));

        await host.App.Call(RoomApi.UserIsReadyToStartGame.With(room.RoomId, new() { Flag = true }));
        // Seats lists only the people in Joined. All four seats are taken here, but the three
        // computer players don't appear.
        Assert.Equal("1:ready", Seats(await host.App.Call(RoomApi.GetRoom.With(room.RoomId))));

        // Leaving works without the id of the room; -1 is passed in its place. The second request
        // comes when the host has no seat any more and must go through all the same, because an
        // app may repeat a request whose reply it never got.
        await host.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        await host.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        Assert.Null((await host.App.Call(RoomApi.CheckForLobbyRoom)).Room);
    }

    [Fact]
    public async Task An_invited_friend_keeps_the_seat_beside_the_host_while_computer_players_come()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        var room = (await CreateRoom(host)).RoomId;
        // The order matters. The invitation reserves seat 2, so the two computer players must go
        // to 3 and 4. If the seat weren't kept, they would take 2 and 3, and the guest would end
        // up at 4.
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = guest.Id }));
        await host.App.Call(RoomApi.RoomAddBot.With(room));
        await host.App.Call(RoomApi.RoomAddBot.With(room));
        await guest.App.Call(RoomApi.JoinRoom.With(room, new() { AccessToken = (await Invitations(guest)).Single().AccessToken }));
        Assert.Equal("1:not 2:not", Seats(await host.App.Call(RoomApi.GetRoom.With(room))));
    }

    [Fact]
    public async Task Friends_get_the_seats_at_which_the_host_sees_them_in_whatever_order_they_answer()
    {
        await using var service = await Start(Door.Http);
        var (host, ann, ben, cleo) = (await service.Person(), await service.Person(), await service.Person(), await service.Person());
        foreach (var friend in new[] { ann, ben, cleo })
            await Befriend(host, friend);
        var room = (await CreateRoom(host)).RoomId;
        // Ann's seat is asked for by number, while Ben and Cleo get the first free ones. With the
        // host at 1 and Ann at 4, these are 2 and 3. The host reads them from the outbox before
        // anybody has answered.
        await Ask(ann, seat: 4);
        await Ask(ben);
        await Ask(cleo);
        Assert.Equal((4, 2, 3), (await SeatOf(ann), await SeatOf(ben), await SeatOf(cleo)));

        // Ben's refusal frees seat 2, yet Cleo, who accepts next, must stay at 3, where the host
        // has seen her. Ben's new invitation then gets 2 again. Cancelling Ann's frees 4, which
        // the computer player takes, so Ben still finds his seat although he answers last.
        await ben.App.Call(UserApi.DeclineUserRoomInvite(room, ben.Id));
        await Accept(cleo);
        await Ask(ben);
        await host.App.Call(RoomApi.CancelRoomInvite.With(room, new() { FriendUserId = ann.Id }));
        await host.App.Call(RoomApi.RoomAddBot.With(room));
        await Accept(ben);
        var players = (await host.App.Call(RoomApi.GetRoom.With(room))).Players!;
        // The list is in the order of the seats and not of arrival: Cleo joined before Ben but
        // comes after him.
        Assert.Equal([(1, host.Id), (2, ben.Id), (3, cleo.Id)], players.Joined!.Select(player => (player.Position, player.UserId)));

        // The default seat 0 is no seat at the table, so the service chooses one itself. The wish
        // is added to an ordinary invitation request by Seat.AddTo.
        Task Ask(Person friend, long seat = 0) => host.App.Call(
            RoomApi.Seat.AddTo(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = friend.Id }), seat));

        // Reads the seat from the host's outbox, so it works only while the invitation is open.
        // Single fails if the friend has no invitation there, or more than one.
        async Task<long> SeatOf(Person friend) => (await host.App.Call(UserApi.GetUserRoomInvitesOutbox.With(host.Id)))
            .Invite!.Single(invite => invite.ToUser!.UserId == friend.Id).Position;

        async Task Accept(Person friend) =>
            await friend.App.Call(RoomApi.JoinRoom.With(room, new() { AccessToken = (await Invitations(friend)).Single().AccessToken }));
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task Players_in_a_private_room_can_talk_on_its_game_server(Door door)
    {
        await using var service = await Start(door);
        // Voice needs a game server that has announced a voice port, so this comes before anything
        // else. The voice port differs from the port of the game to show which of the two the app
        // is given.
        await service.GameServer().Call(
            GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = "games.example:7777", VoicePort = 7778 }));
        var host = await service.Person();
        // Without a room the request is refused, whereas a room without voice gets an ordinary
        // reply with Nostreaming, as at the end of this test.
        Assert.Equal("NOT_IN_ROOM", await Refusal(host.App.Call(LiveApi.JoinStreamingChannel)));
        var room = await CreateRoom(host);
        var channel = await host.App.Call(LiveApi.JoinStreamingChannel);
        Assert.Equal(
            ("udp://games.example:7778", (int)host.Id, $"{room.MatchMatchId}", LiveStreamStartStateEnumDTO.Voiceonlystartmuted),
            (channel.AppId, channel.Uuid, channel.ChannelName, channel.StreamingStartState));
        // Read checks the token against the channel and the user, and gives null if it doesn't
        // fit, which would make this line throw.
        var rights = VoiceToken.Read(channel.ChannelToken!, "secret", $"{room.MatchMatchId}", (uint)host.Id)!.Value;
        // A token is good for five minutes from the service's own clock. The range leaves a tenth
        // of a minute, six seconds, for rounding and for the time between the two calls.
        Assert.InRange((rights.End - service.Time.GetUtcNow()).TotalMinutes, 4.9, 5);
        // A picture rate of 0 means that the token allows voice only, which is the case unless
        // Cameras is set.
        Assert.Equal(0, rights.PictureRate);

        // Strangers may come into a public room, and voice ends there even for the host who had it
        // a moment ago.
        await host.App.Call(RoomApi.MakeRoomPublic.With(room.RoomId));
        Assert.Equal(LiveStreamStartStateEnumDTO.Nostreaming, (await host.App.Call(LiveApi.JoinStreamingChannel)).StreamingStartState);
    }

    [Fact]
    public async Task Players_in_a_private_room_see_each_other_if_the_operator_allows_it()
    {
        // The only setting changed is Cameras. Without it the same steps lead to voice alone, as
        // the test above shows.
        await using var service = await Start(Door.InProcess, settings => settings with { Cameras = true });
        await service.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777", VoicePort = 7778 }));
        var host = await service.Person();
        var room = await CreateRoom(host);
        var channel = await host.App.Call(LiveApi.JoinStreamingChannel);
        Assert.Equal(LiveStreamStartStateEnumDTO.Videoandvoicestartmuted, channel.StreamingStartState);
        var rights = VoiceToken.Read(channel.ChannelToken!, "secret", $"{room.MatchMatchId}", (uint)host.Id)!.Value;
        // The rate within the token and the rate told to the app must agree, since the app sends
        // by the one and is held to the other.
        Assert.Equal((600, 600), (rights.PictureRate, channel.StreamingQuality!.LiveBitrate));
        // The rate stands readable in the token, but a changed one makes the whole token invalid.
        // If "-600" weren't in the text, Replace would change nothing, Read would succeed and the
        // assertion would fail, so this line also checks the form of the token.
        Assert.Null(VoiceToken.Read(channel.ChannelToken!.Replace("-600", "-900"), "secret", $"{room.MatchMatchId}", (uint)host.Id));
        var info = await host.App.Call(ApplicationApi.GetApplicationInfo.With(new() { Platform = "Linux", Version = "1.0" }));
        // Flags are texts, so the comparison is with "false" and not with a bool.
        Assert.Equal("false", info.Flags!["voice_always_disable_video_surface"]);
    }

    /// <summary>A friend is invited, for whom the service keeps the first free seat. That is the second.</summary>
    [Theory]
    [InlineData(4, 4)]
    [InlineData(2, 2)]
    [InlineData(1, 3)]
    [InlineData(5, 3)]
    [InlineData((1L << 32) + 4, 3)]
    public async Task A_computer_player_gets_the_seat_that_the_host_wants_if_it_is_free(long wanted, long seat)
    {
        await using var service = await Start(Door.Http);
        var (host, friend) = (await service.Person(), await service.Person());
        await Befriend(host, friend);
        var room = (await CreateRoom(host)).RoomId;
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = friend.Id }));
        // The host sits at 1, and seat 2 is kept for the friend. A wish for 4 is met, and so is
        // one for 2, because the host's wish goes before the kept seat. Seats 1 (taken) and 5 (not
        // at the table) fall back to 3, the first that is neither taken nor kept. The last case is
        // 4294967300, whose lower 32 bits are 4: it must also give 3, so the number may not be cut
        // to an int on the way.
        var changed = await host.App.Call(RoomApi.Seat.AddTo(RoomApi.RoomAddBot.With(room), wanted));
        Assert.Equal([seat], changed.Players!.Bots!.Select(bot => bot.Position));
    }

    [Fact]
    public async Task A_user_who_has_left_or_is_no_longer_a_friend_of_the_host_gets_no_more_tokens()
    {
        await using var service = await Start(Door.InProcess);
        await service.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777", VoicePort = 7778 }));
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        var room = (await CreateRoom(host)).RoomId;
        await Invite(host, guest, room);
        Assert.NotNull((await guest.App.Call(LiveApi.JoinStreamingChannel)).ChannelToken);

        // The end of the friendship doesn't take the guest's seat. The request is therefore still
        // answered, but without a token, while the host keeps getting one.
        await host.App.Call(UserApi.RemoveFriend.With(host.Id, guest.Id));
        Assert.Null((await guest.App.Call(LiveApi.JoinStreamingChannel)).ChannelToken);
        Assert.NotNull((await host.App.Call(LiveApi.JoinStreamingChannel)).ChannelToken);

        // Only now, without a seat, is the request refused. Apps can tell the two cases apart: a
        // missing token means no voice in this room, NOT_IN_ROOM means no room.
        await guest.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        Assert.Equal("NOT_IN_ROOM", await Refusal(guest.App.Call(LiveApi.JoinStreamingChannel)));
    }

    [Fact]
    public async Task Friends_can_talk_after_their_game_until_they_leave_or_their_apps_fall_silent()
    {
        await using var service = await Start(Door.InProcess);
        var server = service.GameServer();
        // Kept in a variable because the loop below announces the same server again, with the same
        // Id, after each step of the clock. A new Guid each time would look like another server.
        var sign = GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777", VoicePort = 7778 });
        await server.Call(sign);
        var people = new[] { await service.Person(), await service.Person(), await service.Person() };
        var room = (await CreateRoom(people[0])).RoomId;
        foreach (var guest in people[1..])
        {
            await Befriend(people[0], guest);
            await Invite(people[0], guest, room);
        }
        // The game has to start and end by the word of the game server. From then on the room is
        // over as a place to play, but its people may go on talking.
        await server.Call(GameserverApi.EventStartedGame.With(room));
        await server.Call(GameserverApi.EventEndedGame.With(room, new() { EndMethod = RoomEndMethodEnumDTO.Gamefinished }));

        foreach (var person in people)
        {
            // Voice and seat part ways here: a token is still given, although by the three checks
            // that follow the person has no room and can't get ready in the old one.
            Assert.NotNull((await person.App.Call(LiveApi.JoinStreamingChannel)).ChannelToken);
            // There is no game any more to which the app could lead them back.
            Assert.Null((await person.App.Call(RoomApi.CheckForLobbyRoom)).Room);
            Assert.Null((await person.App.Call(UserApi.GetCurrentUser)).RoomId);
            Assert.Equal("NOT_IN_ROOM", await Refusal(Ready(person, room)));
        }
        // The talk can be left with the ordinary request, even though no room is shown to the user
        // any more. The others aren't affected.
        await people[0].App.Call(RoomApi.LeaveRoom.With(-1, new()));
        Assert.Equal("NOT_IN_ROOM", await Refusal(people[0].App.Call(LiveApi.JoinStreamingChannel)));
        // Eight steps of 5 seconds make 40. people[1] asks for a token at each step and so stays
        // in the talk; people[2] has sent nothing since before the loop and is out of it at the
        // end.
        for (var i = 0; i < 8; i++)
        {
            service.Time.Advance(5);
            await server.Call(sign);
            Assert.NotNull((await people[1].App.Call(LiveApi.JoinStreamingChannel)).ChannelToken);
        }
        Assert.Equal("NOT_IN_ROOM", await Refusal(people[2].App.Call(LiveApi.JoinStreamingChannel)));
    }

    [Fact]
    public async Task A_seat_has_a_proof_for_the_game_server_and_a_removed_user_has_neither_seat_nor_voice()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        Assert.Null((await host.App.Call(RoomApi.CheckForLobbyRoom)).AccessToken);
        var room = (await CreateRoom(host)).RoomId;
        await Invite(host, guest, room);
        // CheckSeat gives the MatchMatchId for which the proof is made out. Both players must get
        // the same one, or the game server would not take them for one table.
        var before = await CheckSeat(guest);
        Assert.Equal(before, await CheckSeat(host));

        // Throwing a guest out gives the room a new MatchMatchId. The proof that the guest may
        // still hold was made out for the old one, so it doesn't fit the table that the host now
        // waits for.
        await host.App.Call(RoomApi.KickFromRoom.With(room, new() { UserId = guest.Id }));
        // The pattern "is var none" matches any value and only gives the reply a name, so that
        // room and proof come from the same single request. Both have to be gone.
        Assert.Equal((null, null), (await guest.App.Call(RoomApi.CheckForLobbyRoom) is var none ? none.Room : null, none.AccessToken));
        Assert.NotEqual(before, await CheckSeat(host));
        Assert.Equal("NOT_IN_ROOM", await Refusal(guest.App.Call(LiveApi.JoinStreamingChannel)));

        // Checks that the proof fits this person and this match, and gives back the id of the
        // match. It is only for people with a seat: without a room it throws.
        static async Task<Guid> CheckSeat(Person person)
        {
            var seat = await person.App.Call(RoomApi.CheckForLobbyRoom);
            Assert.True(SeatToken.IsValid(seat.AccessToken!, "secret", seat.Room!.MatchMatchId, $"{person.Id}"));
            return seat.Room.MatchMatchId;
        }
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_user_who_looks_for_a_game_gets_the_next_seat_at_once(Door door)
    {
        await using var service = await Start(door);
        var rooms = new List<RoomDTO>();
        for (var seated = 1; seated <= 5; seated++)
        {
            var app = (await service.Person()).App;
            // The request is sent twice on purpose. The repetition must neither take a second seat
            // nor move the user to another room, or the counts below would be wrong.
            await app.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
            await app.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
            rooms.Add((await app.Call(RoomApi.CheckForLobbyRoom)).Room!);
        }
        // Each count is what that user saw on arrival. Four users fill the table one after the
        // other, and the fifth opens a new one and sits there alone.
        Assert.Equal([1, 2, 3, 4, 1], rooms.Select(room => room.Players!.Joined!.Count));
        // The first four must agree on the match as well as on the room, since the proof of a seat
        // is made out for the match.
        Assert.Single(rooms[..4].Select(room => (room.RoomId, room.MatchMatchId)).Distinct());
        Assert.NotEqual(rooms[0].RoomId, rooms[4].RoomId);
        Assert.Equal("1:not 2:not 3:not 4:not", Seats(rooms[3]));
        // Only the scheme and the port are fixed; the host name may be anything that isn't empty.
        Assert.Matches("^udp://.+:7777$", rooms[0].MatchServerInstanceURL);
    }

    [Fact]
    public async Task A_private_room_opens_to_the_invited_and_ends_with_its_host()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest, other) = (await service.Person(), await service.Person(), await service.Person());
        await Befriend(host, guest);
        await Befriend(host, other);
        var room = (await CreateRoom(host)).RoomId;
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = guest.Id }));
        var invitation = Assert.Single(await Invitations(guest));
        // The host sees the open invitation in the outbox, but without its token. Only the invited
        // user's inbox has that.
        Assert.Null(Assert.Single((await host.App.Call(UserApi.GetUserRoomInvitesOutbox.With(host.Id))).Invite!).AccessToken);
        // A token works only for the user it was made for. The other user is a friend of the host,
        // too, which shows that friendship alone doesn't open the room.
        Assert.Equal("NOT_INVITED", await Refusal(Join(other, invitation.AccessToken)));
        // To a user who was never in the room it seems not to exist: the answer is NOT_FOUND and
        // not a word about missing rights.
        Assert.Equal("NOT_FOUND", await Refusal(other.App.Call(RoomApi.GetRoom.With(room))));
        Assert.Equal("NOT_HOST", await Refusal(guest.App.Call(RoomApi.RoomAddBot.With(room))));
        var stranger = await service.Person();
        Assert.Equal("NOT_FRIENDS", await Refusal(host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = stranger.Id }))));
        Assert.Equal("NOT_IN_ROOM", await Refusal(other.App.Call(RoomApi.UserIsReadyToStartGame.With(room, new() { Flag = true }))));

        // The reply may get lost, so the app may ask again.
        await Join(guest, invitation.AccessToken);
        // The second request finds the guest already seated and gets the room as before. The
        // invitation is used up by the first, as the empty inbox shows.
        Assert.Equal("1:not 2:not", Seats(await Join(guest, invitation.AccessToken)));
        Assert.Empty(await Invitations(guest));

        // When a guest leaves, the host is no longer ready.
        await Ready(host, room);
        // A guest who has left may still read the room, and that is how the reset of the host's
        // readiness is seen here. The old token doesn't lead back in: a new invitation is needed.
        await guest.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        Assert.Equal("1:not", Seats(await guest.App.Call(RoomApi.GetRoom.With(room))));
        Assert.Equal("NOT_INVITED", await Refusal(Join(guest, invitation.AccessToken)));
        // The host's app may not know yet that the guest has left.
        await host.App.Call(RoomApi.KickFromRoom.With(room, new() { UserId = guest.Id }));

        await Invite(host, guest, room);
        await host.App.Call(RoomApi.KickFromRoom.With(room, new() { UserId = guest.Id }));
        Assert.Equal("1:not", Seats(await guest.App.Call(RoomApi.GetRoom.With(room))));

        await Invite(host, guest, room);
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = other.Id }));
        // A private room lives only as long as its host stays. Guests lose their seats, so Seats
        // gives an empty text, and the open invitation to the other friend disappears with the
        // room.
        await host.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        Assert.Equal("", Seats(await guest.App.Call(RoomApi.GetRoom.With(room))));
        Assert.Null((await guest.App.Call(RoomApi.CheckForLobbyRoom)).Room);
        Assert.Empty(await Invitations(other));

        Task<RoomDTO> Join(Person person, string? token) => person.App.Call(RoomApi.JoinRoom.With(room, new() { AccessToken = token }));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_closed_account_has_no_seat(bool isClosedByHost)
    {
        // The flag is only handed on to CloseAccount. Whichever way an account is closed, the
        // outcome for the seats must be the same.
        await using var service = await Start(Door.InProcess);
        var (host, guest, other) = (await service.Person(), await service.Person(), await service.Person());
        await Befriend(host, guest);
        await Befriend(host, other);
        var room = (await CreateRoom(host)).RoomId;
        await Invite(host, guest, room);
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = other.Id }));

        // The invited user goes first, while the host's account can still be used to see that the
        // invitation is gone. After that the host's own account is closed, which ends the private
        // room for the guest as if the host had left.
        await service.CloseAccount(other, isClosedByHost);
        Assert.Empty((await host.App.Call(UserApi.GetUserRoomInvitesOutbox.With(host.Id))).Invite!);
        await service.CloseAccount(host, isClosedByHost);
        Assert.Null((await guest.App.Call(RoomApi.CheckForLobbyRoom)).Room);
    }

    [Fact]
    public async Task A_room_made_public_takes_strangers_and_outlives_its_host()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest, late, stranger) = (await service.Person(), await service.Person(), await service.Person(), await service.Person());
        await Befriend(host, guest);
        await Befriend(host, late);
        var room = (await CreateRoom(host)).RoomId;
        await Invite(host, guest, room);
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = late.Id }));
        await host.App.Call(RoomApi.RoomAddBot.With(room));
        await Ready(guest, room);
        // Opening the room changes who may come to play, so it takes back the guest's readiness.
        // The guest has to agree again.
        Assert.Equal("1:not 2:not", Seats(await host.App.Call(RoomApi.MakeRoomPublic.With(room))));

        await stranger.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        Assert.Equal("1:not 2:not 3:not", Seats((await stranger.App.Call(RoomApi.CheckForLobbyRoom)).Room!));

        // The host can't keep the stranger from playing: neither by making the room public again, nor by throwing the stranger out.
        await Ready(stranger, room);
        // The room is already public, so the same request changes nothing this time. If it reset
        // readiness again, a host could hold up the game for as long as he liked.
        Assert.Equal("1:not 2:not 3:ready", Seats(await host.App.Call(RoomApi.MakeRoomPublic.With(room))));
        // Once the room is public, the one who created it no longer counts as its host for this
        // request.
        Assert.Equal("NOT_HOST", await Refusal(host.App.Call(RoomApi.KickFromRoom.With(room, new() { UserId = stranger.Id }))));
        await Ready(guest, room);
        await Ready(host, room);

        // When the host leaves, the computer player and the invitations are gone, too.
        await host.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        // Those who stay keep their seats 2 and 3 and their readiness; nobody moves up to seat 1.
        // The room has no host any more, which UserId shows as 0.
        var left = await guest.App.Call(RoomApi.GetRoom.With(room));
        Assert.Equal(("2:ready 3:ready", 0, 0), (Seats(left), left.Players!.Bots!.Count, left.UserId));
        Assert.Empty(await Invitations(late));
    }

    /// <summary>
    /// The users who come one after the other to play Spades, and who waits together in the end. "X" comes alone. "ab" is a host "a" with his
    /// guest "b", who makes the room public. In "abc-" the host then leaves. In "a+" the host has a computer player, which gives way to people.
    /// </summary>
    [Theory]
    [InlineData("a b", "ab")]
    [InlineData("ab cd", "abcd")]
    [InlineData("abc- de", "bcde")]
    [InlineData("X ab Y", "XYab")]
    [InlineData("abc de X", "Xabc de")]
    [InlineData("X ab cde Y", "Xcde Yab")]
    [InlineData("X Y abc d", "Xabc Yd")]
    [InlineData("X Y a+", "XYa")]
    [InlineData("abc- X de", "X bcde")]
    public async Task Users_who_wait_in_public_rooms_are_brought_together_and_friends_stay_together(string coming, string together)
    {
        // Take "X ab cde Y". X is brought together with ab, which makes three. Then cde come and
        // need a table with a single free seat or one other person, so X moves to them and ab wait
        // on. Y fills up ab's room, and the result is "Xcde Yab". Single users may be moved to
        // fill a table, but a party is never split.
        await using var service = await Start(Door.InProcess);
        var people = new Dictionary<char, Person>();
        foreach (var party in coming.Split(' '))
        {
            foreach (var name in party.Trim('-', '+'))
                people.Add(name, await service.Person());
            var host = people[party[0]];
            // Capital letters are users without friends, who go straight to the lobby. The rest of
            // the loop is for parties, whose first letter is the host.
            if (char.IsUpper(party[0]))
            {
                await host.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
                continue;
            }
            var room = (await CreateRoom(host)).RoomId;
            // Drops the host and then the sign at the end: "abc-" gives b and c, and "a+" gives
            // nobody.
            foreach (var guest in party[1..].Trim('-', '+').Select(name => people[name]))
            {
                await Befriend(host, guest);
                await Invite(host, guest, room);
            }
            if (party.EndsWith('+'))
                await host.App.Call(RoomApi.RoomAddBot.With(room));
            // The computer player has to come before this step, while the host still has a private
            // room to arrange. The host's departure has to come after it, because a private room
            // would end with its host.
            await host.App.Call(RoomApi.MakeRoomPublic.With(room));
            if (party.EndsWith('-'))
                await host.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        }

        var rooms = new SortedDictionary<long, string>();
        // Going by letter puts capitals before small letters, so each room's text has a fixed
        // order whoever came first. Users without a room, such as the host who left in "abc-", are
        // passed over. For the first name in a room GetValueOrDefault gives null, which counts as
        // an empty text when the letter is added.
        foreach (var (name, person) in people.OrderBy(one => one.Key))
        {
            if ((await person.App.Call(RoomApi.CheckForLobbyRoom)).Room is { } room)
                rooms[room.RoomId] = rooms.GetValueOrDefault(room.RoomId) + name;
        }
        // Sorted by text, since the ids of the rooms, and so their order, depend on who was moved
        // where.
        Assert.Equal(together, string.Join(' ', rooms.Values.Order(StringComparer.Ordinal)));
    }

    [Fact]
    public async Task Strangers_never_wait_for_each_other_in_two_rooms()
    {
        await using var service = await Start(Door.InProcess);
        await service.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777" }));
        var strangers = new List<Person>();
        // Four fill the first room, so the fifth has to wait alone in a second one.
        for (var i = 0; i < 5; i++)
        {
            strangers.Add(await service.Person());
            await strangers[i].App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        }
        var (first, second) = (await Seat(strangers[0]), await Seat(strangers[4]));

        // The fifth user gets the seat of one who leaves. The app learns of it by reading the room, or by getting ready there.
        await strangers[1].App.Call(RoomApi.LeaveRoom.With(-1, new()));
        // The app still uses the id of the room that its user has been moved out of. The request
        // must count for the new room, and reading the old id must return the new room, too. That
        // is why seat 2 is ready in the first room.
        await Ready(strangers[4], second);
        var room = await strangers[4].App.Call(RoomApi.GetRoom.With(second));
        Assert.Equal((first, "1:not 2:ready 3:not 4:not"), (room.RoomId, Seats(room)));

        // All are on their way to the table when one leaves. The others wait again, and then the seat is free.
        strangers[1] = await service.Person();
        await strangers[1].App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        // strangers[4] has been ready since before, so with these three the whole table is. The
        // newcomer found the table full and waits in another room.
        foreach (var stranger in new[] { strangers[0], strangers[2], strangers[3] })
            await Ready(stranger, first);
        await strangers[2].App.Call(RoomApi.LeaveRoom.With(-1, new()));
        Assert.NotEqual(first, await Seat(strangers[1]));
        // Taking back readiness is how an app says that its user waits again. Only then may a
        // newcomer be brought in; before this line the seat is empty but not offered.
        await strangers[0].App.Call(RoomApi.UserIsReadyToStartGame.With(first, new() { Flag = false }));
        Assert.Equal(first, await Seat(strangers[1]));

        // The user who left has to wait for the next seat.
        Assert.Equal("SEAT_MISSED", await Refusal(strangers[2].App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()))));

        // A user waits alone when a host makes a room public.
        strangers[2] = await service.Person();
        // The first room is full again with the newcomer of before, so this user has nowhere to go
        // but an empty room.
        await strangers[2].App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        var own = (await CreateRoom(host)).RoomId;
        await Invite(host, guest, own);
        // The single user moves to the party and not the other way round, so the host's room keeps
        // its id.
        Assert.Equal("1:not 2:not 3:not", Seats(await host.App.Call(RoomApi.MakeRoomPublic.With(own))));
        Assert.Equal(own, await Seat(strangers[2]));

        static async Task<long> Seat(Person person) => (await person.App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
    }

    [Fact]
    public async Task An_invited_user_who_leaves_other_strangers_comes_to_the_friend_wherever_that_one_waits()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        // The guest comes first and three strangers follow, which fills a table for four. The host
        // then has to open a room of his own.
        foreach (var person in new[] { guest, await service.Person(), await service.Person(), await service.Person() })
            await person.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        var room = (await CreateRoom(host)).RoomId;
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = guest.Id }));
        await host.App.Call(RoomApi.MakeRoomPublic.With(room));

        // The seat that the guest leaves would be free for the host.
        var token = Assert.Single(await Invitations(guest)).AccessToken;
        var joined = await guest.App.Call(RoomApi.JoinRoom.With(room, new() { AccessToken = token, DeviceToken = "guest's device" }));
        var now = (await host.App.Call(RoomApi.CheckForLobbyRoom)).Room!;
        // The room isn't compared with the one from the invitation, because the host may have been
        // moved. What counts is that both friends are in the same one. It has four people, so two
        // of the three strangers are there, too, and the third waits elsewhere.
        Assert.Equal((now.RoomId, "1:not 2:not 3:not 4:not"), (joined.RoomId, Seats(now)));
        Assert.Contains(now.Players!.Joined!, player => player.UserId == guest.Id);
    }

    [Fact]
    public async Task Another_new_guest_each_time_who_never_comes_to_the_table_cannot_stop_all_games()
    {
        await using var service = await Start(Door.InProcess);
        var (ann, ben) = (await service.Person(), await service.Person());
        // Ann and Ben play one game to its end before the others come. This sets them apart from
        // the new guests below, who have never finished one.
        await Join(ann);
        var room = await Join(ben);
        await service.GameServer().Call(GameserverApi.EventStartedGame.With(room));
        await service.GameServer().Call(GameserverApi.EventEndedGame.With(room, new()
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = new() { [$"{ann.Id}"] = 1, [$"{ben.Id}"] = 2 },
        }));

        room = await Join(ann);
        // All ninety have to get in, sit down, say that they are ready and then be reported
        // missing. Ann's room stays the same throughout, so its id can be used again each time.
        for (var i = 0; i < 90; i++)
        {
            var absent = await NewGuest();
            await Join(absent);
            await Ready(ann, room);
            await Ready(absent, room);
            await service.GameServer().Call(GameserverApi.EventPlayersMissing.With(room, new() { UserIds = [absent.Id] }));
        }
        // After that many absences a further new guest is refused, while Ben, who has finished a
        // game, still gets the seat beside Ann. The limit thus keeps out unknown users only.
        Assert.Equal("TOO_MUCH", await Refusal(Join(await NewGuest())));
        Assert.Equal(room, await Join(ben));

        async Task<Person> NewGuest() => await Of(await service.Guest());

        static async Task<long> Join(Person person)
        {
            await person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
            return (await person.App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
        }
    }

    [Fact]
    public async Task A_user_who_does_not_come_to_the_table_loses_the_seat_and_waits_longer_each_time()
    {
        await using var service = await Start(Door.InProcess);
        var (ann, ben, late) = (await service.Person(), await service.Person(), await service.Person());
        // The number of minutes that the late user has to wait after each absence. It doubles, and
        // as all three rounds run within the same test, each absence builds on those before.
        foreach (var minutes in new[] { 1, 2, 4 })
        {
            await Join(ann);
            await Join(late);
            var room = await Seat(ann);
            foreach (var person in new[] { ann, late })
                await Ready(person, room.RoomId);
            // The table for two is full, so Ben has to open another room. He is the one who should
            // get the late user's seat.
            await Join(ben);
            Assert.NotEqual(room.RoomId, (await Seat(ben)).RoomId);
            // Only the game server may report missing players. From Ann's app the same request is
            // turned down and must change nothing.
            Assert.Equal("Unauthorized", await Refusal(ann.App.Call(Missing())));

            // The game server reports it twice, because the first answer may get lost. Ann waits again by then, so she isn't missing.
            await service.GameServer().Call(Missing());
            await service.GameServer().Call(Missing(ann.Id));
            Assert.Equal([ann.Id, ben.Id], (await Seat(ann)).Players!.Joined!.Select(player => player.UserId));
            // Ben is moved to Ann's room, and unlike after a removal by a host the match keeps its
            // id.
            Assert.Equal((room.RoomId, room.MatchMatchId), ((await Seat(ben)).RoomId, (await Seat(ben)).MatchMatchId));
            Assert.Equal("1:not 2:not", Seats(await Seat(ben)));

            // Checks both sides of the limit: after 59, 119 or 239 seconds the user is still
            // refused. One second later the wait is over, which the next round proves by letting
            // the same user join.
            service.Time.Advance((minutes * 60) - 1);
            Assert.Equal("SEAT_MISSED", await Refusal(Join(late)));
            service.Time.Advance(1);
            // The game has to begin before the two leave. Leaving a full table that still waits
            // would cost them a minute, and they must be able to join at once in the next round.
            await service.GameServer().Call(GameserverApi.EventStartedGame.With(room.RoomId));
            foreach (var person in new[] { ann, ben })
                await person.App.Call(RoomApi.LeaveRoom.With(-1, new()));

            // The late user is in every report; further ids are added behind. It reads the room of
            // the current round, so it can't be moved out of the loop.
            IRequest<Nothing> Missing(params long[] others) =>
                GameserverApi.EventPlayersMissing.With(room.RoomId, new() { UserIds = [late.Id, .. others] });
        }

        static Task Join(Person person) => person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));

        static async Task<RoomDTO> Seat(Person person) => (await person.App.Call(RoomApi.CheckForLobbyRoom)).Room!;
    }

    [Fact]
    public async Task In_a_full_public_room_a_user_who_never_gets_ready_loses_the_seat()
    {
        await using var service = await Start(Door.InProcess);
        var (here, idle) = (await service.Person(), await service.Person());
        foreach (var person in new[] { here, idle })
            await person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        var room = (await here.App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
        await Ready(here, room);
        // Six looks, 5 to 30 seconds after the table filled up, still show both users. The
        // seventh, at 35 seconds, shows only the one who is ready.
        for (var i = 0; i < 6; i++)
            Assert.Equal("1:ready 2:not", await Look());
        Assert.Equal("1:ready", await Look());

        async Task<string> Look()
        {
            service.Time.Advance(5);
            // The idle user gives a sign of life at each step. Otherwise the seat could be lost
            // for silence, and the test would prove nothing about readiness.
            await idle.App.Call(UserApi.UserPing);
            return Seats(await here.App.Call(RoomApi.GetRoom.With(room)));
        }
    }

    [Fact]
    public async Task A_user_who_leaves_a_full_public_room_has_no_way_to_the_next_seat_for_a_minute()
    {
        await using var service = await Start(Door.InProcess);
        var (waiting, fickle) = (await service.Person(), await service.Person());
        await waiting.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        // The second time, the wait is no longer.
        for (var i = 0; i < 2; i++)
        {
            // This user takes the second and last seat of a table for two, and that is why leaving
            // has a price.
            await fickle.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
            await fickle.App.Call(RoomApi.LeaveRoom.With(-1, new()));
            Assert.Equal("SEAT_MISSED", await Refusal(fickle.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()))));
            var own = (await CreateRoom(fickle)).RoomId;
            // A private room of one's own is allowed during the wait, but opening it to the public
            // isn't, since that would be another way to a table with strangers.
            Assert.Equal("SEAT_MISSED", await Refusal(fickle.App.Call(RoomApi.MakeRoomPublic.With(own))));
            // The same 60 seconds are enough in both rounds. A user who leaves openly isn't made
            // to wait longer each time, unlike one who is reported missing.
            service.Time.Advance(60);
        }
        await fickle.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));

        // The seat is free for another user at once.
        await fickle.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        var next = await service.Person();
        await next.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        Assert.Equal(2, (await next.App.Call(RoomApi.CheckForLobbyRoom)).Room!.Players!.Joined!.Count);
    }

    /// <summary>An app that can't reach the service gives up its seat after a while, and can tell of it only later.</summary>
    [Fact]
    public async Task A_user_who_gave_up_the_seat_while_the_service_was_away_may_join_at_once()
    {
        await using var service = await Start(Door.InProcess);
        var (waiting, next) = (await service.Person(), await service.Person());
        await Join(waiting);
        service.Time.Advance(20);
        await service.Restart();
        await Join(next);
        // This is the first that the service hears from the user since it came back, so leaving
        // the full table costs nothing and the next request to join succeeds. The second time the
        // user has been heard since, and the usual wait applies.
        await Leave();
        await Join(waiting);
        await Leave();
        Assert.Equal("SEAT_MISSED", await Refusal(Join(waiting)));

        static Task Join(Person person) => person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));

        Task Leave() => waiting.App.Call(RoomApi.LeaveRoom.With(-1, new()));
    }

    [Fact]
    public async Task A_silent_user_loses_the_seat_unless_the_game_has_begun()
    {
        await using var service = await Start(Door.InProcess);
        var (here, gone) = (await service.Person(), await service.Person());
        await gone.App.Call(PushApi.SaveClientDeviceToken.With(new("gone")));
        // The listener stays open during the whole test, but the user still loses the seat.
        // Listening for events alone doesn't count as a sign of life; requests do.
        await using var sleeps = await service.Listen("gone");
        foreach (var person in new[] { here, gone })
            await person.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        var room = (await here.App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;

        // After 20 seconds of silence the seat is still there, after 40 it is gone. Once the game
        // has begun, even 100 seconds don't matter.
        Assert.Equal("1:not 2:not", await SeatsAfter(20));
        Assert.Equal("1:not", await SeatsAfter(20));
        await gone.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        await service.GameServer().Call(GameserverApi.EventStartedGame.With(room));
        Assert.Equal("1:not 2:not", await SeatsAfter(100));

        // Moves the clock in steps of 5 seconds and reads the room at each, so that the user who
        // reads doesn't fall silent as well. The result is the last look; below 5 seconds there
        // would be none, and the text would be empty.
        async Task<string> SeatsAfter(int seconds)
        {
            var seats = "";
            for (var i = 0; i < seconds / 5; i++)
            {
                service.Time.Advance(5);
                seats = Seats(await here.App.Call(RoomApi.GetRoom.With(room)));
            }
            return seats;
        }
    }

    [Fact]
    public async Task All_players_in_a_room_are_told_what_the_others_do()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        await using var hostHears = await service.Listen("host");
        await using var guestHears = await service.Listen("guest");
        // An app can make its device known in two ways: by this request or, as the guest does
        // next, when it reports its start. Both must lead to events.
        await host.App.Call(PushApi.SaveClientDeviceToken.With(new("host")));
        await guest.App.Call(AppApi.EventAppStarted.With(guest.Id, new() { DeviceToken = "guest" }));

        var room = (await CreateRoom(host)).RoomId;
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = guest.Id }));
        await host.App.Call(RoomApi.CancelRoomInvite.With(room, new() { FriendUserId = guest.Id }));
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = guest.Id }));
        await guest.App.Call(UserApi.DeclineUserRoomInvite(room, guest.Id));
        await Invite(host, guest, room);
        await Ready(guest, room);
        await Ready(host, room);
        await host.App.Call(RoomApi.KickFromRoom.With(room, new() { UserId = guest.Id }));
        await Invite(host, guest, room);
        await host.App.Call(RoomApi.LeaveRoom.With(-1, new()));
        await guest.App.Call(LobbyApi.JoinLobby.With(Games.Hearts, new()));

        // In order: the guest declines; joins, which gives two events, for the seats and for the
        // outbox; gets ready; is thrown out; joins again, with two events once more. The host
        // isn't told of his own readiness, but he is told of the change of seats that he causes
        // himself.
        Assert.Equal(
            ["eroominvitedeclined", "eroomoccupancychanged", "erefreshroominviteoutbox", "eupdateroomplayersready",
             "eroomoccupancychanged", "eroomoccupancychanged", "erefreshroominviteoutbox"],
            hostHears.All);
        // The guest isn't told of his own answers either. The events are the invitation, its
        // cancelling, two more invitations, the host's readiness, the removal, the last
        // invitation, the host's departure and the room found in the lobby.
        Assert.Equal(
            ["enewroominvites", "eroominvitecancelled", "enewroominvites", "enewroominvites", "eupdateroomplayersready",
             "ekickedfromroom", "enewroominvites", "ehostleftroom", "epublicroomfound"],
            guestHears.All);
    }

    [Fact]
    public async Task A_user_who_was_away_is_told_how_the_room_ended_but_not_after_joining_another()
    {
        await using var service = await Start(Door.InProcess);
        var (host, guest) = (await service.Person(), await service.Person());
        await Befriend(host, guest);
        await guest.App.Call(PushApi.SaveClientDeviceToken.With(new("guest")));
        var room = (await CreateRoom(host)).RoomId;
        await Invite(host, guest, room);
        await host.App.Call(RoomApi.KickFromRoom.With(room, new() { UserId = guest.Id }));

        // Nobody was listening when these events were sent, so they must have been kept for the
        // device.
        Assert.Equal(["enewroominvites", "ekickedfromroom"], await Missed());
        await guest.App.Call(LobbyApi.JoinLobby.With(Games.Hearts, new()));
        // Joining another room makes the news of the removal outdated, and it is no longer
        // delivered. The older news of an invitation stays.
        Assert.Equal(["enewroominvites", "epublicroomfound"], await Missed());

        // Opens a new listener each time, as an app does that comes back. Given last, it receives
        // what was sent earlier as well, not just what comes from now on.
        async Task<List<string>> Missed()
        {
            await using var events = await service.Listen("guest", last: 1000);
            return [.. events.All];
        }
    }

    /// <summary>
    /// Four seats are what the tests count on: with the host at 1, three are left for guests and
    /// computer players.
    /// </summary>
    private static Task<RoomDTO> CreateRoom(Person host) => host.App.Call(
        RoomApi.CreateRoom.With(new() { GameId = Games.Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }));

    private static Task Ready(Person person, long room) => person.App.Call(RoomApi.UserIsReadyToStartGame.With(room, new() { Flag = true }));

    /// <summary>
    /// Asks as the invited person, because the tokens needed for joining are found in that person's
    /// inbox. The list is empty if there are no open invitations.
    /// </summary>
    private static async Task<List<RoomInviteDTO>> Invitations(Person person) =>
        (await person.App.Call(UserApi.GetUserRoomInvitesInbox.With(person.Id))).Invite!;

    /// <summary>
    /// Leaves the guest seated and the invitation used up. The two must be friends already, or the
    /// first request is refused. Single also demands that the guest has no other open invitation,
    /// so this can't be used while one from another host is waiting.
    /// </summary>
    private static async Task Invite(Person host, Person guest, long room)
    {
        await host.App.Call(RoomApi.InviteFriendToRoom.With(room, new() { FriendUserId = guest.Id }));
        await guest.App.Call(RoomApi.JoinRoom.With(room, new() { AccessToken = (await Invitations(guest)).Single().AccessToken }));
    }

    /// <summary>The seats of a room, such as "1:ready 2:not".</summary>
    private static string Seats(RoomDTO room) =>
        string.Join(' ', room.Players!.Joined!.Select(player => $"{player.Position}:{(player.IsReadyToPlay ? "ready" : "not")}"));
}
