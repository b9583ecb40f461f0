/*
 * Runs rooms, seats, voices and lists against a network that loses, delays or garbles traffic, and
 * compares what the app shows with what the backend knows. Many tests use ann, an app signed up at
 * a simulated network; the others build an app with OddApp, whose backend gives scripted answers.
 * A test first sets Lost, Held or Unanswered to a part of the request lines to disturb, then
 * starts an action and lets the loop run, with LetGo releasing what was held. Requests, Told and
 * the like are often cleared just before the part that counts. Steps of 5 seconds and a little
 * more matter, as the app reads its room every five seconds.
 */
using System.Net;
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Tests;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>Requests and answers are lost, late or odd. In the end, the app and the backend agree on where the user is.</summary>
public sealed class BadNetworkTests : LoopTest
{
    /// <summary>
    /// The 11 is the id in paths such as /lobby/11/join, and the 4 is the number of players.
    /// </summary>
    private static readonly GamesData Spades = new(11, "SPADES", 4);

    private readonly Network backend = new();
    private readonly TestApp ann;

    public BadNetworkTests() => ann = Loop.RunUntilEnd(backend.SignUp("ann"));

    [Fact]
    public void A_user_who_leaves_without_a_network_is_out_at_once_and_the_backend_learns_it_before_the_next_room()
    {
        Start();
        ann.Voice.JoinChannel(new());
        backend.Lost = "/";
        // CleanUp ends without an exception although every request is lost, and room and voices
        // are gone at once. The leave stays owed to the backend.
        Loop.RunUntilEnd(ann.Rooms.CleanUp());
        Assert.Equal((false, false), (ann.Rooms.IsInRoom, ann.Voice.IsOpen));
        // The owed leave has to get through before a new seat is asked for, so joining fails as
        // long as the network is down.
        Assert.Throws<HttpRequestException>(() => Loop.RunUntilEnd(ann.Rooms.JoinPublicRoom(Spades)));

        backend.Lost = null;
        backend.Requests.Clear();
        Loop.RunUntilEnd(ann.Rooms.JoinPublicRoom(Spades));
        // The order matters: a leave that arrived after the join would give up the new seat.
        Assert.Equal(
            ["PUT /room/-1/leave", "PUT /lobby/11/join", "GET /room/check-user-in-room"], backend.Requests.Take(3));
        Assert.False(ann.Rooms.RoomDto!.IsPrivateGame);

        // Entering another room leaves the last one.
        backend.Requests.Clear();
        Start();
        Assert.Equal(["PUT /room/-1/leave", "POST /room"], backend.Requests.Take(2));
    }

    [Fact]
    public void A_seat_that_was_left_without_a_network_gets_free_later_but_the_seat_in_the_next_room_stays()
    {
        var ben = Loop.RunUntilEnd(backend.SignUp("ben"));
        Loop.RunUntilEnd(ben.Rooms.JoinPublicRoom(Spades));
        Loop.RunUntilEnd(ann.Rooms.JoinPublicRoom(Spades));
        backend.Lost = "leave";
        Loop.RunUntilEnd(ann.Rooms.CleanUp());
        // Six seconds are enough for ben to read the room once more; he still sees ann's seat
        // because her leave was lost.
        Loop.Step(6);
        Assert.Equal("1:not 2:not", ben.Seats);

        backend.Lost = null;
        // Any request that gets through can carry the owed leave along; reading the profile serves
        // as one here.
        Loop.RunUntilEnd(ann.Users.UpdateProfile());
        Loop.Step(6);
        Assert.Equal("1:not", ben.Seats);

        // The same again, but the user enters another room before the backend has learnt it.
        Loop.RunUntilEnd(ann.Rooms.JoinPublicRoom(Spades));
        backend.Lost = "leave";
        Loop.RunUntilEnd(ann.Rooms.CleanUp());
        backend.Lost = null;
        backend.Requests.Clear();
        // Holding PUT keeps the leave sent by the join on its way while the profile is read. That
        // reading must not send the leave again: a second one, arriving after the join, would free
        // the new seat. Hence exactly one leave and one join are expected, and ben still sees two
        // players after 20 seconds.
        backend.Held = "PUT";
        var joined = ann.Rooms.JoinPublicRoom(Spades);
        Loop.RunUntilEnd(ann.Users.UpdateProfile());
        backend.LetGo();
        Loop.RunUntilEnd(joined);
        Loop.Step(20);
        Assert.Equal(["PUT /room/-1/leave", "PUT /lobby/11/join"], backend.Requests.Where(line => line.StartsWith("PUT")));
        Assert.Equal("1:not 2:not", ben.Seats);
    }

    [Fact]
    public void A_user_who_signs_out_without_a_network_leaves_the_room_with_the_next_sign_in()
    {
        Start();
        // Kept before signing out, so that the same user can sign in again with the same tokens.
        var (access, refresh) = (ann.Client.Configuration.AccessToken, ann.Client.Configuration.RefreshToken);
        backend.Lost = "/";
        Loop.RunUntilEnd(ann.Users.Logout());
        backend.Lost = null;
        Loop.RunUntilEnd(ann.Users.Login(new(null, null, access, refresh), default));
        Loop.Step(1);
        Assert.Null(Loop.RunUntilEnd(ann.Client.Call(RoomApi.CheckForLobbyRoom)).Room);
    }

    /// <summary>
    /// Joining takes three requests: asking for a seat, finding out the room and reading it. Each
    /// is held in turn, so the user leaves at each stage.
    /// </summary>
    [Theory]
    [InlineData("PUT /lobby/11/join")]
    [InlineData("GET /room/check-user-in-room")]
    [InlineData("GET /room/1")]
    public void A_user_who_leaves_before_an_answer_comes_stays_out(string late)
    {
        backend.Held = late;
        ann.Rooms.JoinPublicRoom(Spades).Forget();
        var left = ann.Rooms.CleanUp();
        backend.LetGo();
        Loop.RunUntilEnd(left);
        Loop.Step(20);
        Assert.Null(ann.Seats);
        Assert.Empty(ann.Seen);
        // The leave has to be the last request; sent before the join was through, it would leave
        // the user seated at the backend.
        Assert.Equal("PUT /room/-1/leave", backend.Requests.Last());
        // Nothing is held now, so the join gets its seat within this call, without a step of the
        // loop.
        ann.Rooms.JoinPublicRoom(Spades).Forget();
        Assert.Equal("1:not", ann.Seats);
    }

    [Fact]
    public void An_event_about_a_seat_counts_only_while_the_user_waits_for_one()
    {
        // With push connected, the backend's own message about the seat can reach ann after she
        // has left. It must neither bring her back nor cause an error.
        Loop.RunUntilEnd(backend.Push(ann));
        backend.Held = "PUT /lobby/11/join";
        ann.Rooms.JoinPublicRoom(Spades).Forget();
        var left = ann.Rooms.CleanUp();
        Loop.Step(0.1);
        backend.LetGo();
        Loop.RunUntilEnd(left);
        Loop.Step(1);
        Assert.False(ann.Rooms.IsInRoom);
        Assert.Empty(ann.Errors);

        // Once the game is about to begin, the app doesn't read the room any more.
        Loop.RunUntilEnd(ann.Rooms.JoinPublicRoom(Spades));
        Loop.Step(1);
        ann.Rooms.StopUpdatingRoom();
        // Gives a reading that is still on its way time to end, so that Seen is empty for the
        // event that follows.
        Loop.Step(6);
        ann.Seen.Clear();
        EventController.InvokePublicRoomFound();
        Loop.Step(6);
        Assert.Empty(ann.Seen);
    }

    [Fact]
    public void A_room_that_opens_after_the_user_has_left_does_not_count()
    {
        backend.Held = "POST /room";
        var started = ann.Rooms.StartPrivateRoom(Spades);
        var left = ann.Rooms.LeaveRoom();
        backend.LetGo();
        // The caller of StartPrivateRoom gets a cancellation, not a room that has already been
        // given up.
        Assert.Throws<OperationCanceledException>(() => Loop.RunUntilEnd(started));
        Loop.RunUntilEnd(left);
        Assert.False(ann.Rooms.IsInRoom);
    }

    [Fact]
    public void Of_two_rooms_that_are_entered_at_once_the_second_counts()
    {
        backend.Held = "POST /room";
        var first = ann.Rooms.StartPrivateRoom(Spades);
        var second = ann.Rooms.JoinPublicRoom(Spades);
        backend.LetGo();
        // The second entry cancels the first, and the backend must agree on the room that remains.
        Assert.Throws<OperationCanceledException>(() => Loop.RunUntilEnd(first));
        Assert.Same(Loop.RunUntilEnd(second), ann.Rooms.RoomDto);
        Assert.Equal(ann.Rooms.RoomDto!.RoomId, Loop.RunUntilEnd(ann.Client.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId);
        Loop.Step(0.1);
        backend.Requests.Clear();
        Loop.Step(11);
        // One series of readings makes two requests in 11 seconds. If the first room's readings
        // had gone on as well, there would be more.
        Assert.Equal(2, backend.Requests.Count);
    }

    [Fact]
    public void A_room_whose_answer_was_lost_is_left()
    {
        // The request arrives and the room is opened, but the app sees a failure. CleanUp
        // therefore has to send the leave even though the app never received a room.
        backend.Unanswered = "POST /room";
        Assert.Throws<HttpRequestException>(() => Loop.RunUntilEnd(ann.Rooms.StartPrivateRoom(Spades)));
        Assert.NotNull(Loop.RunUntilEnd(ann.Client.Call(RoomApi.CheckForLobbyRoom)).Room);
        Loop.RunUntilEnd(ann.Rooms.CleanUp());
        Assert.Null(Loop.RunUntilEnd(ann.Client.Call(RoomApi.CheckForLobbyRoom)).Room);
    }

    [Fact]
    public void A_late_answer_brings_no_player_back_into_a_closed_room()
    {
        var ben = Loop.RunUntilEnd(backend.SignUp("ben"));
        // Invitations in both directions make the two friends, which comes before the invitation
        // to the room.
        Loop.RunUntilEnd(ann.Friends.InviteFriend(ben.Id));
        Loop.RunUntilEnd(ben.Friends.InviteFriend(ann.Id));
        Start();
        Loop.RunUntilEnd(ann.Rooms.InviteFriend(Loop.RunUntilEnd(ann.Friends.FindOtherUser(ben.Hash)).User!));
        Loop.RunUntilEnd(ben.Invitations.UpdateRoomInviteInbox());
        Loop.RunUntilEnd(ben.Rooms.JoinPrivateRoom(ben.Invitations.RoomInviteInbox[0]));
        Loop.Step(1);

        // The first reading is held while ann closes the room. Setting Held to null lets the
        // second reading pass but keeps the first waiting, so the older reading is answered last
        // and must not bring the players back.
        backend.Held = "GET /room/";
        var late = ben.Rooms.Update();
        Loop.RunUntilEnd(ann.Rooms.CleanUp());
        backend.Held = null;
        Assert.Null(Loop.RunUntilEnd(ben.Rooms.Update()));
        backend.LetGo();
        Loop.RunUntilEnd(late);
        Assert.Equal("", ben.Seats);
        Assert.Empty(ben.Errors);
    }

    [Fact]
    public void Stopping_and_starting_again_does_not_double_the_requests()
    {
        Start();
        backend.Requests.Clear();
        for (var i = 0; i < 3; i++)
        {
            ann.Rooms.StopUpdatingRoom();
            ann.Rooms.StartUpdatingRoom();
        }
        Loop.Step(14);
        // Each of the three starts reads at once, and the last one reads again after 5 and 10
        // seconds. Readings surviving an earlier stop would add to the 2.
        Assert.Equal(3 + 2, backend.Requests.Count);
        ann.Rooms.StopUpdatingRoom();
        Loop.Step(14);
        Assert.Equal(3 + 2, backend.Requests.Count);

        ann.Start();
        backend.Requests.Clear();
        Loop.RunUntilEnd(ann.Rooms.LeaveRoom());
        ann.Invitations.Refresh();
        ann.Invitations.Refresh();
        ann.Friends.Refresh();
        Loop.Step(14);
        // These are totals over the 14 seconds: calling Refresh twice in a row must not start a
        // second series of readings.
        Assert.Equal(2, backend.Requests.Count(sent => sent.EndsWith("/room-invites/inbox")));
        Assert.Equal(0, backend.Requests.Count(sent => sent.EndsWith("/friendrequests/inbox") || sent.EndsWith("/outbox")));
        ann.Invitations.CheckOutbox = true;
        Loop.Step(2);
        Assert.Equal(1, backend.Requests.Count(sent => sent.EndsWith("/room-invites/outbox")));
    }

    [Fact]
    public void After_a_pause_the_app_reads_all_lists_again()
    {
        ann.Start();
        Start();
        backend.Requests.Clear();
        // The four lists are requested within this call, before the loop is stepped, and in this
        // order.
        ann.Services.SendResumeEvent();
        Assert.Equal(
            [$"GET /user/{ann.Id}/room-invites/inbox", $"GET /user/{ann.Id}/room-invites/outbox",
             $"GET /user/{ann.Id}/friendrequests/inbox", $"GET /user/{ann.Id}/friendrequests/outbox"],
            backend.Requests.Take(4));

        // If the friends can't be read, the friend requests aren't read either.
        backend.Requests.Clear();
        backend.Lost = "/friends/list";
        // UpdateAll returns the failure as its result instead of throwing it.
        Assert.IsType<HttpRequestException>(Loop.RunUntilEnd(ann.Friends.UpdateAll(CancellationToken.None)));
        Assert.Single(backend.Requests);
    }

    [Fact]
    public void A_room_that_cannot_be_read_is_kept_but_the_readings_and_the_voices_end()
    {
        Start();
        ann.Voice.JoinChannel(new());
        backend.Lost = "GET /room/";
        // Half a minute of failed readings gives a single error, not one for each attempt.
        Loop.Step(30);
        Assert.Equal(["The connection was lost."], ann.Errors);
        Assert.Equal((true, false), (ann.Rooms.IsInRoom, ann.Voice.IsOpen));
        // The network is still down: Update returns the room that was kept and doesn't complain a
        // second time.
        Assert.NotNull(Loop.RunUntilEnd(ann.Rooms.Update()));
        Assert.Single(ann.Errors);
    }

    [Fact]
    public void A_connection_that_comes_back_in_time_ends_neither_the_room_nor_the_voices()
    {
        Start();
        ann.Voice.JoinChannel(new());
        // The two losses of 9 seconds must not add up, because the 5 seconds between them leave
        // time for a good reading. The occupancy event asks for a reading at the start of each
        // loss.
        for (var drop = 0; drop < 2; drop++)
        {
            backend.Lost = "GET /room/";
            EventController.InvokeRoomOccupancyChanged();
            Loop.Step(9);
            backend.Lost = null;
            Loop.Step(5);
        }
        Assert.Equal((0, true), (ann.Errors.Count, ann.Voice.IsOpen));
    }

    [Fact]
    public void A_listener_may_stop_the_readings_or_leave_the_room()
    {
        Start();
        // The listener stops the readings from within the update that one of them delivers; the
        // new state must still be kept.
        ann.Rooms.OnRoomUpdated += _ => ann.Rooms.StopUpdatingRoom();
        Loop.RunUntilEnd(ann.Rooms.PlayerSetReady());
        Loop.Step(6);
        Assert.Equal("1:ready", ann.Seats);

        // Both listeners are called from now on, so one update stops the readings and leaves the
        // room as well.
        ann.Rooms.OnRoomUpdated += _ => ann.Rooms.CleanUp().Forget();
        ann.Rooms.StartUpdatingRoom();
        Loop.Step(6);
        Assert.Null(ann.Seats);
    }

    [Fact]
    public void Without_a_room_some_actions_fail_and_others_do_nothing()
    {
        backend.Requests.Clear();
        // The first four actions end quietly. The two about being ready put a message into Errors
        // instead of throwing. None of the six sends a request.
        foreach (var idle in new[] { ann.Rooms.AddBot(), ann.Rooms.FillWithBots(), ann.Rooms.MakeRoomPublic(), ann.Rooms.LeaveLobby() })
            Loop.RunUntilEnd(idle);
        Assert.Empty(ann.Errors);
        foreach (var refused in new[] { ann.Rooms.PlayerSetReady(), ann.Rooms.PlayerSetNotReady() })
            Loop.RunUntilEnd(refused);
        Assert.Equal(["There is no room right now!", "There is no room right now!"], ann.Errors);
        Assert.Empty(backend.Requests);
    }

    /// <summary>The number of players, the backend's answer about voices, and what the app does.</summary>
    [Theory]
    [InlineData(4, "voice_only", "join-channel, talk, room")]
    [InlineData(4, "no_streaming", "join-channel, room")]
    [InlineData(4, null, "join-channel, room")]
    [InlineData(1, "voice_only", "room")]
    public void Voices_need_several_players_and_the_permission_of_the_backend(int players, string? state, string course)
    {
        // Requests with /live/ in their line are about voices, and all others get room 7. For a
        // game with one player the channel isn't even requested, although the backend would allow
        // voices.
        var app = OddApp(line =>
            line.Contains("/live/") ? state is null ? "" : $$"""{"channelName":"{{Guid.Empty}}","streamingStartState":"{{state}}"}"""
            : """{"roomId":7,"type":"private","game":{"gameCode":"SPADES"},"players":{"joined":[],"bots":[]}}""");
        Loop.RunUntilEnd(app.Rooms.StartPrivateRoom(new(11, "SPADES", players)));
        Assert.Equal(course, string.Join(", ", Told));
    }

    [Fact]
    public void After_a_player_was_thrown_out_the_others_talk_in_a_new_channel()
    {
        // The answers read these variables at each request, so assigning to them changes what the
        // backend says from then on. User 1 is the one who is signed in.
        var (match, players) = (Guid.NewGuid(), """{"userId":1,"user":{}},{"userId":2,"user":{}}""");
        var app = OddApp(line =>
            line.Contains("/live/") ? $$"""{"channelName":"{{match}}","streamingStartState":"voice_only"}"""
            : $$"""{"roomId":7,"type":"private","serverMatchId":"{{match}}","game":{"gameCode":"SPADES"},"players":{"joined":[{{players}}],"bots":[]} }""");
        Loop.RunUntilEnd(app.Rooms.StartPrivateRoom(Spades));
        Told.Clear();
        Loop.Step(5.1);
        // Further readings with an unchanged match must not join the channel again.
        Assert.DoesNotContain("talk", Told);

        match = Guid.NewGuid();
        // The event brings a reading that shows the new match. The regular reading that follows
        // must not join a second time.
        EventController.InvokeRoomOccupancyChanged();
        Loop.Step(5.1);
        Assert.Equal(["join-channel", "talk"], Told.Where(what => what != "room"));

        // The player who was thrown out doesn't ask for the new channel.
        (match, players) = (Guid.NewGuid(), "");
        Loop.Step(5.1);
        // Told isn't cleared before this step, so the single talk is the one from the previous
        // change.
        Assert.Single(Told, "talk");
    }

    [Fact]
    public void Voices_that_need_a_new_token_get_it_as_long_as_the_user_talks_in_this_room()
    {
        var match = Guid.NewGuid();
        // Kept apart from match, so that the backend can name a channel that doesn't belong to the
        // app's room.
        var channel = match;
        Action? duringTheAnswer = null;
        var app = OddApp(line =>
        {
            if (line.Contains("/live/"))
                duringTheAnswer?.Invoke();
            return line.Contains("/live/") ? $$"""{"channelName":"{{channel}}","streamingStartState":"voice_only"}"""
                : $$"""{"roomId":7,"type":"private","serverMatchId":"{{match}}","game":{},"players":{"joined":[],"bots":[]} }""";
        });
        Loop.RunUntilEnd(app.Rooms.StartPrivateRoom(Spades));
        // Starting the room joined once and the request for a new token joins again, which makes
        // 2. A channel of another match leaves it at 2, and the right one makes it 3.
        Assert.Equal(2, Ask());

        // The user has joined another room on another device.
        channel = Guid.NewGuid();
        Assert.Equal(2, Ask());
        channel = match;
        Assert.Equal(3, Ask());

        // The user stops talking while the new token is on its way, so the answer must not join
        // again. After CleanUp, the request isn't even sent.
        duringTheAnswer = app.Voice.LeaveChannel;
        Assert.Equal(3, Ask());
        Loop.RunUntilEnd(app.Rooms.CleanUp());
        Told.Clear();
        Ask();
        Assert.Empty(Told);

        int Ask()
        {
            app.Voice.Request();
            return app.Voice.Joined;
        }
    }

    [Fact]
    public void Voices_end_without_a_complaint_when_the_user_is_in_no_room_any_more()
    {
        Start();
        ann.Voice.JoinChannel(new());
        // Calls the backend past ann.Rooms, so the app still believes it is in the room when the
        // voices ask for a token.
        Loop.RunUntilEnd(ann.Client.Call(RoomApi.LeaveRoom.With(-1, new())));
        Logged.Clear();
        ann.Voice.Request();
        Assert.False(ann.Voice.IsOpen);
        // The one log line is the call itself; an error would have added another.
        Assert.StartsWith("[ServiceInvoker] Calling", Assert.Single(Logged));
    }

    [Fact]
    public void Voices_end_when_the_host_lets_strangers_in()
    {
        var (type, state) = ("private", "voice_only");
        var match = Guid.NewGuid();
        var app = OddApp(line => line.Contains("/live/") ? $$"""{"channelName":"{{match}}","streamingStartState":"{{state}}"}"""
            : $$"""{"roomId":7,"type":"{{type}}","serverMatchId":"{{match}}","game":{},"players":{"joined":[],"bots":[]} }""");
        Loop.RunUntilEnd(app.Rooms.StartPrivateRoom(Spades));
        Assert.True(app.Voice.IsOpen);

        (type, state) = ("public", "no_streaming");
        // Time for a reading that tells the app of the new type, before the voices ask again and
        // are refused.
        Loop.Step(6);
        app.Voice.Request();
        Assert.False(app.Voice.IsOpen);
    }

    [Fact]
    public void A_room_that_is_missing_in_the_answer_is_an_error()
    {
        var app = OddApp(_ => "");
        // Both ways into a private room have to fail with the same message instead of leaving the
        // app in a room it knows nothing about.
        foreach (var way in new[]
        {
            () => app.Rooms.StartPrivateRoom(Spades),
            () => app.Rooms.JoinPrivateRoom(new(new() { Room = new() { RoomId = 7, Game = new() } })),
        })
            Assert.Equal("No room returned!", Assert.Throws<InvalidOperationException>(() => Loop.RunUntilEnd(way())).Message);

        // Without a seat the backend is asked every five seconds, and once more when it tells of one.
        Told.Clear();
        var waiting = app.Rooms.JoinPublicRoom(Spades);
        // The questions come at 0, 5 and 10 seconds. Joining is a PUT, which OddApp doesn't note.
        Loop.Step(11);
        Assert.Equal(["check-user-in-room", "check-user-in-room", "check-user-in-room"], Told);
        EventController.InvokePublicRoomFound();
        // While waiting, an answer without a room means to go on asking. After an event that
        // announces a seat it is an error, which goes to the caller and not into Errors.
        Assert.Equal(
            "Endpoint CheckForLobbyRoom returned no room", Assert.Throws<InvalidOperationException>(() => Loop.RunUntilEnd(waiting)).Message);
        Assert.Empty(app.Errors);
    }

    [Fact]
    public void A_user_who_signs_out_no_longer_waits_for_a_seat()
    {
        var app = OddApp(_ => "{}");
        var waiting = app.Rooms.JoinPublicRoom(Spades);
        Loop.Step(1);
        Loop.RunUntilEnd(app.Users.Logout());
        // Signing out cancels the wait, so the caller isn't left with a task that never ends.
        // Neither CleanUp nor the next 11 seconds may read anything more.
        Assert.Throws<OperationCanceledException>(() => Loop.RunUntilEnd(waiting));
        Told.Clear();
        Loop.RunUntilEnd(app.Rooms.CleanUp());
        Loop.Step(11);
        Assert.Empty(Told);
        Assert.Empty(app.Errors);
    }

    [Fact]
    public void A_user_who_leaves_while_the_channel_changes_is_in_no_channel()
    {
        var (match, joins) = (Guid.NewGuid(), 0);
        // Declared before it is assigned because the reply function below refers to it.
        TestApp app = null!;
        app = OddApp(line =>
        {
            // The first request for a channel comes with the room and the second with the changed
            // match. The user leaves while that second answer is being made, so it arrives for a
            // room already left and must not open the voices.
            if (line.Contains("/live/") && ++joins == 2)
                app.Rooms.CleanUp().Forget();
            return line.Contains("/live/") ? $$"""{"channelName":"{{match}}","streamingStartState":"voice_only"}"""
                : $$"""{"roomId":7,"type":"private","serverMatchId":"{{match}}","game":{},"players":{"joined":[{"userId":1,"user":{} }],"bots":[]} }""";
        });
        Loop.RunUntilEnd(app.Rooms.StartPrivateRoom(Spades));
        match = Guid.NewGuid();
        Loop.Step(5.1);
        Assert.Equal((2, false), (joins, app.Voice.IsOpen));
    }

    /// <summary>
    /// Puts ann alone and not ready into a private room. It is separate from ann.Start(), which
    /// some tests call as well.
    /// </summary>
    private void Start()
    {
        Loop.RunUntilEnd(ann.Rooms.StartPrivateRoom(Spades));
        Assert.Equal("1:not", ann.Seats);
    }

    /// <summary>An app whose backend gives these answers. The app's readings and talks are noted in <see cref="LoopTest.Told"/>.</summary>
    private TestApp OddApp(Func<string, string> reply)
    {
        // Requests made during the sign-in get fixed answers and are not noted, so the reply
        // function and Told deal with what comes afterwards.
        var signedIn = false;
        var app = new TestApp(
            new Recorder
            {
                Reply = line =>
                {
                    if (!signedIn)
                        return (HttpStatusCode.OK, line.Contains("/user/me") ? User : """{"enabledNotifications":[],"enabledMarketing":[]}""");
                    // Notes readings by the last segment of their path, so "GET
                    // /room/check-user-in-room" becomes "check-user-in-room", while any reading of
                    // room 7 becomes "room".
                    if (line.StartsWith("GET"))
                        Told.Add(line.Contains("/room/7") ? "room" : line.Split(' ')[1].Split('/')[^1]);
                    return (HttpStatusCode.OK, reply(line));
                },
            }.Client(),
            "odd");
        app.Voice.Talked += () => Told.Add("talk");
        Loop.RunUntilEnd(app.Users.Login(new(null, null, "token"), CancellationToken.None));
        signedIn = true;
        return app;
    }

    /// <summary>
    /// The userId 1 has to match the player in the scripted rooms, since the app joins a changed
    /// channel only if its own user is among the players.
    /// </summary>
    private const string User =
        """{"userId":1,"userStatus":"online","profileImageVerifiedStatus":"none","userFlags":{"enabled":true,"activated":true}}""";
}
