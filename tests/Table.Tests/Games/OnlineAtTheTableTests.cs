/*
 * Runs online games in one process: a server, the user's device and a friend's device each get
 * their own MatchNetworkManager and talk through one port. A test starts GameLauncher for the
 * user's side, usually adds a ComputerDevice that plays for the friend, lets time pass with
 * Loop.Step, and then reads the texts and buttons on the table. Room builds matching ClientData
 * for both sides, and Told collects what the services report. Silence and lost connections are
 * brought about on the server or the friend's manager, while the user's own is left alone.
 */
using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Tests;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Play;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Widgets;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.Table.Tests.Games;

/// <summary>A user at a table whose game runs on a server, with another player on a second device, over real sockets.</summary>
public sealed class OnlineAtTheTableTests : LoopTest, IInAppReview
{
    private const string CutOff = "The table can’t be reached. Trying again…";

    /// <summary>
    /// The rooms of both players carry this one id, which is how they name the same match.
    /// </summary>
    private static readonly Guid Match = Guid.NewGuid();

    private readonly ushort port = Ports.FindFree();
    private readonly MatchNetworkManager server, mine, friend;
    private readonly ContentLoader art = new();
    private readonly TableServices services;

    /// <summary>
    /// Clears the feature flags, connects the three managers and shows the server's game
    /// controller. The managers come first because the services are built on the user's manager and
    /// the controller on the server's.
    /// </summary>
    public OnlineAtTheTableTests()
    {
        GameContent.Register();
        FeatureFlags.SetEnabledFlags([]);
        Loop.Scene.Root.Size = new(1280, 720);
        (server, mine, friend) = (Connect("server"), Connect("device"), Connect("friend"));
        var chat = new PackagedChatContent();
        services = new TableServices(
            ViewController.Create(), mine, art, art, chat, chat, new OfflineGameResultHelper(new SoloGameApiInMemory()), this);
        new ServerGameController(server).ShowView();
    }

    /// <summary>Services that tell when a game begins, and when it is over.</summary>
    private TableServices Following => services with { OnlineGameBegun = (game, isRated) => Told.Add(isRated ? $"{game}, rated" : game), OnlineGameOver = () => Told.Add("over") };

    [Fact]
    public void Two_play_and_each_sees_what_the_other_does()
    {
        // Ann is at the table alone for three seconds. The begin is reported after Bob's device
        // has joined, so Told must still be empty before that.
        var playing = new GameLauncher(Following, mine, art, Room("ann", isHost: true), isOffline: false).Play(default);
        Loop.Step(3);
        Assert.Empty(Told);
        new ComputerDevice(friend, Room("bob", isHost: false), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        Assert.Equal(["ann", "bob"], Loop.Scene.Root.FindAll<PlayerUI>().Select(seat => seat.UserHash).Order());

        // The host pauses the game for both players, and ends the pause.
        Press("menu");
        Loop.Step(0.5);
        Press("Pause");
        Loop.Step(1);
        Assert.Contains("Taking a break. Click or press Enter to go on.", Texts);

        Assert.Equal(["GIN_RUMMY, rated"], Told.Distinct());
        friend.DisconnectClient();
        Loop.Step(2);
        Assert.Contains("Another player has left", Texts);
        Assert.Equal("over", Told[^1]);
        Press("OK");
        Loop.RunUntilEnd(playing);
        Loop.Step(1);
        Assert.Null(Loop.Scene.Root.Find<PlayerUI>());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_game_that_the_app_breaks_off_by_closing_is_not_over(bool closesApp)
    {
        // Ann is the sole user of this room, so no second device is needed, and the report comes
        // without the word for a rated game.
        new GameLauncher(Following, mine, art, Room("ann", isHost: true, GameMode.Solitaire, "ann"), isOffline: false).Play(default).Forget();
        Loop.Step(8);
        Assert.Equal(["SOLITAIRE"], Told);
        // Quitting runs the goodbyes of the app, and the game then stops without being reported as
        // over. Leaving through the menu does report it.
        if (closesApp)
        {
            Loop.Quit();
            Loop.RunGoodbyes(() => { });
        }
        else
        {
            Press("menu");
            Loop.Step(0.5);
            Press("Leave table");
            Loop.Step(0.5);
            Press("Yes");
        }
        Loop.Step(0.5);
        Assert.Equal(closesApp ? ["SOLITAIRE"] : ["SOLITAIRE", "over"], Told);
    }

    /// <summary>A player has left the room after Ann joined the match, and another one gets the seat.</summary>
    [Theory]
    [InlineData("cat", "cat")]
    [InlineData("dan", "NoName")]
    public void A_player_who_gets_a_seat_at_the_last_moment_is_shown_by_name(string known, string name)
    {
        // The launcher starts with a room that names Bob, but Cat is the one who comes, so her
        // name has to come from readRoom. If that room lists Cat, she is shown as "cat"; if it
        // lists Dan, her id is not in it and the table shows "NoName".
        var room = Room("ann", isHost: true, users: ["ann", known]);
        new GameLauncher(services, mine, art, Room("ann", isHost: true), isOffline: false, readRoom: _ => Task.FromResult(room))
            .Play(default).Forget();
        new ComputerDevice(friend, Room("cat", isHost: false, users: ["ann", "cat"]), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        Assert.Equal(2, Loop.Scene.Root.FindAll<PlayerUI>().Count());
        Assert.Contains(name, Texts);
    }

    [Theory]
    [InlineData(false, "How long a game? Quick game.")]
    [InlineData(true, null)]
    public void Only_the_guests_of_a_private_room_are_told_which_rules_are_not_the_usual_ones(bool isHost, string? told)
    {
        // The quick rule is given to the host's side and an empty set to the guest's. With isHost
        // false, Ann starts from the empty set and must hear of the quick game from Bob's side;
        // with isHost true she brought the rule herself and is told nothing.
        var quick = new Dictionary<string, string> { [GameRules.QuickGames] = "True" };
        var usual = new Dictionary<string, string>();
        var informed = services with { Inform = (_, rules) => Told.Add(rules) };
        new GameLauncher(informed, mine, art, Room("ann", isHost).AddGameRuleSettings(isHost ? quick : usual), isOffline: false)
            .Play(default).Forget();
        new ComputerDevice(friend, Room("bob", !isHost).AddGameRuleSettings(isHost ? usual : quick), new InstantDelay(), seat => new Random(seat))
            .Play(default).Forget();
        Loop.Step(8);
        Assert.Equal(told is null ? [] : [told], Told);
    }

    /// <summary>A game that a player plays alone can't be lost, so nothing is said about the rankings.</summary>
    [Theory]
    [InlineData(GameMode.GinRummy, true)]
    [InlineData(GameMode.Solitaire, false)]
    public void The_table_waits_for_a_game_server_that_falls_silent_and_then_says_that_it_has_gone(GameMode game, bool canLose)
    {
        // Solitaire gets one user and no second device. Gin Rummy has Bob as an opponent, so there
        // the last message has to mention the rankings.
        string[] users = canLose ? ["ann", "bob"] : ["ann"];
        new GameLauncher(services, mine, art, Room("ann", isHost: true, game, users), isOffline: false).Play(default).Forget();
        if (canLose)
            new ComputerDevice(friend, Room("bob", isHost: false), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(12);

        // The inactive server falls silent, and the table has to notice that by itself. After 7
        // seconds the hint is up, and 2 seconds after the server wakes it is gone again, with the
        // game still open.
        server.Object.Active = false;
        Loop.Step(7);
        Assert.Contains(CutOff, Texts);
        server.Object.Active = true;
        Loop.Step(2);
        Assert.DoesNotContain(CutOff, Texts);

        server.Object.Active = false;
        Loop.Step(150);
        Assert.Contains("The connection was lost", Texts);
        var message = Assert.Single(Texts, text => text.StartsWith("For 60 seconds nothing came from the game server."));
        Assert.Equal(canLose, message.Contains("rankings"));
    }

    [Fact]
    public void A_yes_to_leaving_counts_after_the_round_has_ended_and_nothing_more_is_asked()
    {
        var playing = new GameLauncher(services, mine, art, Room("ann", isHost: true), isOffline: false).Play(default);
        new ComputerDevice(friend, Room("bob", isHost: false), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(12);
        Press("menu");
        Loop.Step(0.5);
        Press("Leave table");
        Loop.Step(0.5);
        // The board is opened directly on the scoreboard, so the test needn't wait for a real
        // round to end while the question is open. The Continue button and the question are then
        // on the table together, and one Yes must clear both.
        Seen<CoreScoreboard>().Single().ShowEndRoundScoreboard(1, ct => Clock.FrameDelay(60, ct), () => { }).Forget();
        Loop.Step(2);
        Assert.Contains("Leave the table?", Texts);
        Assert.NotNull(FindButton("Continue"));

        Press("Yes");
        Loop.Step(0.5);
        Assert.DoesNotContain("Leave the table?", Texts);
        Assert.Null(FindButton("Continue"));
        Loop.RunUntilEnd(playing);
    }

    [Fact]
    public void Partners_are_named_together_and_wear_the_colours_of_their_team_in_whatever_order_they_came()
    {
        new GameLauncher(services, mine, art, Room("ann", isHost: true, GameMode.Spades, "ann", "bob", "cat", "dan"), isOffline: false).Play(default).Forget();
        Loop.Step(1);
        new ComputerDevice(friend, Room("bob", isHost: false, GameMode.Spades, "ann", "bob", "cat", "dan"), new InstantDelay(), seat => new Random(seat))
            .Play(default).Forget();
        Loop.Step(8);

        Assert.Contains("You & bob", Texts);
        Assert.Contains("cat & dan", Texts);
        // Bob is second in the list of users but belongs to Ann's team, so the expected colours
        // are those of seats 1 and 3.
        var colors = Seen<PlayerUI>().ToDictionary(seat => seat.UserHash, seat => seat.Color);
        Assert.Equal(ColorsOf(1, 3), [colors["ann"], colors["bob"]]);
        // Cat and Dan may sit in seats 2 and 4 either way round. The key is false for the colour
        // of seat 2, and false sorts first, so the pair is in seat order before it is compared.
        Assert.Equal(ColorsOf(2, 4), new[] { colors["cat"], colors["dan"] }.OrderBy(color => color != PlayerColorManager.GetColorFromPosition(2)));

        static IEnumerable<Color> ColorsOf(params long[] seats) => seats.Select(PlayerColorManager.GetColorFromPosition);
    }

    /// <summary>Ann and Bob are partners in Spades, and opponents in Hearts.</summary>
    [Theory]
    [InlineData(GameMode.Spades, "The game ends for everybody.")]
    [InlineData(GameMode.Hearts, "The game ends for everybody. For you it counts as lost, also in the rankings.")]
    public void A_player_who_leaves_has_only_lost_to_people(GameMode game, string warning)
    {
        // The first two users are people, and Room makes computer players of the rest. In Spades
        // both of Ann's opponents are therefore computer players, while in Hearts one of her
        // opponents is Bob.
        string[] users = ["ann", "bob", "cat", "dan"];
        new GameLauncher(services, mine, art, Room("ann", isHost: true, game, users), isOffline: false).Play(default).Forget();
        new ComputerDevice(friend, Room("bob", isHost: false, game, users), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(12);
        Press("menu");
        Loop.Step(0.5);
        Press("Leave table");
        Loop.Step(0.5);
        Assert.Contains(warning, Texts);
    }

    [Fact]
    public void When_the_time_is_up_the_chosen_cards_are_passed_and_missing_ones_added()
    {
        new GameLauncher(services, mine, art, Room("ann", isHost: true, GameMode.Hearts, "ann", "bob", "cat", "dan"), isOffline: false).Play(default).Forget();
        // The endless delay keeps Bob's device from choosing, so the table stays in the pass phase
        // after Ann's own cards have gone.
        new ComputerDevice(friend, Room("bob", isHost: false, GameMode.Hearts, "ann", "bob", "cat", "dan"), new EndlessDelay(), seat => new Random(seat))
            .Play(default).Forget();
        Loop.Step(14);
        // A computer player would not pass this card.
        var card = Seen<CardVisual>().Where(card => card.Behaviour.Invites && card.Card.Suit != CardSuit.Hearts)
            .MinBy(card => CardOrders.AceHigh.Rank(card.Card.Face))!;
        // Noted before the tap, since choosing the card moves it to another region.
        var hand = card.Region;
        // Taps the strip of the card that the next card leaves free. This class doesn't derive
        // from PlayedGameTest, so it works the point out as InSight does there.
        Loop.Pointer.Tap(card.Object.ToWorld(card.Object.Area.Min + new Vector2(12, 140)));
        Loop.Step(1);
        Assert.Contains(Texts, IsAsking);

        for (var waited = 0.0; waited < 60 && Texts.Any(IsAsking); waited += 0.5)
            Loop.Step(0.5);
        Assert.Contains("Passed! The others are still choosing…", Texts);
        Assert.DoesNotContain(Seen<CountdownBar>(), time => time.Left > 0);
        Assert.DoesNotContain(Seen<CardVisual>(), other => other.Behaviour.Invites);
        // Three of the 13 cards are gone, one chosen and two added when the time was up, which
        // leaves 10 in the hand.
        Assert.Equal((false, 10), (card.Region == hand, Seen<CardVisual>().Count(other => other.Region == hand)));

        static bool IsAsking(string text) => text.EndsWith("2 to go", StringComparison.Ordinal);
    }

    [Fact]
    public void A_player_who_waits_for_the_host_can_leave()
    {
        // The roles are swapped here: Bob is the host, so the pause comes from his manager and Ann
        // sees it as a guest.
        var playing = new GameLauncher(services, mine, art, Room("ann", isHost: false), isOffline: false).Play(default);
        new ComputerDevice(friend, Room("bob", isHost: true), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        friend.PauseGame(true);
        Loop.Step(1);
        Assert.Contains("The host has paused the game.", Texts);

        // The host's app dies.
        friend.Object.Active = false;
        Loop.Step(6);
        Assert.Contains(Texts, text => text.EndsWith("bob</color> has lost the connection"));
        Assert.Contains("The game waits for up to 60 seconds.\nEscape opens the menu, where you can leave.", Texts);

        Loop.Pointer.Tap(Assert.Single(Seen<GamePausedOverlay>()));
        Loop.Step(0.5);
        Press("Leave table");
        Loop.Step(0.5);
        Press("Yes");
        Loop.RunUntilEnd(playing);
    }

    [Fact]
    public void An_open_profile_hides_neither_a_pause_nor_its_end()
    {
        var withProfiles = services with { FindCompany = () => TableCompany.None with { Profiles = (new Strangers(), art) } };
        new GameLauncher(withProfiles, mine, art, Room("1", isHost: false, GameMode.GinRummy, "1", "2"), isOffline: false).Play(default).Forget();
        new ComputerDevice(friend, Room("2", isHost: true, GameMode.GinRummy, "1", "2"), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        // The pause has to come first, as there is otherwise none to end. In both rounds the
        // profile is opened anew, and its close button must be gone once the host's message has
        // arrived.
        foreach (var pause in new[] { true, false })
        {
            Loop.Pointer.Tap(Seen<PlayerUI>().First());
            Loop.Step(0.5);
            Press("profile");
            Loop.Step(1);
            Assert.NotNull(FindButton("close"));
            friend.PauseGame(pause);
            Loop.Step(6);
            Assert.Null(FindButton("close"));
        }
    }

    [Fact]
    public void A_match_can_be_left_before_the_server_knows_who_has_come()
    {
        // This task never completes, so the server stays without a record of the room and the
        // table can't get past its loading text.
        server.FindRecord = _ => new TaskCompletionSource<RoomRecord>().Task;
        using var end = new CancellationTokenSource();
        var playing = new GameLauncher(services, mine, art, Room("ann", isHost: true), isOffline: false).Play(end.Token);
        Loop.Step(2);
        Assert.StartsWith("Getting your table ready", Assert.Single(Texts));

        end.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => Loop.RunUntilEnd(playing));
        Loop.Step(1);
        Assert.Empty(Texts);
    }

    [Fact]
    public void A_cancelled_match_takes_its_table_along()
    {
        using var end = new CancellationTokenSource();
        var playing = new GameLauncher(services, mine, art, Room("ann", isHost: true), isOffline: false).Play(end.Token);
        new ComputerDevice(friend, Room("bob", isHost: false), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        Assert.NotNull(Loop.Scene.Root.Find<PlayerUI>());

        end.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => Loop.RunUntilEnd(playing));
        Loop.Step(2);
        Assert.Null(Loop.Scene.Root.Find<PlayerUI>());
        Assert.Empty(Texts);
    }

    [Fact]
    public void Only_the_first_error_while_loading_is_shown()
    {
        // No connection is free, so the launch fails while loading. A single press of OK must be
        // enough for the launcher's task to end.
        server.MaxConnections = 0;
        var playing = new GameLauncher(services, mine, art, Room("ann", isHost: true), isOffline: false).Play(default);
        Loop.Step(2);
        Assert.Contains("All tables are taken", Texts);
        Press("OK");
        Loop.RunUntilEnd(playing);
    }

    void IInAppReview.IncreaseGamesPlayedCount(bool isWin)
    {
    }

    /// <summary>
    /// Gives the manager a scene object of its own, so a test can silence one peer by making that
    /// object inactive. The transport is added first because the manager takes it in its
    /// constructor.
    /// </summary>
    private MatchNetworkManager Connect(string name)
    {
        var place = new SceneObject(name, Loop.Scene.Root);
        return place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = port })));
    }

    /// <summary>Ann and Bob play, with computer players on all other seats.</summary>
    private ClientData Room(string userId, bool isHost, GameMode game = GameMode.GinRummy, params string[] users)
    {
        users = users.Length > 0 ? users : ["ann", "bob"];
        // The first two users are people and the rest become computer players. For ann, bob, cat,
        // dan, the avatars are numbered 1 to 4 and BotsData holds cat and dan.
        return ClientData.Empty with
        {
            RoomData = new RoomConnectionData("127.0.0.1", Match, port, IsPrivateRoom: true, game, users.Length, 1, game.GetGameCode()),
            UserData = new UserConnectionData(userId, 21, OfflineClientDataFactory.GetTeamID(game, users, userId), AllowOfflineIfNoConnection: false, isHost),
            AvatarDatas = users.Index().ToDictionary(user => user.Item, user => new AvatarData(user.Item, user.Item, IsGuest: false, user.Index + 1)),
            GameCosmeticDatas = users.ToDictionary(user => user, _ => Items.DefaultCosmetics),
            ChatData = ChatData.Default,
            BotsData = [.. users.Skip(2).Select(bot => new BotClientData(bot, OfflineClientDataFactory.GetTeamID(game, users, bot)))],
        };
    }

    /// <summary>
    /// Its delay ends by cancellation alone, so whoever waits on it goes no further while the match
    /// runs.
    /// </summary>
    private sealed class EndlessDelay : IDelay
    {
        public Task Delay(double seconds, CancellationToken ct) => AsyncUtil.Infinite(ct);
    }

    /// <summary>
    /// Accepts any user hash and knows no ratings, friends or invitations, so a profile can be
    /// opened without a backend.
    /// </summary>
    private sealed class Strangers : IPublicProfiles
    {
        public Task<UserRatingData> GetUserRating(long userId, CancellationToken ct) => Task.FromResult(new UserRatingData(new Dictionary<GameMode, GameRatingData?>()));

        public bool IsValidOtherHash(string? userHash) => true;

        public bool IsInFriendsList(string userHash) => false;

        public bool IsInvitePending(long userId) => false;

        public Task InviteFriend(long userId) => Task.CompletedTask;
    }
}
