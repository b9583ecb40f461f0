/*
 * Tests the way from the catalogue through mode and rule pages to a table and back, and compares
 * the separate lists of games with each other. Enter, inherited from TableTest, brings the user
 * into the lobby, with feature flags where a test needs them. Most flows run as unfinished tasks
 * that the test pushes on with Loop.Step or RunUntilEnd. Network.Held and Network.Lost delay or
 * drop requests, to show what the user sees meanwhile and what is tidied up afterwards.
 */
using QorvCommons.Async.Runtime.Flow;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Table.Spades;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class GameTests : TableTest
{
    [Theory]
    [InlineData(4, 4, "4")]
    [InlineData(2, 4, "2-4")]
    public void A_game_card_shows_the_number_of_players(int min, int max, string text) =>
        Assert.Equal(text, new GamesData(new GameDTO { PlayersMin = min, PlayersMax = max }).FormatPlayers());

    /// <summary>The rules, the tables and the backend have separate lists of the games.</summary>
    [Fact]
    public void Every_game_has_a_table_and_a_room_on_the_backend()
    {
        Enter();
        var (games, tables) = (Games.All.Select(game => game.Code).ToList(), Tables.All.Select(table => table.Game.Code).ToList());
        var catalogue = App.Games.GameList.Select(game => game.GameCode!).ToList();
        // Each call subtracts the list it names from the others, so a failure tells which list
        // needs the entry. A game with a table but no rules, for example, is reported for
        // Games.All.
        HasAll("Games.All", missing: tables.Union(catalogue).Except(games));
        HasAll("Tables.All", missing: games.Except(tables));
        HasAll("games.json", missing: games.Except(catalogue));
        foreach (var game in Games.All)
        {
            Assert.True(Find(game.Code).CanBePlayed());
            var room = Loop.RunUntilEnd(App.Rooms.StartPrivateRoom(Find(game.Code)));
            Assert.Equal((game.Players, game.HasTeams), (room.NumberOfPlayers, room.Players.Teams.TeamPlayersMap is not null));
            // The room is left before the next game has its turn, so each pass starts outside a
            // room.
            Loop.RunUntilEnd(App.Rooms.LeaveRoom());
        }
    }

    /// <summary>The first victory in each game brings coins.</summary>
    [Fact]
    public void Every_game_has_a_goal_and_all_its_texts()
    {
        Enter();
        var goals = Loop.RunUntilEnd(App.Events.GetAchievements(Users.UserProfile!.UserId, default)).Select(one => one.Goal).ToList();
        HasAll("goals.json", missing: Games.All.Select(game => game.Code).Except(goals.Select(goal => goal.GameCode!)));

        var rules = Games.All.SelectMany(game => game.Rules).ToList();
        var options = rules.SelectMany(rule => rule.GameRuleOptions).ToList();
        // Gathers the key of each text that a game, rule, option, goal or refused card needs. A
        // new entry in one of those lists is thus covered without a change here.
        IEnumerable<string> keys =
        [
            .. Games.All.SelectMany(game => new[] { $"game.{game.Code}.title", $"game.{game.Code}.body" }),
            .. rules.Select(rule => rule.SettingTitleLocKey),
            .. options.Select(option => option.TitleLocKey),
            .. options.Select(option => option.BodyLocKey),
            .. goals.Select(goal => goal.Name!),
            .. goals.Select(goal => goal.Description!),
            .. Enum.GetValues<CardRule>().Except([CardRule.None]).Select(rule => $"view.maingame.why_not.{rule}"),
        ];
        // Localise gives the key back when it finds no text, so a result equal to its key counts
        // as missing.
        HasAll("Packaged/texts", missing: keys.Where(key => key.Localise() == key));
    }

    [Fact]
    public void The_users_photo_is_shown_until_the_table_has_faded_away()
    {
        using var window = new SKBitmap(1280, 720);
        using var canvas = new SKCanvas(window);
        Enter(FeatureFlagsConstants.SpadesOffline);
        var photo = new MemoryStream(Picture.Draw(60, 40, canvas => canvas.Clear(new(255, 0, 0))).EncodePng());
        // The upload goes straight to the backend; the app learns of the photo through
        // UpdateProfile, which has to come before the table opens.
        Run(App.Backend.Client.Call(UserApi.PutUserPicture.With(Users.UserProfile!.UserId, new(photo, "{}"))));
        Run(Users.UpdateProfile(default));
        var game = new GamesFlow(App).GameFlow(new SelectGameResult(Find("SPADES"), GameRoomType.Bots), default);
        // Paints each frame into the bitmap, so IsPhotoSeen judges real pixels and not the state
        // of the objects.
        Loop.Drawing += () => SceneDrawing.Draw(Loop.Scene, canvas);
        // The photo comes over a network, on another thread.
        Loop.RunUntilEnd(Clock.NextFrameWhen(IsPhotoSeen), atMostSeconds: 60, frame: 0.05);
        Loop.Step(3, frame: 0.1);

        // The back key opens the menu of the table, and its Quit entry ends the game.
        BackHandler.KeyReleased();
        Loop.Step(1, frame: 0.1);
        Seen<ScorePanel>().Single(menu => menu.Visible)[ScoreboardSelection.Quit]!.Click();
        Loop.RunUntilEnd(game);
        Loop.Step(0.05);
        // The flow has ended but the table is still fading, so the photo must not have been
        // released yet. A second later it is gone.
        Assert.True(IsPhotoSeen());
        Loop.Step(1, frame: 0.1);
        Assert.False(IsPhotoSeen());

        // Looks for strong red only: (255, 0, 0) counts, while (255, 100, 60) does not, as 2 × 160
        // is more than 255. The limit of 2000 pixels keeps small red marks from passing for the
        // photo.
        bool IsPhotoSeen() => window.Pixels.Count(pixel => pixel.Red > 2 * (pixel.Green + pixel.Blue) && pixel.Red > 100) > 2000;
    }

    [Fact]
    public void An_achievement_does_not_give_away_the_result_of_a_game()
    {
        const string Achievement = "Pull up a chair";
        Enter(FeatureFlagsConstants.SpadesOffline);
        new GamesFlow(App).GameFlow(new SelectGameResult(Find("SPADES"), GameRoomType.Bots), default).Forget();
        Loop.Step(6);
        Seen<SpadesView>().Single().PushAction(GameActions.EndGame);
        // Polling starts after the game has been told to end, so the notice could come before the
        // result is on the screen.
        using var polling = AchievementsFlow.StartPolling(App);
        // Stops at the first frame with the notice; the next check therefore proves that the
        // result was visible by then.
        Loop.RunUntilEnd(Clock.NextFrameWhen(() => Texts.Contains(Achievement)), atMostSeconds: 20);
        Assert.Contains("The game is over", Texts);
    }

    [Fact]
    public void From_the_catalogue_to_a_table_with_house_rules_and_back()
    {
        Enter(FeatureFlagsConstants.SpadesOffline);
        var choice = new GamesFlow(App).ChooseGame(default);
        Loop.Step(1);
        Press("view.games.play");
        Loop.Step(1);
        Escape();
        // The catalogue has stayed open.
        Assert.Single(Seen<GameCatalogView>());
        Press("view.games.play");
        Loop.Step(1);
        Loop.Pointer.Tap(Seen<Toggle>().Single(option => option.Object.Name == "500"));
        Type(Key.Enter);
        var game = new GamesFlow(App).GameFlow(Loop.RunUntilEnd(choice), default);
        Loop.Step(6);

        Assert.Contains("to 500 points", Texts);
        var names = Seen<PlayerUI>().Select(seat => seat.Object.Find<Label>()!.Text).ToList();
        Assert.Equal((4, 4), (names.Count, names.Distinct().Count()));

        // A lost connection has to end the game without a press, and the app must still tell the
        // backend that it leaves the room.
        App.Network.DisconnectClient();
        Loop.RunUntilEnd(game);
        Assert.Contains(Network.Requests, line => line.EndsWith("/leave"));
    }

    [Fact]
    public void A_rule_that_another_rule_fixes_can_be_changed_once_the_other_is_taken_back()
    {
        Enter();
        var page = Open<GameSettingsView>();
        page.SetData(new(Find("EUCHRE"), Games.RuleSettings["EUCHRE"]));
        var choice = page.PlayGame.Select(default);
        Loop.Step(1);
        var rules = Seen<RuleSettingsToggleGroup>().ToDictionary(rule => rule.Key);

        Choose("stick_dealer_one_round", "True");
        Choose("stick_the_dealer", "False");
        // While stick_the_dealer is off, it fixes stick_dealer_one_round, whose options then
        // cannot be pressed.
        Assert.False(Option("stick_dealer_one_round", "False").CanBePressed);
        Choose("stick_the_dealer", "True");
        Choose("erase_up_card", "True");
        Choose("picker_draws_up_card", "True");
        Press("view.games.play");

        var chosen = Loop.RunUntilEnd(choice);
        // The first "True" comes back once stick_the_dealer is on again, so the user's choice
        // outlives the time it was fixed. picker_draws_up_card stays "False" despite the tap,
        // because erase_up_card fixes it.
        Assert.Equal(("True", "True", "False"), (chosen["stick_dealer_one_round"], chosen["erase_up_card"], chosen["picker_draws_up_card"]));

        Toggle Option(string rule, string value) => rules[rule].Object.FindAll<Toggle>().Single(option => option.Object.Name == value);

        void Choose(string rule, string value)
        {
            Loop.Pointer.Tap(Option(rule, value));
            Loop.Step(0.1);
        }
    }

    [Theory]
    [InlineData(0, "False")]
    [InlineData(1, "True")]
    [InlineData(2, "False")]
    public void A_rule_with_a_check_box_is_on_or_off(int presses, string value)
    {
        Enter();
        var page = Open<GameSettingsView>();
        page.SetData(new(Find("EUCHRE"), [GameRules.Choose("confirm_alone", "True") with { Type = GameRuleSettingOptions.SettingType.Checkbox }]));
        var choice = page.PlayGame.Select(default);
        Loop.Step(1);
        for (var i = 0; i < presses; i++)
            Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("view.games.play");
        Assert.Equal(value, Loop.RunUntilEnd(choice)["confirm_alone"]);
    }

    /// <summary>An answer of the backend comes late: the one with the new room, or the one that leads to the table.</summary>
    [Theory]
    [InlineData("POST /room", false)]
    [InlineData("POST /room", true)]
    [InlineData("GET /room/check-user-in-room", false)]
    public void A_room_that_is_ready_after_the_user_has_turned_back_is_left_at_once(string late, bool isCancelled)
    {
        Enter();
        using var end = new CancellationTokenSource();
        Network.Held = late;
        var game = Compete(end.Token);
        // The loader is held back at first: absent after 0.9 seconds and present after 1.4, so a
        // quick answer does not make it flash.
        Loop.Step(0.9);
        Assert.False(IsWaiting);
        Loop.Step(0.5);
        Assert.True(IsWaiting);

        if (isCancelled)
            end.Cancel();
        else
            BackHandler.KeyReleased();
        Loop.Step(1);
        // Both ways out end the flow, but only the token marks the task as cancelled; the back key
        // is an ordinary end.
        Assert.Equal((true, isCancelled, false), (game.IsCompleted, game.IsCanceled, IsWaiting));

        Network.LetGo();
        Loop.Step(1);
        // The held answer arrives after the user has gone. The last request about rooms has to be
        // the one that leaves, or the user would stay in a room without a table.
        Assert.Equal("PUT /room/-1/leave", Network.Requests.Last(line => line.Contains("/room")));
        Assert.False(App.Rooms.IsInRoom);
    }

    /// <summary>The user is in the room, or a request on the way there has no answer yet.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData("PUT /lobby")]
    [InlineData("GET /room/check-user-in-room")]
    public void A_sign_out_ends_the_wait_for_other_players(string? late)
    {
        Enter();
        Network.Held = late;
        var game = new GamesFlow(App).GameFlow(new SelectGameResult(Find("SPADES"), GameRoomType.Public), default);
        Loop.Step(1.5);
        // With nothing held the user is already in the room and reads the text; with a held
        // request the loader is still up instead.
        Assert.Equal((late is null, late is not null), (Texts.Contains("Looking for players…"), IsWaiting));
        Loop.RunUntilEnd(Users.Logout());
        Network.LetGo();
        Loop.Step(1);
        // The flow may end normally or as cancelled, but the sign-out must not surface as an
        // error.
        Assert.Equal((true, false), (game.IsCompleted, game.IsFaulted));
        Assert.Empty(Texts);
    }

    [Fact]
    public void A_room_that_cannot_be_made_says_why()
    {
        Enter();
        Network.Lost = "POST /room";
        var game = Compete();
        Loop.Step(1);
        Assert.Contains("No connection", Texts);
        Press("OK");
        // The flow ends once the message is closed; it does not try again by itself.
        Loop.RunUntilEnd(game);
    }

    [Theory]
    [InlineData("SOLITAIRE", FeatureFlagsConstants.SolitaireOffline, GameRoomType.Bots)]
    [InlineData("GIN_RUMMY", FeatureFlagsConstants.GinRummyOffline, GameRoomType.Bots)]
    [InlineData("SOLITAIRE", FeatureFlagsConstants.SolitaireRankedOnly, GameRoomType.PrivateHost)]
    [InlineData("SPADES", FeatureFlagsConstants.SolitaireRankedOnly, null)]
    public void A_game_with_only_one_way_to_play_skips_the_question(string code, string flag, GameRoomType? type)
    {
        Enter(flag);
        var choice = new GamesFlow(App).SelectGame(Find(code), default);
        Loop.Step(1);
        // Null stands for a question that is still open. This is the case for SPADES, which the
        // flag for Solitaire does not touch.
        Assert.Equal(type, choice.IsCompleted ? choice.Result!.GameRoomType : null);
    }

    [Fact]
    public void A_guest_can_not_open_a_room_even_when_all_buttons_are_switched_on()
    {
        Enter(isGuest: true);
        var choice = new GamesFlow(App).SelectGame(Find("SPADES"), default);
        Loop.Step(1);
        var modes = Assert.Single(Seen<PlayGameView>()).Modes.ToDictionary(mode => mode.Type);
        foreach (var mode in modes.Values)
            mode.Interactable = false;
        Loop.Pointer.Tap(modes[GameRoomType.Bots].Button);
        Loop.Step(0.5);
        Assert.False(choice.IsCompleted);

        // Switching a mode on must not override the rule for guests: the private room stays
        // blocked while the game against bots opens.
        foreach (var mode in modes.Values)
            mode.Interactable = true;
        Assert.False(modes[GameRoomType.PrivateHost].Button.CanBePressed);
        Loop.Pointer.Tap(modes[GameRoomType.Bots].Button);
        Assert.Equal(GameRoomType.Bots, Loop.RunUntilEnd(choice)!.GameRoomType);
    }

    [Fact]
    public void A_favourite_is_kept_but_an_unknown_game_is_none_and_cannot_be_played()
    {
        Enter();
        var whist = new GameDTO { GameId = 99, GameCode = "WHIST", Title = "Whist", PlayersMin = 4, PlayersMax = 4, Playable = true };
        var me = Users.UserProfile!.UserId;
        // Stores a favourite for a game that the catalogue does not know. The card must still show
        // it as off, and "Playable = true" alone must not make it playable.
        App.Favorites.SetFavorite(me, 99, true);
        var page = Open<GameCatalogView>();
        Show();
        page.Cards[0].FavoriteButton.Toggle.Toggle.IsOn = true;
        // Fills the page again, so the first card has to get its state from what was stored by the
        // toggle.
        Show();
        Assert.Equal([true, false], page.Cards.Select(card => card.FavoriteButton.Toggle.Toggle.IsOn));
        Assert.Equal([true, false], page.Cards.Select(card => card.PlayButton.CanBePressed));
        // A second Favorite on the same Preferences finds the mark, so it was saved and not just
        // remembered by the first.
        Assert.True(new Favorite(Preferences, games: null).GetFavorite(me, Find("SPADES").GameId));

        void Show() => page.SetData(new(me, [Find("SPADES"), new GamesData(whist)]));
    }

    [Fact]
    public void A_game_marked_as_a_favourite_on_its_information_page_is_one_in_the_catalogue()
    {
        Enter();
        new GamesFlow(App).ChooseGame(default).Forget();
        Loop.Step(1);
        // The card is taken before the information page opens and checked after it closes, so the
        // catalogue has to update the card it already shows.
        var card = Seen<GameCatalogView>().Single().Cards[0];
        Loop.Pointer.Tap(card.InfoButton);
        Loop.Step(1);
        Loop.Pointer.Tap(Seen<GameInfoView>().Single().Object.Find<FavoriteButton>()!.Toggle.Toggle);
        BackHandler.KeyReleased();
        Loop.Step(1);
        Assert.Empty(Seen<GameInfoView>());
        Assert.True(card.FavoriteButton.Toggle.Toggle.IsOn);
    }

    [Fact]
    public void A_press_on_the_id_copies_an_invitation_and_says_so_for_a_moment()
    {
        Enter(FeatureFlagsConstants.CopyUserIdToClipboard);
        var id = CopyUserIdVisual.Make();
        id.Object.Parent = Loop.Scene.Root;
        id.SetText("#7KQ2M9");
        UserIdVisualViewHelper.ShareSocial(App.Users, id, default).Forget();
        Loop.Step(1);
        // A second press one second after the first. If the label still reads "Copied" then, the
        // helper must not take that word for the text to put back.
        UserIdVisualViewHelper.ShareSocial(App.Users, id, default).Forget();
        Assert.Equal("Copied", id.Object.Find<Label>()!.Text);
        Loop.Step(1.15);
        Assert.Equal("#7KQ2M9", id.Object.Find<Label>()!.Text);
        // The empty line before the closing quotes makes the expected text end with a line break.
        Assert.Equal(
            $"""
            Come play with me!
            Use {Users.LoggedInUserFriendReferralLink} to add me as your friend.
            Alternatively use my user id {Users.UserProfile!.UserHash} to add me as your friend through the app.

            """,
            Loop.Machine.Clipboard);
    }

    /// <summary>
    /// True while a loader is on the screen, that is, while a slow request is awaited; the wait for
    /// other players in a room shows a text instead.
    /// </summary>
    private bool IsWaiting => Seen<InlineLoader>().Any();

    /// <summary>Starts Solitaire for the rankings.</summary>
    private Task Compete(CancellationToken ct = default) =>
        new GamesFlow(App).GameFlow(new SelectGameResult(Find("SOLITAIRE"), GameRoomType.PrivateHost), ct);

    /// <summary>Names everything that is missing. A comparison of lists would name only the first few.</summary>
    private static void HasAll(string place, IEnumerable<string> missing) =>
        Assert.True(!missing.Any(), $"{place} lacks {string.Join(", ", missing)}.");
}
