/*
 * Checks who gets a seat when a backend keeps the record of the room, and what happens to players
 * when a game can't begin. The constructor gives the server a password for seat proofs, a lookup
 * that returns record, and a report of missing users that goes to Told. Tests replace record or
 * the lookup to change what the backend says, and Seat builds a wish with a valid proof. The
 * server forgives silence only for a time, so most tests step the clock to just before or after
 * such a limit.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>A game server with a backend, and devices that know a room and try to get more than their seat.</summary>
public sealed class SeatTests : RoomsTest
{
    private const string Password = "secret";

    private RoomRecord record;

    public SeatTests()
    {
        // Three people and one bot fill the four seats: 1 and 3 play for north, 2 and the bot -7
        // for east. User 1 is the host.
        record = new RoomRecord(
            Match, GameMode.Euchre, IsPrivate: true, "1",
            new Dictionary<string, string> { ["1"] = "north", ["2"] = "east", ["3"] = "north" }, [new("-7", "east")]);
        Server.Network.StartAsServer();
        Server.Network.SeatPassword = Password;
        // Reads the field at each call, so a test that assigns a new record changes the answers
        // from then on.
        Server.Network.FindRecord = _ => Task.FromResult(record);
        Server.Network.TellMissing = (_, users) =>
        {
            Told.Add(string.Join(' ', users));
            return Task.CompletedTask;
        };
    }

    [Fact]
    public void A_user_can_not_join_without_a_proof_of_the_seat()
    {
        // No proof, one for another user, one for another room, one made with another password,
        // and a voice token made with the right password. None of them may open the seat of user
        // 1.
        var proofs = new[]
        {
            "",
            SeatToken.Create(Password, Match, "2"),
            SeatToken.Create(Password, Guid.NewGuid(), "1"),
            SeatToken.Create("guessed", Match, "1"),
            VoiceToken.Create(Password, $"{Match}", 1, Clock.UtcNow),
        };
        Assert.All(proofs, proof => Assert.Equal(["Unexpected"], Hear(Join(Wish("1", isHost: true) with { SeatProof = proof }))));
        // A user who was removed from the room still has a proof, but no seat.
        Assert.Equal(["Unexpected"], Hear(Join(Seat("4"))));
        Assert.Equal(0, Server.Network.Rooms.Count);

        // The other way round, a seat proof must not be accepted as a voice token, although both
        // are made with the same password.
        Assert.Null(VoiceToken.Read(SeatToken.Create(Password, Match, "1"), Password, "seat", 1));
        Assert.Empty(Hear(Join(Seat("1"))));
        Assert.Equal(1, Server.Network.Rooms.Count);
    }

    [Fact]
    public void Connections_without_a_seat_are_closed()
    {
        // Only the transport connects here, so the server never hears who this is.
        var silent = new SceneObject("silent", Loop.Scene.Root).Add(new ZorvikKcpPeerTransport { Port = Server.Transport.Port });
        silent.ClientConnect("127.0.0.1");
        // In this order: one that says nothing, one that was refused, and one with a seat. The
        // checks below compare by position.
        var all = new[] { silent, Join(Seat("4")).Transport, Join(Seat("1")).Transport };
        Loop.Step(5);
        Assert.Equal([true, true, true], all.Select(device => device.IsConnected()));
        // The first two are still connected after 5 seconds and closed after 11, while the seat
        // keeps the third.
        Loop.Step(6);
        Assert.Equal([false, false, true], all.Select(device => device.IsConnected()));
    }

    [Fact]
    public void A_player_who_comes_back_before_the_game_has_the_same_seat_and_the_others_do_not_notice()
    {
        var crashed = Join(Seat("1", isHost: true));
        var bob = Join(Seat("2"));
        // Cut off rather than disconnected, so the server isn't told that the player left and
        // still holds the seat when the same user returns.
        crashed.IsCutOff = true;
        Loop.Step(1);
        var back = Join(Seat("1", isHost: true));
        Loop.Step(1);
        var again = Join(Seat("1", isHost: true));
        // The latest device wins: when again joins, back is told that the user is already in the
        // room.
        Assert.Equal("AlreadyInRoom", Hear(back)[0]);
        Assert.DoesNotContain(bob.Heard, line => line.Contains("gone") || line.Contains("quits"));

        var cid = Join(Seat("3"));
        Loop.Step(1.1);
        // The ids show that the return cost nothing: user 1 still has id 1, the bot has 2, and
        // user 2 has 3.
        foreach (var device in new[] { again, bob, cid, Server })
            Assert.Contains(device.Heard, line => line.StartsWith("all there: 1=1 2=-7 3=2 ") && line.EndsWith("=3"));

        // Once the game has begun, no player can come back.
        Assert.Equal(["AlreadyInRoom"], Hear(Join(Seat("2"))));
        // This time the newcomer is refused, and the device that is playing must not be thrown out
        // for it.
        Assert.DoesNotContain(bob.Heard, line => line == "Unexpected");
    }

    [Theory]
    [InlineData(true, "always_tie")]
    [InlineData(false, "")]
    public void The_record_of_the_room_decides_on_the_teams_and_in_public_games_on_the_rules(bool isPrivate, string rules)
    {
        record = record with { IsPrivate = isPrivate };
        // User 2 claims to be the host, names another game, team and privacy, and lists bots with
        // the ids of users 1 and 3. It joins first, so its claims would count if the server went
        // by the first wish.
        var lie = Seat("2", isHost: true);
        Join(lie with
        {
            RoomData = lie.RoomData with { GameMode = GameMode.Hearts, IsPrivateRoom = !isPrivate },
            UserData = lie.UserData with { TeamID = "north" },
            BotsData = [new("1", "east"), new("3", "east")],
            GameRuleSettings = [new("guests_rule", "True")],
        });
        Join(Seat("3"));
        Join(Seat("1", isHost: true) with { BotsData = [new("3", "east")], GameRuleSettings = [new("always_tie", "True")] });

        var match = Server.Match!;
        Assert.Equal((GameMode.Euchre, isPrivate, "1"), (match.RoomData.GameMode, match.RoomData.IsPrivateRoom, match.UserData.UserID));
        // In a private game, the rule of the host named in the record is used. In a public game
        // there are none, and the guest's rule counts in neither.
        Assert.Equal(rules, string.Join(' ', match.GameRuleSettings.Select(rule => rule.SettingKey)));
        Assert.Equal([new("-7", "east")], match.BotsData);
        Assert.Equal(
            ["east: -7 2", "north: 1 3"],
            match.ClientsConnectedData.Teams.Select(team =>
                $"{team.Key}: {string.Join(' ', team.Value.Select(player => match.ClientsConnectedData.UserIds[player]).Order(StringComparer.Ordinal))}").Order());
    }

    [Fact]
    public void If_a_public_game_can_not_begin_all_players_at_the_table_go_back()
    {
        record = record with { IsPrivate = false, IsComplete = true };
        var devices = new[] { Join(Seat("1")), Join(Seat("2")), Join(Seat("3")) };
        Loop.Step(1.1);
        // Only two of the three begin the handshake, so the table is full but the game can't
        // start.
        foreach (var device in devices[..2])
            device.Network.OpenClientMessenger(Match).Send(MessengerConstants.HandshakeToServerFromClient);
        Loop.Step(21);
        // The third device was perhaps frozen for a while, and would wait for the game for ever.
        Assert.All(devices, device => Assert.Equal("GameStartTimeout", device.Heard[^1]));

        // The seats are free again after the timeout. Now a player leaves while the third is
        // missing, and the other one is sent back within 2 seconds instead of about 20.
        devices = [Join(Seat("1")), Join(Seat("2"))];
        devices[0].Network.DisconnectClient();
        Loop.Step(2);
        Assert.Equal(["left", "GameStartTimeout"], devices.Select(device => device.Heard[^1]));
    }

    [Fact]
    public void If_the_backend_is_away_the_players_at_the_table_go_back_all_the_same_and_nobody_is_blamed()
    {
        record = record with { IsPrivate = false, IsComplete = true };
        var devices = new[] { Join(Seat("1")), Join(Seat("2")) };
        // Replaced only after both have joined, since joining needs the record.
        Server.Network.FindRecord = _ => Task.FromException<RoomRecord>(new HttpRequestException("no answer"));
        Loop.Step(21);
        Assert.All(devices, device => Assert.Equal(["GameStartTimeout"], device.Heard));
        // User 3 never came, but without an answer from the backend nobody is reported as missing.
        Assert.Empty(Told);
    }

    [Fact]
    public void A_silent_player_who_has_left_is_gone_soon_even_if_the_backend_was_away_for_a_moment()
    {
        var devices = new[] { Join(Seat("1")), Join(Seat("2")), Join(Seat("3")) };
        Server.Network.BeginGameScore(Match, default);
        Server.Network.FindRecord = _ => Task.FromException<RoomRecord>(new HttpRequestException("no answer"));
        devices[1].IsCutOff = true;
        Loop.Step(10);
        // Throws away what was heard while the lookup failed, so that the line below must come
        // from the time after it.
        Hear(devices[0]);
        Server.Network.FindRecord = _ => Task.FromResult(record with { HaveLeft = ["2"] });
        Loop.Step(4);
        // Id 3 is user 2, because the bot has id 2.
        Assert.Equal(["3 is gone"], Hear(devices[0]));
    }

    [Fact]
    public void The_wait_at_a_table_that_its_first_player_has_left_does_not_end_the_next_game_there()
    {
        record = record with { IsPrivate = false, IsComplete = true };
        Join(Seat("1")).Network.DisconnectClient();
        Loop.Step(2);
        var devices = new[] { Join(Seat("1")), Join(Seat("2")), Join(Seat("3")) };
        // Forgets the arrival of the players, so that anything the server hears in the next 30
        // seconds would be an effect of the first player's wait.
        Hear(Server);
        Loop.Step(30);
        Assert.Equal([], Hear(Server));
        Assert.Equal(1, Server.Network.Rooms.Count);
        Assert.All(devices, device => Assert.StartsWith("all there", Assert.Single(device.Heard)));

        // If nobody comes after such a player, the backend still has to free the seats.
        record = record with { MatchID = Guid.NewGuid() };
        Assert.Empty(Told);
        // Seat makes its proof for Match, so the room and the proof have to be changed together.
        var alone = Seat("2");
        Join(alone with
        {
            RoomData = alone.RoomData with { MatchID = record.MatchID },
            SeatProof = SeatToken.Create(Password, record.MatchID, "2"),
        }).Network.DisconnectClient();
        Loop.Step(21);
        // All three users in the record are reported, including the one who came and left.
        Assert.Equal(["1 2 3"], Told);
    }

    /// <summary>The wish of a user who has a seat at the backend, or had one before.</summary>
    private ClientData Seat(string userId, bool isHost = false) =>
        Wish(userId, isHost, GameMode.Euchre) with { SeatProof = SeatToken.Create(Password, Match, userId) };
}
