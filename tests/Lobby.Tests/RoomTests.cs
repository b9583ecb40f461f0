/*
 * Plays through the waiting room of public and private games, for hosts and for guests, against a
 * backend on which the other players are plain clients that act by direct calls. A typical test
 * calls Enter, then Wait or Host, which put the user into a room and return the controller's
 * unfinished task; Join, GetReady, Befriend, Invite and Accept act on the backend. The app learns
 * of such changes by asking again, so tests step for more than five seconds, or call
 * EventController in place of an event. Network.Held, Lost and Refused disturb chosen requests.
 * The task ends with a GameRoomResult, whose Cancel tells that no match follows.
 */
using System.Net;
using System.Net.Sockets;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Rooms;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Rowan waits for other players. The device gets no events, so the app notices changes in the room only after up to five seconds.</summary>
public sealed class RoomTests : TableTest
{
    private const string Meanwhile = "Play the computer meanwhile";

    /// <summary>
    /// xUnit makes a new instance for each case, so each one begins with a registered game server.
    /// Tests that connect to a server of their own register another address.
    /// </summary>
    public RoomTests() => Run(Network.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777" })));

    [Theory]
    [InlineData(null, true, 1, "Plays for the first time")]
    [InlineData(900, false, 1, "Keeps the rating secret")]
    [InlineData(900, true, 0, "900 points")]
    [InlineData(900, true, 12, "No. 12 with 900 points")]
    public void A_rating_is_told_in_words(int? points, bool isShown, int rank, string text)
    {
        LobbyContent.Register();
        // No points means no rating at all, which differs from a rating that the player hides. A
        // rank of 0 leaves out the "No.".
        Assert.Equal(text, RoomRating.TextOf(points is { } rating ? new() { Rating = rating, ShowRating = isShown, Ranking = rank } : null));
    }

    [Fact]
    public void A_rating_that_could_not_be_read_is_asked_for_again()
    {
        LobbyContent.Register();
        var rating = new SceneObject("rating", Loop.Scene.Root).Add(new RoomRating());
        // A failed read looks like a player without a rating. The second call, for the same id 7,
        // must use its loader again and not keep that first answer.
        Run(rating.Show(7, _ => throw new HttpRequestException()));
        Assert.Contains("Plays for the first time", Texts);
        Run(rating.Show(7, _ => Task.FromResult<GameRatingDTO?>(new() { Rating = 900, ShowRating = true })));
        Assert.Contains("900 points", Texts);
    }

    /// <summary>
    /// The letters stand for seats: h is the host, r a player who is ready, n one who isn't, b a computer player, - a free seat. The capital letter
    /// is the user's seat.
    /// </summary>
    /// <param name="players">A letter for each seat.</param>
    /// <param name="invited">The seat of each invited friend; 0 on an older server, which names none.</param>
    /// <param name="seats">What the seats show.</param>
    [Theory]
    [InlineData("Hrnb", "", "Host|Ready x|Not ready x|Bot x")]
    [InlineData("hRnb", "", "Host|Ready|Not ready|Bot")]
    [InlineData("hrN-", "", "Host|Ready|(ready)|")]
    [InlineData("H--b", "0", "Host|Invited x|+ bot|Bot x")]
    [InlineData("H--b", "3", "Host|+ bot|Invited x|Bot x")]
    [InlineData("H--b", "43", "Host|Invited x|Invited x|Bot x")]
    [InlineData("H-bb", "", "Host|+|Bot x|Bot x")]
    [InlineData("H-", "", "Host|+")]
    [InlineData("public:rN--", "", "|||")]
    public void A_seat_tells_who_has_it_and_what_the_user_can_do(string players, string invited, string seats)
    {
        // The prefix marks a public room. Splitting at the colon and taking the last part gives
        // the seats with or without it.
        var isPublic = players.StartsWith("public:");
        players = players.Split(':')[^1];
        var room = Room(players, isPublic);
        // Each digit is a seat, so "43" invites two friends, to seats 4 and 3. The numbers from 4
        // on keep these friends apart from the players in the room. In "H--b" seat 4 has a
        // computer player, so the first friend shows in seat 2, the free one that is left; a 0
        // goes to the first free seat, too.
        var invitations = invited.Select((seat, number) => new RoomInviteData(new() { ToUser = Person(number + 4), Position = seat - '0' }));
        // Only the host may change the room, hence the test for a capital H. Without unlimited
        // bots, the last free seat can get a friend but no computer player, as "H-bb" shows.
        var shown = RoomSeat.Of(room, Me.UserId, canChange: players.Contains('H'), invitations, unlimitedBots: false);
        // Writes a seat as its status, followed by a mark for each thing the user can do:
        // "(ready)", "+" to invite, " bot" to add a computer player and " x" to remove.
        Assert.Equal(seats, string.Join('|', shown.Select(seat =>
            $"{seat.Status}{(seat.CanGetReady ? "(ready)" : "")}{(seat.CanInvite ? "+" : "")}{(seat.CanAddBot ? " bot" : "")}{(seat.CanRemove ? " x" : "")}")));
    }

    /// <summary>At the table, the user has the first colour and the partner has the third. Both are warm colours.</summary>
    [Theory]
    [InlineData("Hrrr", false, "1234")]
    [InlineData("Hrrr", true, "1324")]
    [InlineData("hrRr", true, "4213")]
    public void Players_have_the_same_colour_in_the_room_and_at_the_table(string players, bool hasTeams, string colours)
    {
        // With teams, seats 1 and 2 are partners, and so are 3 and 4. For "hrRr" the user in seat
        // 3 gets colour 1 and the partner in seat 4 gets colour 3, while seats 1 and 2 get 4 and
        // 2: "4213".
        var seats = RoomSeat.Of(Room(players, isPublic: false, hasTeams), Me.UserId, canChange: false, [], unlimitedBots: false);
        Assert.Equal(colours, string.Concat(seats.Select(seat => seat.Colour)));
    }

    [Fact]
    public void A_public_game_starts_once_when_all_players_are_ready()
    {
        Enter();
        var room = Wait("HEARTS");
        var others = Join("HEARTS", 2);
        Loop.Step(6);
        // The user and the two others; the app has learnt of them by asking.
        Assert.Contains("3 of 4 players", Texts);
        Assert.NotNull(FindButton(Meanwhile));
        others.AddRange(Join("HEARTS", 1));
        // The room is full now, but the app's report that the user is ready fails. Once requests
        // get through again, the app must repeat the report, or the room would wait forever.
        Network.Lost = "start-ready";
        Loop.Step(5.5);
        Network.Lost = null;
        Loop.Step(5.5);
        Assert.Contains("Waiting until everybody is ready…", Texts);
        Assert.Null(FindButton(Meanwhile));

        GetReady(others);
        // Stops at the very frame in which the countdown appears. When that is depends on the
        // app's last look at the room, so a fixed step could miss the first second.
        Loop.RunUntilEnd(Clock.NextFrameWhen(() => Texts.Contains("The game starts in 5")));
        var texts = new List<string>();
        for (var second = 0; !room.IsCompleted; second++)
        {
            texts.Add(Texts.Last());
            // An event about the room doesn't restart the countdown.
            EventController.InvokeRoomOccupancyChanged();
            Loop.Step(1);
            // Ends the loop with a failure if the room doesn't complete within about eight
            // seconds.
            Assert.InRange(second, 0, 7);
        }
        // Distinct removes a text that was seen in two samples, but it keeps the order, so a
        // countdown that jumped back up or skipped a number would show.
        Assert.Equal(
            ["The game starts in 5", "The game starts in 4", "The game starts in 3", "The game starts in 2", "The game starts in 1", "Let’s go!"],
            texts.Where(text => text.StartsWith("The game") || text.StartsWith("Let")).Distinct());
        var match = Loop.RunUntilEnd(room);
        Assert.Equal((false, false, 4), (match.Cancel, match.IsOffline, match.ClientData.AvatarDatas.Count));
    }

    /// <summary>The device gets the event about it, or none.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_who_leaves_during_the_countdown_stops_it(bool hears)
    {
        Enter();
        var room = Wait("GIN_RUMMY");
        var other = Join("GIN_RUMMY", 1);
        Loop.Step(6);
        GetReady(other);
        Loop.RunUntilEnd(Clock.NextFrameWhen(() => Texts.Contains("The game starts in 5")));
        Run(other[0].Call(RoomApi.LeaveRoom.With(-1, new())));
        if (hears)
            EventController.InvokeRoomOccupancyChanged();
        // With an event, half a second is enough. Without one, the app has to look at the room
        // again by itself, which takes up to five seconds.
        Loop.Step(hears ? 0.5 : 6.5);
        Assert.Contains("Looking for players…", Texts);
        Loop.Step(7);
        // Stopping the countdown also takes back the report that the user is ready. The same task
        // waits on, so the next player can complete it.
        Assert.Equal((false, false), (room.IsCompleted, AmIReady()));
        Assert.DoesNotContain(Texts, text => text.StartsWith("The game starts"));
        Assert.NotNull(FindButton(Meanwhile));
        Assert.NotNull(FindButton("close"));

        other = Join("GIN_RUMMY", 1);
        Loop.Step(6);
        GetReady(other);
        Loop.Step(12);
        Assert.Equal(2, Loop.RunUntilEnd(room).ClientData.AvatarDatas.Count);
    }

    [Fact]
    public void If_the_server_is_silent_after_the_countdown_the_user_can_leave()
    {
        Enter();
        var room = Wait("GIN_RUMMY");
        var other = Join("GIN_RUMMY", 1);
        Loop.Step(6);
        GetReady(other);
        Loop.RunUntilEnd(Clock.NextFrameWhen(() => Texts.Contains("The game starts in 5")));
        // The countdown goes on in the app without the server, but the match can't be read after
        // it. A loader shows then, and Escape must still work.
        Network.Held = "GET /room";
        Loop.Step(8);
        Assert.NotEmpty(Seen<InlineLoader>());
        Escape();
        Assert.True(Loop.RunUntilEnd(room).Cancel);
        // The answer comes when the user has left, and must not bring the room back.
        Network.LetGo();
        Loop.Step(1);
        Assert.Empty(Texts);
    }

    [Fact]
    public void A_player_who_comes_during_the_countdown_is_waited_for()
    {
        Enter();
        var room = Wait("HEARTS");
        var others = Join("HEARTS", 3);
        Loop.Step(6);
        GetReady(others);
        Loop.RunUntilEnd(Clock.NextFrameWhen(() => Texts.Contains("The game starts in 5")));
        Run(others[0].Call(RoomApi.LeaveRoom.With(-1, new())));
        // Another player's app reports that its user waits again, so the seat can be taken.
        Run(others[1].Call(RoomApi.UserIsReadyToStartGame.With(App.Rooms.RoomDto!.RoomId, new() { Flag = false })));
        // The newcomer replaces the one who left in the list, so that GetReady below speaks for
        // those who are in the room now.
        others[0] = Join("HEARTS", 1)[0];
        Loop.Step(8);
        // Eight seconds are more than the whole countdown, so it must have stopped for the new
        // player, who isn't ready yet.
        Assert.False(room.IsCompleted);
        GetReady(others);
        Loop.Step(12);
        Assert.Equal(4, Loop.RunUntilEnd(room).ClientData.AvatarDatas.Count);
    }

    [Fact]
    public void If_a_player_does_not_come_to_the_table_only_the_others_are_back_in_the_room()
    {
        Enter();
        // This test needs a game server that takes connections, so it starts one on a free local
        // port and registers that address.
        var port = Ports.FindFree();
        Run(Network.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = $"127.0.0.1:{port}" })));
        var place = new SceneObject("server", Loop.Scene.Root);
        var server = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = port })));
        server.StartAsServer();
        // One task goes through all three rounds: after each failed start the same controller must
        // lead the user back to the room or tell that the seat is gone.
        var playing = new GameRoomLoadingController(App, new(Find("GIN_RUMMY"), GameRoomType.Public)).Execute(default);
        Loop.Step(1);
        // In the first two rounds the other player leaves and the user keeps the seat. In the
        // last, the user's own seat is lost while the other stays.
        foreach (var isLate in new[] { false, false, true })
        {
            var other = Join("GIN_RUMMY", 1);
            Loop.Step(6);
            GetReady(other);
            Loop.Step(13);
            Assert.StartsWith("Getting your table ready", Assert.Single(Texts));

            if (isLate)
                LoseSeat();
            else
                Run(other[0].Call(RoomApi.LeaveRoom.With(-1, new())));
            // Holds the room's state back until the error has reached the app, so that the loader
            // can be seen before the app knows whether the user still has a seat.
            Network.Held = "GET /room";
            server.SendErrorToClients(server.Rooms.All.Single().MatchID, NetworkErrorType.GameStartTimeout);
            Loop.Step(3);
            Assert.NotEmpty(Seen<InlineLoader>());
            Network.LetGo();
            Loop.Step(1);
            Assert.Contains(isLate ? "Your seat is gone" : "Looking for players…", Texts);
            Assert.False(playing.IsCompleted);
        }
        Assert.Contains(Texts, text => text.StartsWith("The others waited, but your table wasn’t ready in time."));
        Press("OK");
        Loop.RunUntilEnd(playing);
    }

    [Fact]
    public void The_report_about_a_silent_game_server_names_the_user_and_the_room()
    {
        Enter();
        // This socket takes a local port and never reads or answers, so the address exists but the
        // handshake doesn't come back.
        using var silent = new UdpClient("127.0.0.1", 0);
        var address = $"{silent.Client.LocalEndPoint}";
        Run(Network.GameServer().Call(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = address })));
        new GameRoomLoadingController(App, new(Find("GIN_RUMMY"), GameRoomType.Public)).Execute(default).Forget();
        Loop.Step(1);
        var other = Join("GIN_RUMMY", 1);
        Loop.Step(6);
        GetReady(other);
        Loop.Step(13);
        // Noted before the long wait, so that the ids are those of the room whose match fails.
        var names = $"userId: {Users.UserProfile!.UserId}, roomId: {App.Rooms.RoomDto!.RoomId}";
        Loop.Step(30);
        Assert.Contains(Logged, line => line.StartsWith("The game server did not return the handshake") && line.Contains(names));
    }

    [Fact]
    public void A_user_waits_on_when_a_player_leaves_the_full_room()
    {
        Enter();
        Wait("GIN_RUMMY");
        var other = Join("GIN_RUMMY", 1)[0];
        Loop.Step(6);
        // In a full room the app reports the user as ready without being asked, as long as no game
        // against the computer is on.
        Assert.True(AmIReady());
        Run(other.Call(RoomApi.LeaveRoom.With(-1, new())));
        Loop.Step(5.5);
        Assert.False(AmIReady());
        // The offer doesn't return as soon as the player has left; it takes some further seconds
        // of waiting.
        Assert.Null(FindButton(Meanwhile));
        Loop.Step(6);
        Assert.NotNull(FindButton(Meanwhile));
    }

    /// <summary>The user answers yes or no, gives no answer, or loses the seat before; or the game against the computer ends before.</summary>
    [Theory]
    [InlineData("Yes", true)]
    [InlineData("No", false)]
    [InlineData("", false)]
    [InlineData("lost", false)]
    [InlineData("end", true)]
    public void A_user_who_plays_the_computer_meanwhile_is_asked_when_the_room_is_full(string answer, bool joins)
    {
        Enter();
        var room = Wait("GIN_RUMMY");
        // The room that the user has left doesn't report them as ready in the next one.
        Escape();
        Assert.True(Loop.RunUntilEnd(room).Cancel);
        room = Wait("GIN_RUMMY");
        Loop.Step(6);
        Press(Meanwhile);
        Loop.Step(6);
        // Two players at a table: the user and the computer. The room's task is still running
        // beside this game.
        Assert.Equal(2, Seen<PlayerUI>().Count());
        var others = Join("GIN_RUMMY", 1);
        Loop.Step(6);
        Assert.Contains("Everybody is here!", Texts);
        // The room is full, but a user who is playing must agree first, so the app doesn't report
        // them as ready.
        Assert.False(AmIReady());

        if (answer == "end")
        {
            var table = App.Network;
            // Ends the game from outside. The match id is only in the log, as the third word of
            // the line: "For matchID <id>".
            table.RequestCloseGameRoom(Guid.Parse(Logged.Last(line => line.StartsWith("For matchID")).Split(' ')[2]));
            table.DisconnectClient();
        }
        else if (answer == "lost")
        {
            LoseSeat();
            // With another player, the room is full again.
            Join("GIN_RUMMY", 1);
            Loop.Step(3);
        }
        else if (answer.Length > 0)
            Press(answer);
        // After an answer three seconds are enough. Without one, sixteen seconds pass, within
        // which the question must close by itself and count as a "No".
        Loop.Step(answer.Length > 0 ? 3 : 16);
        Assert.DoesNotContain("Everybody is here!", Texts);
        if (joins)
        {
            // The table of the game against the computer is closed before the match with the
            // others begins.
            Assert.Empty(Seen<PlayerUI>());
            GetReady(others);
            Loop.Step(12);
            Assert.Equal((true, false), (room.IsCompleted, room.Result.Cancel));
            return;
        }
        // Refusing gives up the seat but keeps the game: the table is still there, and the room's
        // task ends only when the user leaves it.
        Assert.Equal((2, false, false), (Seen<PlayerUI>().Count(), room.IsCompleted, App.Rooms.IsInRoom));
        LeaveTable();
        if (answer == "lost")
        {
            // The loss isn't told during the game, only after it.
            Loop.Step(1);
            Assert.Contains("Your seat is gone", Texts);
            Press("OK");
        }
        Assert.True(Loop.RunUntilEnd(room).Cancel);
    }

    [Fact]
    public void During_a_game_against_the_computer_the_question_goes_when_the_others_have_left()
    {
        Enter();
        Wait("GIN_RUMMY");
        Loop.Step(6);
        Press(Meanwhile);
        Loop.Step(6);
        // The second round shows that the question comes anew for the next player and that the
        // user hasn't lost the room by the first one.
        for (var attempt = 0; attempt < 2; attempt++)
        {
            var other = Join("GIN_RUMMY", 1)[0];
            Loop.Step(6);
            Assert.Contains("Everybody is here!", Texts);
            Run(other.Call(RoomApi.LeaveRoom.With(-1, new())));
            Loop.Step(6);
            Assert.DoesNotContain("Everybody is here!", Texts);
        }
        Assert.True(App.Rooms.IsInRoom);
    }

    [Fact]
    public void Losing_the_room_does_not_disturb_a_game_against_the_computer_and_is_told_after_it()
    {
        Enter();
        var room = Wait("GIN_RUMMY");
        Loop.Step(6);
        Press(Meanwhile);
        Loop.Step(6);
        // Each request about a room fails from here on, long enough for the app to give the room
        // up. The table must stay, and no dialog may cover it.
        Network.Lost = "/room";
        Loop.Step(20);
        Assert.Equal((2, false), (Seen<PlayerUI>().Count(), room.IsCompleted));
        Assert.Empty(Seen<ErrorDialogView>());
        LeaveTable();
        Loop.Step(2);
        Assert.Contains("Your seat is gone", Texts);
        Press("OK");
        Assert.True(Loop.RunUntilEnd(room).Cancel);
    }

    [Fact]
    public void A_room_that_can_not_be_read_three_times_is_over()
    {
        Enter();
        var room = Wait("GIN_RUMMY");
        Network.Lost = "GET /room";
        Loop.Step(9);
        // After nine seconds the app can't have failed three times yet; ten seconds later it has.
        Assert.False(room.IsCompleted);
        Loop.Step(10);
        // The task fails instead of ending as cancelled. Its Exception is an aggregate, so the
        // error of the request is the inner one.
        Assert.IsType<HttpRequestException>(room.Exception?.InnerException);
        Assert.Empty(Seen<DynamicRoomView>());
    }

    [Fact]
    public void A_host_fills_the_room_and_starts_when_the_guests_are_ready()
    {
        Enter();
        var room = Host("SPADES");
        var marlowe = SignUp("Marlowe");
        Befriend(marlowe);
        Befriend(SignUp("Poppy"));
        Press("Add computer");
        Loop.Step(0.5);
        Assert.Contains("Fill the free seats, then the game can start", Texts);
        Press("Add computer");
        Loop.Step(0.5);
        // Of four seats, the host and two computer players have three. The last one is kept for a
        // friend, so the button goes.
        Assert.Null(FindButton("Add computer"));
        Assert.Contains("Invite a friend to the free seat, then the game can start", Texts);
        Press("Invite a friend");
        Loop.Step(2);
        Assert.Contains("0/1 selected", Texts);
        // Two friends may have the same name, but not the same id.
        Assert.All(Seen<InviteFriendControl>(), row => Assert.Contains(Texts, text => text.Contains($"#{row.Friend.UserHash}")));
        // Both friends are tapped in the order of their names, but only one seat is free. The
        // second tap must not push out Marlowe, who accepts the invitation below.
        foreach (var friend in Seen<InviteFriendControl>().OrderBy(friend => friend.Friend.DisplayName))
            Loop.Pointer.Tap(friend);
        Assert.Contains("1/1 selected", Texts);
        Type(Key.Enter);
        Assert.Contains("Invited", Texts);

        Accept(marlowe);
        Loop.Step(5.5);
        // The button is there as soon as the seats are filled, but it can't be used until the
        // guest is ready, too.
        Assert.False(FindButton("Start the game")!.CanBePressed);
        GetReady([marlowe]);
        Loop.Step(5.5);
        Type(Key.Enter);
        Loop.Step(7);
        var match = Loop.RunUntilEnd(room);
        // The match has the user as its host and the two computer players that were added.
        Assert.Equal((false, true, 2), (match.Cancel, match.ClientData.UserData.IsHost, match.ClientData.BotsData.Count));
    }

    [Fact]
    public void A_host_with_a_thousand_friends_can_choose_at_once_and_a_search_keeps_the_choice()
    {
        Enter();
        var window = Loop.RunUntilEnd(App.Screens.Open(() => new InviteFriendsView(), default));
        // Two free seats, and a list long enough to show whether the window is ready within half a
        // second.
        window.SetData(new(2, [.. Persons(1000).Select(friend => new InviteFriendControl.Data(friend))]));
        var invited = window.InviteFriends.Select(default);
        Loop.Step(0.5);
        Loop.Pointer.Tap(Seen<InviteFriendControl>().First());
        // Filtering replaces the rows on the screen. The friend chosen before isn't among them,
        // but still counts.
        Seen<TextField>().Single().Text = "marlowe";
        Loop.Step(0.5);
        Loop.Pointer.Tap(Seen<InviteFriendControl>().First());
        Assert.Contains("2/2 selected", Texts);
        Seen<TextField>().Single().Text = "nobody";
        Loop.Step(0.5);
        Assert.Contains("None of your friends has this name.", Texts);
        Press("Invite");
        // A search without a result doesn't block the invitation. The friends come in the order in
        // which they were chosen.
        Assert.Equal(["Odette", "Marlowe"], Loop.RunUntilEnd(invited).Select(friend => friend.DisplayName));
    }

    [Fact]
    public void Computer_players_sit_where_the_host_wants_them_and_leave_the_partners_seat_to_a_friend()
    {
        Enter();
        Host("SPADES");
        var marlowe = SignUp("Marlowe");
        Befriend(marlowe);
        Network.Held = "add-bot";
        AddToLastSeat();
        // The room is shown anew before the answer comes. Another press must not add another player.
        EventController.InvokeRoomOccupancyChanged();
        Loop.Step(0.5);
        AddToLastSeat();
        Network.LetGo();
        Loop.Step(0.5);
        // Two presses were made while the first answer was held, and just one player was added. It
        // sits in seat 4, whose button was pressed.
        Assert.Equal([4], Bots());
        AddToLastSeat();
        Assert.Equal([3, 4], Bots());

        Invite(marlowe);
        Accept(marlowe);
        Loop.Step(5.5);
        // Seats 3 and 4 are taken by computer players, so the friend gets seat 2, next to the
        // host.
        Assert.Equal(2, App.Rooms.RoomDto!.Find(Id(marlowe))!.Position);

        // Each free seat can have such a button. The last one on the screen belongs to the free
        // seat with the highest number.
        void AddToLastSeat()
        {
            Loop.Pointer.Tap(Seen<Button>().Last(button => button.Object.Find<Label>()?.Text == "Add computer"));
            Loop.Step(0.5);
        }

        // Reads the app's copy of the room, in the order of the seats, so that the order in which
        // the players were added doesn't matter.
        IEnumerable<long> Bots() => App.Rooms.RoomDto!.Players.Bots.Select(bot => (long)bot.Position).Order();
    }

    [Fact]
    public void A_host_who_lets_strangers_in_waits_until_they_are_ready()
    {
        Enter();
        Host("GIN_RUMMY");
        // A local address is enough here: the test only needs the app to regard itself as being in
        // a channel.
        App.Voice.Load("udp://127.0.0.1:9");
        App.Voice.JoinChannel(new() { StreamingStartState = LiveStreamStartStateEnumDTO.Nostreaming });
        Press("Let strangers in");
        Loop.Step(0.5);
        Press("OK");
        Loop.Step(0.5);
        // Friends who could still talk would have an advantage over strangers.
        Assert.False(App.Voice.IsInChannel);
        var others = Join("GIN_RUMMY", 1);
        Loop.Step(6);
        Assert.Contains("Waiting until everybody is ready…", Texts);
        GetReady(others);
        Loop.Step(5.5);
        Assert.Contains(Texts, text => text.StartsWith("The game starts"));
    }

    [Fact]
    public void A_host_who_lets_strangers_in_joins_those_who_wait_already()
    {
        Enter();
        var room = Host("SPADES");
        // These two wait in a public room before the host opens the private one, so the host has
        // to be brought together with them.
        Join("SPADES", 2);
        Press("Let strangers in");
        Loop.Step(0.5);
        Press("OK");
        Loop.Step(6);
        Assert.False(room.IsCompleted);
        Assert.Contains("3 of 4 players", Texts);
    }

    [Fact]
    public void A_host_who_has_to_wait_before_letting_strangers_in_keeps_the_room()
    {
        Enter();
        var room = Host("SPADES");
        (Network.Refused, Network.Refusal, Network.RefusalError) = ("make-public", HttpStatusCode.Conflict, "SEAT_MISSED");
        Press("Let strangers in");
        Loop.Step(0.5);
        Press("OK");
        Loop.Step(0.5);
        // A refusal is told, but it isn't the end of the room: the task runs on, and the room is
        // still private, so the button stays.
        Assert.Contains("Please wait for your next seat", Texts);
        Press("OK");
        Loop.Step(6);
        Assert.False(room.IsCompleted);
        Assert.NotNull(FindButton("Let strangers in"));
    }

    [Fact]
    public void A_host_whose_guest_leaves_during_the_countdown_can_invite_another()
    {
        Enter();
        Host("GIN_RUMMY");
        var marlowe = SignUp("Marlowe");
        Befriend(marlowe);
        Invite(marlowe);
        Accept(marlowe);
        GetReady([marlowe]);
        Loop.Step(5.5);
        Press("Start the game");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.StartsWith("The game starts"));
        Run(marlowe.Call(RoomApi.LeaveRoom.With(-1, new())));
        // The countdown has to stop, and the guest's seat has to become free on the host's screen
        // again. The room itself stays open.
        Loop.Step(16);
        Assert.NotNull(FindButton("Invite a friend"));
        Assert.False(FindButton("Start the game")!.CanBePressed);
    }

    [Fact]
    public void A_seat_is_free_again_when_the_friend_declines()
    {
        Enter();
        Host("GIN_RUMMY");
        var marlowe = SignUp("Marlowe");
        Befriend(marlowe);
        Invite(marlowe);
        Assert.Contains("Invited", Texts);
        Run(marlowe.Call(UserApi.DeclineUserRoomInvite(App.Rooms.RoomDto!.RoomId, Id(marlowe))));
        // The app gets no event about the refusal, so the seat changes only when it reads the
        // invitations again.
        Loop.Step(16);
        Assert.DoesNotContain("Invited", Texts);
        Assert.NotNull(FindButton("Invite a friend"));
    }

    [Fact]
    public void A_private_game_does_not_start_with_the_host_and_computers_only()
    {
        // Without this flag the last free seat takes no computer player, and the three presses
        // below couldn't fill the room.
        Enter(Nimbrel.Flags.FeatureFlagsConstants.UnlimitedBotsInPrivate);
        Host("SPADES");
        for (var bot = 0; bot < 3; bot++)
        {
            Press("Add computer");
            Loop.Step(0.5);
        }
        Press("Start the game");
        Loop.Step(0.5);
        Assert.Contains("No friend here yet", Texts);
        Press("OK");
        Loop.Step(0.5);
        // The message doesn't change the room, so the host can press again. The check below proves
        // that the app didn't even report the host as ready.
        Assert.True(FindButton("Start the game")!.CanBePressed);
        Assert.DoesNotContain(Network.Requests, line => line.EndsWith("start-ready"));
    }

    /// <summary>The server doesn't hear from the app until the seat is lost.</summary>
    [Theory]
    [InlineData(40, "The server heard nothing from this computer")]
    [InlineData(0, "You have joined another game on another device.")]
    public void A_host_who_loses_the_room_is_told_why(double silence, string told)
    {
        Enter();
        var room = Host("GIN_RUMMY");
        if (silence > 0)
        {
            // While its requests are held, the app hears nothing from the server. The seat is
            // taken away the same way in both rows, so only this silence decides which reason is
            // told.
            Network.Held = "GET /room";
            Loop.Step(silence);
        }
        LoseSeat();
        Network.LetGo();
        Loop.Step(6);
        Assert.Contains("Your room is closed", Texts);
        Assert.Contains(Texts, text => text.StartsWith(told));
        Press("OK");
        Assert.True(Loop.RunUntilEnd(room).Cancel);
    }

    [Fact]
    public void A_user_who_looks_for_another_game_on_another_device_is_told_why_the_seat_has_gone()
    {
        Enter();
        var room = Wait("GIN_RUMMY");
        // The same user, with the client of the app, but with the token of another device. That
        // takes the seat in the first room away.
        Run(App.Backend.Client.Call(LobbyApi.JoinLobby.With(Find("HEARTS").GameId, new() { DeviceToken = "another" })));
        Loop.Step(6);
        Assert.Contains(Texts, text => text.StartsWith("You have joined another game on another device."));
        Press("OK");
        Assert.True(Loop.RunUntilEnd(room).Cancel);
        // Closing the old room must not give up the new seat, which belongs to the same user.
        Assert.Equal("HEARTS", Loop.RunUntilEnd(App.Backend.Client.Call(RoomApi.CheckForLobbyRoom)).Room?.Game?.GameCode);
    }

    /// <summary>The host leaves, or removes the guest. The device gets an event about it, or none.</summary>
    [Theory]
    [InlineData(true, true, "Your friend has left", false)]
    [InlineData(true, false, "Your friend has left", false)]
    [InlineData(false, true, "Your friend has freed it for another player.", false)]
    [InlineData(false, false, "Your friend has freed it, or", false)]
    [InlineData(true, true, "Your friend has left", true)]
    public void A_guest_who_loses_the_seat_leaves_the_room_and_is_told_why(bool isOver, bool hears, string told, bool isStarting)
    {
        Enter();
        var marlowe = SignUp("Marlowe");
        Befriend(marlowe);
        // The friend hosts this room by direct calls, and the app enters it by the invitation, as
        // a guest.
        var hosted = Loop.RunUntilEnd(marlowe.Call(RoomApi.CreateRoom.With(new()
        {
            GameId = Find("GIN_RUMMY").GameId,
            Type = RoomTypeEnumDTO.Private,
            NumberOfPlayers = 2,
        })));
        Run(marlowe.Call(RoomApi.InviteFriendToRoom.With(hosted.RoomId, new() { FriendUserId = Users.UserProfile!.UserId })));
        Run(App.Invitations.UpdateRoomInviteInbox());
        var rooms = App.Rooms;
        var invitation = App.Invitations.RoomInviteInbox[0];
        var game = new GamesFlow(App).GameFlow(new SelectGameResult(null, GameRoomType.PrivateClient, invitation), default);
        Loop.Step(1);
        // Enter reports the guest as ready, which a start by the host needs.
        Type(Key.Enter);
        Assert.Contains("Ready", Texts);
        if (isStarting)
        {
            GetReady([marlowe]);
            Loop.Step(6);
            Assert.Contains(Texts, text => text.StartsWith("The game starts"));
        }

        if (isOver)
            Run(marlowe.Call(RoomApi.LeaveRoom.With(-1, new())));
        else
            Run(marlowe.Call(RoomApi.KickFromRoom.With(hosted.RoomId, new() { UserId = Users.UserProfile!.UserId })));
        // The event tells the app the exact reason. Without it, the app sees only that the seat is
        // gone, so the text for a removed guest names more than one possibility. The cast gives
        // the two method groups a common type.
        if (hears)
            (isOver ? (Action)EventController.InvokeHostLeftRoom : EventController.InvokeKickedFromRoom)();
        Loop.Step(6);
        Assert.False(rooms.IsInRoom);
        Assert.Contains(Texts, text => text.StartsWith(told));
        Press("OK");
        Loop.RunUntilEnd(game);
        Loop.Step(1);
        Assert.Empty(Texts);
    }

    /// <summary>
    /// Builds a room from the letters of the tests. There must be a capital letter, or First
    /// throws. In "Hrnb", the user sits in position 1, two others in 2 and 3 and a computer player
    /// in 4; a "-" adds nobody but still counts for PlayersMax.
    /// </summary>
    private static RoomData Room(string players, bool isPublic, bool hasTeams = false)
    {
        var me = players.First(char.IsUpper);
        return new(new()
        {
            RoomId = 7,
            UserId = isPublic ? 0 : me == 'H' ? Me.UserId : Person(0).UserId,
            Type = isPublic ? RoomTypeEnumDTO.Public : RoomTypeEnumDTO.Private,
            Game = new() { PlayersMax = players.Length },
            Players = new()
            {
                Joined = [.. players.Index().Where(seat => seat.Item is not ('b' or '-')).Select(seat =>
                {
                    // The number of a person is the index of the seat, so a small h in the first
                    // seat is the same Person(0) whom the room names as its host.
                    var user = seat.Item == me ? MeAsOthersSee : Person(seat.Index);
                    return new PlayerDTO(char.ToLowerInvariant(seat.Item) == 'r') { Position = seat.Index + 1, UserId = user.UserId, User = user };
                })],
                Bots = [.. players.Index().Where(seat => seat.Item == 'b').Select(seat => new RoomBotDTO { Position = seat.Index + 1 })],
                Teams = new() { TeamPlayersMap = hasTeams ? new() { ["1"] = [] } : null },
            },
        });
    }

    /// <summary>Takes the user out of the room on the backend.</summary>
    private void LoseSeat() => Run(App.Backend.Client.Call(RoomApi.LeaveRoom.With(-1, new())));

    /// <summary>
    /// Looks the guest up by hash, because InviteFriend takes the user's data and not an id. The
    /// app must be in a room.
    /// </summary>
    private void Invite(ApiClient guest)
    {
        var hash = Loop.RunUntilEnd(guest.Call(UserApi.GetCurrentUser)).UserHash!;
        Run(App.Rooms.InviteFriend(Loop.RunUntilEnd(App.Friends.FindOtherUser(hash)).User!));
    }

    /// <summary>
    /// Takes the first invitation in the guest's inbox, so there must be one. Its token is needed
    /// for a private room.
    /// </summary>
    private void Accept(ApiClient guest)
    {
        var invitation = Loop.RunUntilEnd(guest.Call(UserApi.GetUserRoomInvitesInbox.With(Id(guest)))).Invite![0];
        Run(guest.Call(RoomApi.JoinRoom.With(invitation.Room!.RoomId, new() { AccessToken = invitation.AccessToken })));
    }

    private void LeaveTable()
    {
        Press("menu");
        Loop.Step(1);
        Press("Leave table");
    }

    /// <summary>
    /// Reads the app's copy of the room, which can be some seconds old. It fails if the user has no
    /// room or no seat in it.
    /// </summary>
    private bool AmIReady() => App.Rooms.RoomDto!.Find(Users.UserProfile!.UserId)!.IsReadyToPlay;

    /// <summary>
    /// Joins a public room and starts its controller. The task comes back unfinished, and the
    /// caller steps the loop and reads the result.
    /// </summary>
    private Task<GameRoomResult> Wait(string game)
    {
        var rooms = App.Rooms;
        Run(rooms.JoinPublicRoom(Find(game)));
        Loop.Step(0.1);
        var room = new PublicRoomController(App, rooms.RoomDto!).WaitForReady(default);
        Loop.Step(0.5);
        return room;
    }

    /// <summary>
    /// Does the same as Wait for a private room with the user as its host.
    /// </summary>
    private Task<GameRoomResult> Host(string game)
    {
        var rooms = App.Rooms;
        Run(rooms.StartPrivateRoom(Find(game)));
        var room = new PrivateRoomHostController(App, rooms.RoomDto!).WaitForReady(default);
        Loop.Step(0.5);
        return room;
    }

    /// <summary>
    /// Each call makes new accounts, but their names start again with StrangerA. The backend seats
    /// them at once; the app shows them only after its next look.
    /// </summary>
    private List<ApiClient> Join(string game, int count) => [.. Enumerable.Range(0, count).Select(i =>
    {
        var other = SignUp($"Stranger{(char)('A' + i)}");
        Run(other.Call(LobbyApi.JoinLobby.With(Find(game).GameId, new())));
        return other;
    })];

    /// <summary>
    /// Uses the id of the user's own room, so the app must be in it and the others must have been
    /// put into the same one.
    /// </summary>
    private void GetReady(IEnumerable<ApiClient> others)
    {
        foreach (var other in others)
            Run(other.Call(RoomApi.UserIsReadyToStartGame.With(App.Rooms.RoomDto!.RoomId, new() { Flag = true })));
    }

    /// <summary>
    /// The request has to be in the app's inbox before it can be accepted, hence the update
    /// between. It accepts the first one, so no other request may be open.
    /// </summary>
    private void Befriend(ApiClient other)
    {
        var me = Users.UserProfile!.UserId;
        Run(other.Call(UserApi.SendFriendRequest.With(Id(other), me)));
        Run(App.Friends.UpdateAll(default));
        Run(App.Friends.RespondFriendRequest(App.Friends.FriendInviteInbox[0], accept: true));
    }
}
