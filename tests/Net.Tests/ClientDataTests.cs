/*
 * Checks the data with which a client enters a game: who sits where, in which team, with which
 * cards and rules, and on which server. Offline rooms are filled with computer players on the
 * spot, while online rooms are converted from the server's description. Rules are collected in
 * layers, from the user's choice through the feature flags to what the room has agreed on. The
 * last test follows such data into the network manager, which numbers the players and groups them
 * into teams.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests;

public sealed class ClientDataTests : LoopTest
{
    /// <summary>
    /// The flags are static and outlive a test. xUnit creates the class anew for each test, so each
    /// one begins with none enabled.
    /// </summary>
    public ClientDataTests() => FeatureFlags.SetEnabledFlags([]);

    /// <summary>
    /// One row for each game, so a new game is tested without a change here. Games without teams
    /// expect a text that names the user instead of a team.
    /// </summary>
    public static TheoryData<string, int, string> Rooms =>
        [.. Games.All.Select(game => (game.Code, game.Players, game.HasTeams ? "Team1" : "No team for 42"))];

    [Theory]
    [MemberData(nameof(Rooms))]
    public void An_offline_room_is_filled_with_different_computer_players(string gameCode, int seats, string team)
    {
        var room = Loop.RunUntilEnd(new BotGameController(new GamesData(9, gameCode, seats), Players.Of("42")).WaitForReady(default));
        var data = room.ClientData;

        Assert.True(room is { IsOffline: true, Cancel: false });
        Assert.Equal(gameCode, data.GameMode.GetGameCode());
        Assert.Equal(new UserConnectionData("42", 21, team, false, false), data.UserData);
        // Computer players have negative ids, which can't clash with those of users. A game for
        // two takes only "42" and "-5"; the user always comes first and so has seat 1.
        Assert.Equal(new[] { "42", "-5", "-4", "-3" }.Take(seats), data.AvatarDatas.Keys);
        Assert.Equal(Enumerable.Range(1, seats).Select(seat => (long)seat), data.AvatarDatas.Values.Select(player => player.Position));
        Assert.Equal(seats, data.AvatarDatas.Values.Select(player => player.UserName).Distinct().Count());
        Assert.Equal(seats, data.AvatarDatas.Values.Select(player => player.Avatar!.InventoryItem!.RemoteContentId).Distinct().Count());
        // All players share one and the same set of cards, that of the user.
        Assert.All(data.GameCosmeticDatas.Values, cards => Assert.Same(data.GameCosmeticDatas["42"], cards));
        Assert.Equal("default", data.MyTableSpriteID);
    }

    [Fact]
    public void Partners_are_found_at_tables_for_four_only()
    {
        // The third of four sits in Team2, whereas the first, such as user 42 in the test above,
        // sits in Team1.
        Assert.Equal("Team2", OfflineClientDataFactory.GetTeamID(GameMode.Euchre, ["a", "b", "c", "d"], "c"));
        Assert.Throws<InvalidOperationException>(() => OfflineClientDataFactory.GetTeamID(GameMode.Spades, ["a", "b"], "a"));
        // Four players are enough, but "e" is not one of them.
        Assert.Throws<InvalidOperationException>(() => OfflineClientDataFactory.GetTeamID(GameMode.Spades, ["a", "b", "c", "d"], "e"));
    }

    [Fact]
    public void Flags_never_replace_a_chosen_rule_and_the_room_replaces_all()
    {
        FeatureFlags.SetEnabledFlags(["solitaire_flip_one", "solitaire_flip_three", "solitaire_quck_game", "hearts_quick_game"]);
        var chosen = ClientData.Empty with { GameRuleSettings = [new("quick_games", "False")] };

        // The user has already turned quick games off, so the flag for them adds nothing. Both
        // flip flags are on, and three wins over one. The flag for Hearts has no effect on
        // Solitaire.
        var data = chosen.AddGameRuleSettings(FeatureFlagsRuleSettings.Get(GameMode.Solitaire));
        Assert.Equal([new("quick_games", "False"), new("cards_to_flip", "3")], data.GameRuleSettings);
        Assert.Empty(FeatureFlagsRuleSettings.Get(GameMode.Spades));

        var match = new ClientsConnectedData(
            Guid.Empty, null, new Dictionary<uint, UserData>(), new Dictionary<string, IReadOnlyList<uint>>(), GameMode.Hearts, [], "HEARTS");
        var agreed = data.UpdateWithResponse(
            new AllClientsConnectedResponse(match, data.RoomData, data.UserData, [], [new("a", "1"), new("b", "1"), new("a", "2")]));
        // Nothing of the earlier rules is left. Where a name comes twice, the later value wins but
        // keeps the first place: "a" is 2 and still stands before "b".
        Assert.Equal([new("a", "2"), new("b", "1")], agreed.GameRuleSettings);
    }

    /// <summary>
    /// The scheme and a slash at the end are optional, and an IPv6 host keeps its brackets. A port
    /// is required and has to fit into 16 bits, so 77780, above 65535, is refused.
    /// </summary>
    [Theory]
    [InlineData("udp://games.example:7778", "games.example", 7778)]
    [InlineData("games.example:7778/", "games.example", 7778)]
    [InlineData("udp://[::1]:7778", "[::1]", 7778)]
    [InlineData("udp://games.example", null, 0)]
    [InlineData("udp://games.example:77780", null, 0)]
    public void An_online_room_tells_where_it_is_and_who_is_in_it(string address, string? host, int port)
    {
        var room = new RoomDTO
        {
            RoomId = 5,
            Game = new GameDTO { GameCode = "SPADES", PlayersMax = 4 },
            Type = RoomTypeEnumDTO.Private,
            NumberOfPlayers = 4,
            MatchServerInstanceURL = address,
            MatchMatchId = Guid.NewGuid(),
            Players = new PlayersDTO
            {
                Joined = [Person(42), Person(43), Person(44)],
                Bots = [new RoomBotDTO { FakeUserId = -7, Nickname = "Odette", Position = 4, TeamId = "2", UserInventoryItems = [] }],
                Teams = new TeamsDTO { TeamPlayersMap = new() { ["1"] = [42, 43], ["2"] = [44, -7] } },
            },
        }.Convert();
        // Kept as a function, so that the failing cases can run it inside Assert.Throws. The last
        // argument tells who is a friend; here it is only player 43.
        var join = () => OnlineClientDataFactory.Get(room, 42, isHost: true, user => user.UserHash == "#43");
        if (host is null)
        {
            Assert.Throws<FormatException>(join);
            return;
        }

        var data = join();
        Assert.Equal(new RoomConnectionData(host, room.MatchMatchId, (ushort)port, true, GameMode.Spades, 4, 5, "SPADES"), data.RoomData);
        Assert.Equal(new UserConnectionData("42", 21, "1", false, true), data.UserData);
        Assert.Equal([new BotClientData("-7", "2")], data.BotsData);
        // The people who joined come first, then the computer players.
        Assert.Equal(["42", "43", "44", "-7"], data.AvatarDatas.Keys);
        // Strangers don't see each other's photos.
        Assert.Equal(["photo 42", "photo 43", null, null], data.AvatarDatas.Values.Select(player => player.ProfileImageUrl));
        // Odette has no items of her own, so she gets the default card back.
        Assert.Equal("default", data.GameCosmeticDatas["-7"].Back!.InventoryItem!.RemoteContentId);

        static PlayerDTO Person(long id) => new()
        {
            UserId = id,
            Position = id - 41,
            User = new UserProfilePublicDTO { UserId = id, UserHash = $"#{id}", ProfileImage = new AssetDTO { Url = $"photo {id}" } },
        };
    }

    [Fact]
    public void A_wrong_match_id_is_logged_and_left_empty()
    {
        // "042" is no Guid. The constructor logs this and goes on with an empty id instead of
        // throwing.
        Assert.Equal(Guid.Empty, new RoomConnectionData("host", "042", 80, true, GameMode.Hearts, 4, 1, "HEARTS").MatchID);
        Assert.Contains("The string lobbyID: 042 was not a valid Guid string and could not be parsed!", Logged);
    }

    [Fact]
    public void Computer_players_of_a_room_sit_in_their_teams()
    {
        AllClientsConnectedResponse? start = null;
        var network = new MatchNetworkManager(new ZorvikKcpPeerTransport());
        network.OnAllClientsConnected += response => start = response;
        // No server and no step of the loop is needed: the event is raised before this call
        // returns, so start is already set below.
        network.RequestOfflineGameMatch(ClientData.Empty with
        {
            UserData = new UserConnectionData("42", 21, "T0", false, false),
            AvatarDatas = new[] { "42", "-5", "-4" }.ToDictionary(id => id, id => new AvatarData($"name of {id}", "", false, 1)),
            BotsData = [new("-5", "T1"), new("-4", "T1")],
        });

        // Clients are numbered from 1 in the order of AvatarDatas: "42" is 1, "-5" is 2 and "-4"
        // is 3. The user's team comes from UserData, those of the others from BotsData.
        Assert.Equal([1u, 2u, 3u], start!.ClientsConnectedData.ClientIdAndUserData.Keys);
        Assert.Equal(new UserData("name of -4", "-4"), start.ClientsConnectedData.ClientIdAndUserData[3]);
        Assert.Equal([1u], start.ClientsConnectedData.Teams["T0"]);
        Assert.Equal([2u, 3u], start.ClientsConnectedData.Teams["T1"]);
    }
}
