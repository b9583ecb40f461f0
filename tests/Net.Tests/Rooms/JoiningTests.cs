/*
 * Runs a game server and several client devices against each other and checks what each of them is
 * told about joining, leaving, pausing, losing contact and failing to connect. A test builds a
 * request with Wish, passes it to Join, and moves time on with Loop.Step, so that waits of a
 * minute cost little real time. Devices collect their events as lines in Heard; Hear returns those
 * lines and empties the list, which is why many tests call it just to drop earlier events. The
 * order of joins matters, because it decides the connection numbers that appear in the expected
 * lines.
 */
using System.Net;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Tests.Transport;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

public sealed class JoiningTests : RoomsTest
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so each one starts with a freshly started
    /// server.
    /// </summary>
    public JoiningTests() => Server.Network.StartAsServer();

    /// <summary>
    /// Ann takes number 1 and her two computer players 2 and 3, so Bob, as number 4, fills the
    /// table. The server begins in the same moment, while the devices are still quiet after 0.7
    /// seconds and begin by 1.1 seconds.
    /// </summary>
    [Fact]
    public void A_game_begins_on_the_server_when_the_last_player_joins_and_a_second_later_on_the_devices()
    {
        var ann = Join(Wish("ann", isHost: true, bots: 2));
        Loop.Step(2);
        Assert.Empty(Server.Heard);

        var bob = Join(Wish("bob"));
        const string AllPlayers = "all there: 1=ann 2=-1 3=-2 4=bob";
        Assert.Equal([AllPlayers], Hear(Server));
        Loop.Step(0.7);
        Assert.Empty(ann.Heard);
        Loop.Step(0.4);
        Assert.Equal([AllPlayers], Hear(ann));
        Assert.Equal([AllPlayers], Hear(bob));

        // The team of computer players holds connection numbers, the same 2 and 3 as in the line
        // above, and not their user names.
        Assert.Equal([2u, 3u], bob.Match!.ClientsConnectedData.Teams["bots"]);
        Assert.Equal([new("host", "ann")], bob.Match.GameRuleSettings);
        Assert.NotNull(bob.Match.ClientsConnectedData.GameRoot);
        // The match data on the server has no game root, unlike the data on a device, so code that
        // both sides use has to cope with null here.
        Assert.Null(Server.Match!.ClientsConnectedData.GameRoot);
        Assert.Equal(("ann", true, 77), (Server.Match.UserData.UserID, Server.Match.UserData.IsHost, Server.Match.RoomData.RoomID));
    }

    /// <summary>
    /// Bob opens a public room for Hearts, but the values of the host replace his once she joins.
    /// She asks for nine computer players and gets two, since only two of the four seats are left.
    /// </summary>
    [Fact]
    public void The_first_to_join_makes_the_room_and_the_host_decides_what_is_played()
    {
        Join(Wish("bob", game: GameMode.Hearts, isPrivate: false));
        Join(Wish("ann", isHost: true, bots: 9));
        Assert.Equal(["all there: 1=bob 2=ann 3=-1 4=-2"], Hear(Server));
        Assert.Equal(
            (GameMode.Spades, true, "ann"),
            (Server.Match!.RoomData.GameMode, Server.Match.RoomData.IsPrivateRoom, Server.Match.GameRuleSettings[0].SettingValue));
    }

    [Fact]
    public void The_host_can_not_name_a_player_of_the_room_as_a_computer_player()
    {
        Join(Wish("bob"));
        // Of the four names only one becomes a computer player: Bob and Ann are already in the
        // room as people, and the second "-1" repeats the first.
        Join(Wish("ann", isHost: true) with { BotsData = [new("bob", ""), new("ann", ""), new("-1", ""), new("-1", "")] });
        // A person can't use the name of a computer player either. This refused connection still
        // uses up number 4, which is why Cid gets 5 below.
        Assert.Equal(["AlreadyInRoom"], Hear(Join(Wish("-1"))));
        Join(Wish("cid"));
        Assert.Equal(["all there: 1=bob 2=ann 3=-1 5=cid"], Hear(Server));
    }

    /// <summary>
    /// Goes through the reasons for a refusal in turn: the same user twice, no free seat, a game
    /// already begun, and a request for an unknown match with a mode that is no game.
    /// </summary>
    [Fact]
    public void A_player_who_is_not_let_in_learns_why_and_the_room_is_not_told()
    {
        var ann = Join(Wish("ann", isHost: true, bots: 2));
        Assert.Equal(["AlreadyInRoom"], Hear(Join(Wish("ann"))));
        var bob = Join(Wish("bob"));
        var late = Join(Wish("cid"));
        Assert.Equal(["RoomFull"], Hear(late));
        Loop.Step(2);
        Hear(ann);

        // Bob's seat doesn't become free for Dan when Bob leaves a running game; from then on the
        // answer is JoinedInProgressGame and not RoomFull.
        bob.Network.DisconnectClient();
        Loop.Step(1.1);
        Hear(ann);
        Assert.Equal(["JoinedInProgressGame"], Hear(Join(Wish("dan"))));
        Assert.Equal(["Unexpected"], Hear(Join(Wish("eve", game: GameMode.SIZE, match: Guid.NewGuid()))));

        // A refused device can still disconnect and hears "left" itself. Ann must hear nothing of
        // it, and the room count of 1 shows that Eve's request has left no room behind.
        late.Network.DisconnectClient();
        Loop.Step(1.1);
        Assert.Equal(["left"], Hear(late));
        Assert.Empty(ann.Heard);
        Assert.Equal(1, Server.Network.Rooms.Count);
    }

    [Fact]
    public void A_player_who_leaves_first_says_why_and_the_last_person_closes_the_room()
    {
        var (ann, bob) = (Join(Wish("ann", isHost: true, bots: 2)), Join(Wish("bob")));
        Loop.Step(1.1);
        Hear(ann);
        Hear(bob);
        Hear(Server);

        // The bytes travel as the reason for leaving and show up as hex, 0107. The second call
        // must change nothing: the others hear the reason once.
        ann.Network.DisconnectClient([1, 7]);
        ann.Network.DisconnectClient([1, 7]);
        // The reason arrives within half a second, but the connection closes only about a second
        // after the call. That is why "is gone" is checked after a further 0.6 seconds.
        Loop.Step(0.5);
        Assert.Equal(["1 quits 0107"], Hear(Server));
        Assert.Equal(["1 quits 0107"], Hear(bob));
        Loop.Step(0.6);
        Assert.Equal(["1 quits 0107", "closed", "left"], Hear(ann));
        Assert.Equal(["1 is gone"], Hear(bob));
        Assert.Equal(["1 is gone"], Hear(Server));

        // Unlike DisconnectClient, EndConnection ends things at once and without an event on the
        // device itself. Computer players don't keep a room open, so the server closes it when
        // Bob, the last person, goes.
        bob.Network.EndConnection();
        Loop.Step(0.1);
        Assert.Empty(bob.Heard);
        Assert.Equal(["closed", "4 is gone"], Hear(Server));
        Assert.Equal(0, Server.Network.Rooms.Count);
        Assert.Equal(INetworkManagerMode.Offline, bob.Network.GetMode());
        // Without a connection these members still answer, with fixed values: no ping, a send
        // queue that counts as endlessly long, and no health.
        Assert.Equal((0, int.MaxValue, 0), (bob.Network.Ping, bob.Network.GetSendQueueCount(), bob.Network.GetNormalizedHealth()));
    }

    /// <summary>
    /// A private game waits 60 seconds for a silent player and a public one 30. With 60, the checks
    /// fall at 3 seconds (nothing yet), 5 (away), 59 (still only away) and 62 (gone).
    /// </summary>
    [Theory]
    [InlineData(true, 60)]
    [InlineData(false, 30)]
    public void A_player_out_of_reach_is_away_at_first_and_then_gone(bool isPrivate, int seconds)
    {
        var (ann, bob) = (Join(Wish("ann", isHost: true, bots: 2, isPrivate: isPrivate)), Join(Wish("bob")));
        Loop.Step(1.1);
        Hear(ann);
        bob.IsCutOff = true;
        Loop.Step(3);
        Assert.Empty(ann.Heard);
        Loop.Step(2);
        Assert.Equal(["4 is away, 1 in all"], Hear(ann));
        Loop.Step(seconds - 6);
        Assert.Empty(ann.Heard);
        Loop.Step(3);
        Assert.Equal(["4 is gone"], Hear(ann));
        // Only the last line is compared, because Bob's earlier events were not cleared and still
        // stand before it.
        Assert.Equal("ConnectionLost", Hear(bob)[^1]);
    }

    [Fact]
    public void Only_the_host_can_pause_a_private_game_which_then_stops_for_all()
    {
        var (ann, bob) = (Join(Wish("ann", isHost: true, bots: 2)), Join(Wish("bob")));
        // The server listens too, since a pause has to stop its side of the game as well as the
        // devices.
        foreach (var device in new[] { ann, bob, Server })
            device.Network.AddGamePausedListener(Match, (user, isPaused) => device.Heard.Add($"{user} pauses {isPaused}"));
        Loop.Step(1.1);
        foreach (var device in new[] { ann, bob, Server })
            Hear(device);

        // Bob asks first, so if his request counted, a line with his name would appear before
        // Ann's. His chat message comes back to him as well as to Ann, but raises no event on the
        // server.
        bob.Network.PauseGame(true);
        ann.Network.PauseGame(true);
        bob.Network.SendChatMessage("hello");
        Loop.Step(0.1);
        Assert.Equal(["ann pauses True", "4 says hello"], Hear(ann));
        Assert.Equal(["ann pauses True", "4 says hello"], Hear(bob));
        Assert.Equal(["ann pauses True"], Hear(Server));
    }

    /// <summary>
    /// Each device sends back whatever it receives, so one entry in Told proves both directions and
    /// shows which seat the server takes for the sender.
    /// </summary>
    [Fact]
    public void Game_messages_reach_one_seat_and_come_back_with_their_sender()
    {
        foreach (var device in new[] { Join(Wish("ann", isHost: true, bots: 2)), Join(Wish("bob")) })
        {
            var messenger = device.Network.OpenClientMessenger(Match);
            messenger.OnBinaryMessage += messenger.Send;
            messenger.OnActionMessage += messenger.Send;
            // Messengers are told apart by match. This one fails the test if it receives a message
            // of the game, and the next one sends a message that must not reach the server's
            // messenger.
            device.Network.OpenClientMessenger(Guid.NewGuid()).OnActionMessage += _ => Assert.Fail("This is for another match.");
            device.Network.OpenClientMessenger(Guid.NewGuid()).Send("This is for another match.");
        }
        var match = Server.Network.OpenServerMessenger(Match);
        match.OnBinaryMessage += (player, message) => Told.Add($"{player} {message.Length}");
        match.OnActionMessage += (player, message) => Told.Add($"{player} {message}");

        match.Send(4, new byte[2487]);
        match.Send(1, "Hello client");
        // Seat 2 is a computer player without a device, so this message is dropped without an
        // error and no echo comes back.
        match.Send(2, "Hello computer");
        Loop.Step(0.1);
        // Sorting makes the check independent of which device answers first.
        Assert.Equal(["1 Hello client", "4 2487"], Told.Order());

        // After Dispose a send does nothing and doesn't throw; the count stays at the two earlier
        // echoes.
        match.Dispose();
        match.Send(1, "Hello client");
        Loop.Step(0.1);
        Assert.Equal(2, Told.Count);
        Assert.Throws<KeyNotFoundException>(() => Server.Network.OpenServerMessenger(Guid.NewGuid()));
    }

    /// <summary>
    /// The same network manager goes through one failure after another and must be able to connect
    /// again after each. Told collects the reports in order, so its index says which attempt a
    /// report belongs to.
    /// </summary>
    [Fact]
    public void A_device_that_cannot_connect_shows_an_error_and_can_try_again()
    {
        var nowhere = Wish("ann");
        var ann = Join(nowhere with { RoomData = nowhere.RoomData with { NetworkAddress = "no such host" } });
        // Looking up a host name takes real time, which Loop.Step doesn't move on. The loop
        // therefore sleeps between steps and gives up after 2000 rounds.
        for (var i = 0; i < 2000 && ann.Heard.Count == 0; i++)
        {
            Thread.Sleep(1);
            Loop.Step();
        }
        Assert.Equal(["InvalidAddress"], Hear(ann));

        Server.IsCutOff = true;
        ann.Network.ReportError = Told.Add;
        ann.Network.ConnectClient(nowhere);
        // The device waits for the handshake for less than 31 seconds, then reports the failure
        // once, with address and port, and raises TimedOut.
        Loop.Step(31);
        Assert.StartsWith("The game server did not return the handshake for connection ", Assert.Single(Told));
        Assert.Contains($"Nothing comes back from {nowhere.RoomData.NetworkAddress}, UDP port {nowhere.RoomData.Port}.", Told[0]);
        Assert.Equal(["TimedOut"], Hear(ann));

        // The backend has given up the room before the device has waited long enough.
        ann.Network.ConnectClient(nowhere);
        Loop.Step(20);
        // Giving up early leads to the same event as running out of time, but its report starts
        // with the unreachable address and doesn't mention the handshake.
        ann.Network.GiveUpServer();
        Loop.Step(1);
        Assert.StartsWith("Nothing comes back from ", Told[1]);
        Assert.Equal(["TimedOut"], Hear(ann));

        // Nothing listens on this port, and the device learns that within a second and doesn't sit
        // out the long wait.
        var refusing = Ports.FindFree();
        ann.Network.ConnectClient(nowhere with { RoomData = nowhere.RoomData with { Port = refusing } });
        Loop.Step(1);
        Assert.StartsWith($"Nothing comes back from 127.0.0.1, UDP port {refusing}.", Told[2]);
        Assert.Equal(["TimedOut"], Hear(ann));

        // Leaving before a single step has passed counts as a normal departure: "left", and no
        // error.
        ann.Network.ConnectClient(nowhere);
        ann.Network.DisconnectClient();
        Assert.Equal(["left"], Hear(ann));

        // Ann now gets in, but she sits alone without computer players. The room waits about a
        // minute for the others: nothing at 59 seconds, "no start" by 61.
        Server.IsCutOff = false;
        ann.Network.ConnectClient(nowhere);
        Loop.Step(59);
        Assert.Empty(ann.Heard);
        Loop.Step(2);
        Assert.Equal(["no start"], Hear(ann));
    }

    /// <summary>
    /// Ann and three computer players fill the table, so a game is running when the server stops.
    /// After the restart the numbers go on from 5, because 1 to 4 were used before the stop.
    /// </summary>
    [Fact]
    public void A_server_that_stops_tells_all_devices_and_can_start_again()
    {
        var ann = Join(Wish("ann", isHost: true, bots: 3));
        Loop.Step(1.1);
        Hear(ann);
        Hear(Server);
        Server.Network.StopServer();
        Loop.Step(0.1);
        Assert.Equal(["closed", "1 is gone", "stopped"], Hear(Server));
        Assert.Equal(["Unexpected"], Hear(ann));

        Server.Network.StartAsServer();
        Join(Wish("ann", isHost: true, bots: 3));
        Assert.Equal(["all there: 5=ann 6=-1 7=-2 8=-3"], Hear(Server));
    }

    /// <summary>
    /// On a device, calls meant for the server are logged and otherwise do nothing, and the score
    /// comes back empty. On the server itself, a match without a room throws.
    /// </summary>
    [Fact]
    public async Task A_device_can_not_do_the_work_of_the_game_server()
    {
        var ann = Join(Wish("ann"));
        ann.Network.SendErrorToClients(Match, NetworkErrorType.Undefined);
        Assert.Empty(await ann.Network.EndGameScore(Match, new Dictionary<string, int>(), RoomEndMethod.GameFinished, null, default));
        Assert.Contains("server-only operation 'SendErrorToClients' called when server was not active", Logged);
        Assert.Throws<KeyNotFoundException>(() => Server.Network.SendErrorToClients(Guid.Empty, NetworkErrorType.Undefined));
    }

    [Fact]
    public void The_backend_knows_who_may_join_and_who_is_the_host()
    {
        var answer = new TaskCompletionSource<RoomRecord>();
        // Room 77 gets its record only when the test sets the answer; a lookup of any other room
        // fails as if the backend were out of reach.
        Server.Network.FindRecord = room => room == 77 ? answer.Task : Task.FromException<RoomRecord>(new HttpRequestException("no answer"));
        var ann = Join(Wish("ann", isHost: true, bots: 2));
        var gone = Join(Wish("bob"));
        // Until the record arrives the server hasn't accepted Bob, so leaving throws. He still
        // hears "left", and he must not be seated once the record comes.
        Assert.Throws<InvalidOperationException>(() => gone.Network.DisconnectClient());
        Assert.Equal(["left"], Hear(gone));
        Loop.Step(1);
        Assert.Equal(0, Server.Network.Rooms.Count);

        // The record seats Ann and brings its own computer players, who take 3 and 4 because Bob's
        // abandoned attempt had used 2.
        answer.SetResult(new RoomRecord(
            Match, GameMode.Spades, IsPrivate: true, "ann", new Dictionary<string, string> { ["ann"] = "1", ["bob"] = "2" }, [new("-1", "1"), new("-2", "2")]));
        Loop.Step(0.1);
        Assert.Empty(ann.Heard);
        // Eve isn't in the record, the next request names another match, and the one after that a
        // room whose lookup fails. All three hear the same reason, and they use up the numbers 5
        // to 7.
        Assert.Equal(["Unexpected"], Hear(Join(Wish("eve"))));
        Assert.Equal(["Unexpected"], Hear(Join(Wish("bob", match: Guid.NewGuid()))));
        var lost = Wish("bob");
        Assert.Equal(["Unexpected"], Hear(Join(lost with { RoomData = lost.RoomData with { RoomID = 78 } })));
        // Bob claims to be the host, but the record decides, and it names Ann.
        Join(Wish("bob", isHost: true));
        Assert.Equal(["all there: 1=ann 3=-1 4=-2 8=bob"], Hear(Server));
        Assert.Equal("ann", Server.Match!.UserData.UserID);
    }

    [Fact]
    public void Leaving_before_the_server_has_answered_fails_with_the_name_of_the_method()
    {
        // This task never completes, so the devices stay in the state between connecting and being
        // let in.
        Server.Network.FindRecord = _ => new TaskCompletionSource<RoomRecord>().Task;
        foreach (var (leave, name) in new (Action<MatchNetworkManager>, string)[]
        {
            (network => network.DisconnectClient(), "DisconnectClient"), (network => network.EndConnection(), "EndConnection"),
        })
        {
            var ann = Join(Wish("ann"));
            Loop.Step(1);
            Assert.Equal(
                $"MatchNetworkManager::{name}:No client found to disconnect!",
                Assert.Throws<InvalidOperationException>(() => leave(ann.Network)).Message);
        }
    }

    /// <summary>
    /// Built from the list of games, so a game added there is measured without a change here.
    /// </summary>
    public static TheoryData<GameMode> AllGames => [.. Games.All.Select(game => game.Mode)];

    /// <summary>A server takes no join with more than 4000 bytes. Most of that is left for the rules of games to come.</summary>
    [Theory]
    [MemberData(nameof(AllGames))]
    public void The_longest_join_is_far_shorter_than_a_server_allows(GameMode mode)
    {
        // Fills the message with long values: the smallest long has 20 characters as text, and
        // each rule contributes its longest option. A rule without options would fail here, as
        // MaxBy then returns null.
        var game = Games.Of(mode);
        var longest = $"{long.MinValue}";
        var join = new AddZorvikClientMessage(
            longest, Match, new string('a', 253), mode, 4, long.MaxValue, $"No team for {longest}",
            [
                .. game.Rules.Select(rule => new GameRuleSetting(rule.Key, rule.GameRuleOptions.MaxBy(option => option.Value.Length)!.Value)),
                .. game.FlagRules.Select(flag => flag.Rule),
            ],
            game.Code, true, true, [.. Enumerable.Repeat(new BotClientData(longest, $"No team for {longest}"), 3)]);
        var writer = new MessageWriter();
        writer.Write(join);
        Assert.InRange(writer.Written.Length, 1, 1000);
    }

    /// <summary>
    /// The limit counts connections, not seats: Ann's room still has places when Bob is turned
    /// away, and his device ends up offline.
    /// </summary>
    [Fact]
    public void A_full_server_refuses_a_device_with_a_reason()
    {
        Server.Network.MaxConnections = 1;
        Join(Wish("ann"));
        var bob = Join(Wish("bob"));
        Assert.Equal("ServerFull", Hear(bob)[0]);
        Assert.Contains("Server has reached max capacity, kicking last joined client!", Logged);
        Assert.Equal(INetworkManagerMode.Offline, bob.Network.GetMode());
    }

    /// <summary>
    /// A case without a third value expects the late device to get in. The IPv6 cases fix how much
    /// of an address counts as one network: 200 and 2ff share their first 56 bits and are treated
    /// alike, while 200 and 300 share only 55 and are kept apart.
    /// </summary>
    [Theory]
    [InlineData("10.0.0.1", "10.0.0.1", "ServerFull")]
    [InlineData("10.0.0.1", "10.0.0.2")]
    [InlineData("2001:db8:1:200::1", "2001:db8:1:2ff::9", "ServerFull")]
    [InlineData("2001:db8:1:200::1", "2001:db8:1:300::1")]
    public void A_crowd_behind_one_network_address_takes_no_places_of_others(string crowd, string late, params string[] told)
    {
        // Gives each connection its apparent address by port: 100 for the crowd, then one each for
        // Ann and Bob, who ask later. Connecting in another order would mix up the addresses.
        var way = new BadNetwork();
        // The ports of the devices, in the order in which they connect.
        for (var i = 0; i < 102; i++)
            way.Places[50000 + i] = IPAddress.Parse(i < 100 ? crowd : late).MapToIPv6();
        var server = Add();
        server.Object.Add(new MatchNetworkManager(server)).StartAsServer();
        // These connect but never ask to join, so they hold connections without having a seat.
        for (var i = 0; i < 100; i++)
            Add().ClientConnect("127.0.0.1");
        Loop.Step(0.2);
        Assert.Equal(told, Ask("ann"));
        // Connections without a seat end after ten seconds.
        Loop.Step(10);
        Assert.Empty(Ask("bob"));

        // Tries to join with a new device and returns the first error within half a second, or
        // nothing if it was let in.
        string[] Ask(string user)
        {
            var (transport, errors) = (Add(), new List<string>());
            var device = transport.Object.Add(new MatchNetworkManager(transport));
            device.OnNetworkError += error => errors.Add($"{error.NetworkErrorType}");
            device.ConnectClient(Wish(user));
            Loop.Step(0.5);
            return [.. errors.Take(1)];
        }

        ZorvikKcpPeerTransport Add() => new SceneObject("", Loop.Scene.Root).Add(
            new ZorvikKcpPeerTransport { Port = Wish("").RoomData.Port, Network = way, Budget = new Budget(100 * 20_000, TimeProvider.System) });
    }
}
