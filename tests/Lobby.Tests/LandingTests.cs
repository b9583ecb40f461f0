/*
 * Runs the lobby as a user meets it: pages, header, side menu, links, coins, sign-out and the
 * choice of a server. Most tests begin with Visit, which starts the app, turns the guest into a
 * full user if asked, and runs LandingController. The task it returns is the visit itself: it
 * stays open while the user is in the lobby, and ends with a chosen room or with null. Loop.Step
 * lets simulated seconds pass, and Network can hold back, release or refuse requests, so that a
 * press can be placed in the middle of one.
 */
using System.Reflection;
using System.Security.Authentication;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Messages;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Rankings;
using Tavorin.Zorvik.Lobby.Settings;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>The lobby's header, its tabs, and the side menu.</summary>
public sealed class LandingTests : LobbyTest
{
    [Fact]
    public void A_guest_is_invited_to_get_an_account_before_friends_and_rankings()
    {
        Visit(isGuest: true);
        Press("Rankings");
        Loop.Step(0.5);
        Seen<GuestRegisterPopupView>().Single().Object.FindNamed("view.guest_register_popup.back")!.Get<Button>()!.Click();
        // So short a wait that the popup may still be on its way out when the next press comes.
        Loop.Step(0.3);
        // The page before may still get this press.
        Press("Friends");
        Loop.Step(1);
        // Once all has settled the guest is back at the games, with no popup left over from the
        // early press.
        Assert.Equal((0, 1), (Seen<GuestRegisterPopupView>().Count(), Seen<GameCatalogView>().Count()));
    }

    [Fact]
    public void A_guest_who_pastes_a_friends_link_follows_it_in_the_next_pass()
    {
        Link? next = null;
        var visit = Visit(isGuest: true, follow: link => next = link);
        Press("Friends");
        Loop.Step(0.5);
        const string Address = "http://cards.org/zorvik-gateway/marketplace/v1/link?app_link=app:friend_referral/user_hash=AB-1";
        // The first text holds no link, so the visit must still be open when the second round
        // begins. The second has the link in the middle of a sentence.
        foreach (var pasted in new[] { "marlowe", $"Play with me! {Address}" })
        {
            Assert.False(visit.IsCompleted);
            Seen<TextField>().Last().Text = pasted;
            Press("Follow it");
            Loop.Step(1);
        }
        // The visit ends without a game, and the link goes to the follow callback, which starts
        // the next pass.
        Assert.Null(visit.Result);
        Assert.Equal(new Link.Referral("AB-1", "http://cards.org"), next);
    }

    [Fact]
    public void An_app_without_a_server_offers_nothing_that_needs_other_people()
    {
        Visit(isGuest: false, server: null);
        foreach (var page in new[] { "Friends", "Rankings" })
        {
            Press(page);
            Loop.Step(2);
            Assert.Contains("Friends and rankings need a server", Texts);
            Press("close");
            Loop.Step(2);
        }
        OpenSideMenu();
        Press("Settings");
        Loop.Step(2);
        // Looks only at the texts from this heading on, because the word may stand elsewhere on
        // the screen.
        Assert.DoesNotContain("Connected", Texts.Skip(Texts.ToList().IndexOf("Online games and friends")));
        Press("Account");
        Loop.Step(2);
        Assert.Contains("You sign in as", Texts);
        // What would need a server is left out: mails, a forgotten password, and the user's hash,
        // by which friends find each other.
        Assert.DoesNotContain(Texts, text => text is "News by e-mail now and then" or "I forgot it" || text.Contains(Users.UserProfile!.UserHash!));
    }

    /// <summary>The people who run the server may write the reason.</summary>
    [Fact]
    public void However_long_the_reason_for_a_lost_connection_is_the_button_beside_it_stays_in_the_window()
    {
        Start("Rowan");
        Run(App.Screens.Open(() => new NoConnectionView(string.Join(' ', Enumerable.Repeat("We are moving.", 20)), () => { }), default));
        Loop.Step(0.5);
        // The lower bound shows that the long text does stretch the bar, the upper one that it
        // stops before the button is pushed out.
        Assert.InRange(Seen<NoConnectionView>().Single().Object.FindNamed("bar")!.Width, 1000, 1280);
    }

    [Fact]
    public void An_app_without_a_server_asks_for_the_address_of_one_and_starts_anew_there_if_it_is_up()
    {
        var asked = "";
        var status = ApplicationInfo.ServerStatus.Undetermined;
        // Ask reads status and failure anew at each call, so the test changes them between two
        // attempts to play different servers. The plain address never fails, even while the others
        // do.
        Exception? failure = null;
        const string plain = "http://192.168.1.5:8080";
        Start("Rowan", server: null);
        var servers = new ServerChoice(Preferences)
        {
            Ask = server =>
            {
                asked = server;
                return Task.FromResult(new ApplicationInfo(status, null, null, null) { Failure = server == plain ? null : failure });
            },
        };
        new LandingController(App with { Servers = servers }).Execute(new Link.Social(), default).Forget();
        Loop.Step(2);
        Connect("two words");
        // Text that is no address is turned down before anything is asked, so asked is still
        // empty.
        Assert.Equal((true, ""), (Texts.Any(text => text.StartsWith("This isn’t a server’s address")), asked));
        Connect("cards.example.org:8080/friends");
        Assert.Contains(Texts, text => text.StartsWith("You can’t play there at the moment."));
        failure = new HttpRequestException();
        Connect("192.168.1.5");
        // An address without scheme and port ends up as http on port 8080, the last address tried
        // after the others have failed.
        Assert.Equal(plain, asked);
        failure = new UntrustedServerException(null, new AuthenticationException());
        Connect("https://cards.example.org");
        Assert.Contains(Texts, text => text.StartsWith("This server has no certificate"));
        // The https address still fails with the certificate error, but the same host answers over
        // plain http. That is how the app can tell a server without https from one without a
        // certificate.
        Connect("https://192.168.1.5:8080");
        Assert.Contains(Texts, text => text.StartsWith("This server has no https."));
        // None of the failed attempts may store a server or end the app.
        Assert.Equal((false, null), (Loop.Quitting, servers.Chosen));

        status = ApplicationInfo.ServerStatus.Ok;
        Connect(
            "Play with me! http://cards.example.org:8080/zorvik-gateway/marketplace/v1/link?app_link=app:friend_referral/user_hash=marlowe-0123456789 "
            + "See you there.");
        // A second ServerChoice on the same preferences finds the address, so it has been stored
        // and will be there after the restart. Path and query are cut off.
        Assert.Equal((true, true, "http://cards.example.org:8080"), (Loop.Quitting, servers.StartsAnew, new ServerChoice(Preferences).Chosen));
        // The invitation in the pasted address is kept for the next start; otherwise the user
        // would arrive at the new server without it.
        Assert.Equal("app:friend_referral/user_hash=marlowe-0123456789", servers.NextLink);

        void Connect(string address)
        {
            // The field must have the focus at each attempt, also after a failed one, so that the
            // user can type on.
            Assert.True(Seen<TextField>().Single().HasFocus);
            Seen<TextField>().Single().Text = address;
            Press("Connect");
            Loop.Step(1);
        }
    }

    [Fact]
    public void Behind_a_firewall_a_server_is_found_without_its_port_after_one_wait()
    {
        Start("Rowan", server: null);
        var servers = new ServerChoice(Preferences)
        {
            Ask = server => server.EndsWith(":8080", StringComparison.Ordinal)
                ? Task.FromResult(new ApplicationInfo(ApplicationInfo.ServerStatus.Ok, null, null, null))
                : new TaskCompletionSource<ApplicationInfo>().Task,
        };
        var joining = servers.Join(ServerChoice.Read("192.168.1.5"), default);
        // Joining must be over within these seconds, so it may not wait for the silent address
        // again and again.
        Loop.Step(7);
        Assert.Equal((true, "http://192.168.1.5:8080"), (joining.IsCompletedSuccessfully, servers.Chosen));
    }

    [Fact]
    public void Who_has_left_a_server_need_not_type_its_address_again()
    {
        Start("Rowan", server: null);
        Preferences.Set("server", "http://192.168.1.5:8080");
        var servers = new ServerChoice(Preferences);
        // Leaving clears the choice but remembers the address, which then stands ready in the text
        // field.
        servers.Leave();
        new LandingController(App with { Servers = servers }).Execute(new Link.Social(), default).Forget();
        Loop.Step(2);
        Assert.Equal((null, "http://192.168.1.5:8080"), (servers.Chosen, Seen<TextField>().Single().Text));
    }

    [Fact]
    public void Who_has_left_a_server_reads_where_its_accounts_open_and_goes_back_there_once_it_is_up()
    {
        const string Server = "http://192.168.1.5:8080";
        Start("Rowan", server: null);
        Preferences.Set("former_server", Server);
        var status = ApplicationInfo.ServerStatus.Undetermined;
        // The lambda reads status when it is called, so the server can come up later in the test
        // without a new ServerChoice.
        var servers = new ServerChoice(Preferences) { Ask = _ => Task.FromResult(new ApplicationInfo(status, null, null, null)) };
        Run(Users.TryLogout());
        new OnboardingController(App with { Servers = servers }).Execute(OnboardingController.Data.CreateStandard(), default).Forget();
        Loop.Step(1);
        Assert.Contains($"You have left the server {Server}", Texts);
        Assert.Null(FindButton("Play on this device alone"));
        // This account is not known on the device. The message therefore has to explain that an
        // account on a server opens only there.
        var fields = Seen<TextField>().ToList();
        (fields[0].Text, fields[1].Text) = ("rowan@example.org", "right there");
        Press("Sign in");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.EndsWith("An account on a server opens only there."));
        Press("OK");
        Loop.Step(1);

        // The server is still down, so the attempt ends in a message and the button must remain
        // for another try.
        Press("Go back there");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.StartsWith("You can’t play there at the moment."));
        Press("OK");
        Loop.Step(1);
        status = ApplicationInfo.ServerStatus.Ok;
        Press("Go back there");
        Loop.Step(1);
        Assert.Equal((true, Server), (servers.StartsAnew, servers.Chosen));
        // An app that was started with a server's address stays there, so it offers no way to another.
        Assert.Equal("", new ServerChoice(Preferences, isGiven: true).Former);
    }

    [Fact]
    public void The_tabs_open_pages_that_lead_back_and_a_badge_counts_friend_requests()
    {
        Visit(isGuest: false);
        // Without this check the next one would also pass with an empty store.
        Assert.NotEmpty(App.Store.StoreItems);
        Assert.DoesNotContain(App.Store.StoreItems, offer => App.SeenOffers.IsNew(offer.Id));
        var marlowe = SignUp("Marlowe");
        Run(marlowe.Call(UserApi.SendFriendRequest.With(Id(marlowe), Users.UserProfile!.UserId)));
        // The request was made by Marlowe's client; the app learns of it with this reading, and
        // the badge then shows 1.
        Run(App.Friends.UpdateAll(default));
        Loop.Step(1);
        Assert.Contains("1", Texts);

        Press("Rankings");
        Loop.Step(2);
        Assert.Single(Seen<RankingsView>());
        // The rankings cover the header's tabs, so the page must be closed before another can be
        // chosen.
        Assert.Null(FindButton("Friends"));
        Press("close");
        Loop.Step(2);
        Press("Friends");
        Loop.Step(2);
        Assert.Single(Seen<FriendsView>());
    }

    [Fact]
    public void An_open_lobby_reads_the_offers_anew_when_a_day_begins()
    {
        Visit(isGuest: false);
        var before = CountReadings();
        // A whole day contains one midnight, whatever the hour at which the test begins, so
        // exactly one more reading is due.
        Loop.Step(24 * 3600, frame: 60);
        Assert.Equal(before + 1, CountReadings());

        int CountReadings() => Network.Requests.Count(line => line.EndsWith("/store/list_store_items"));
    }

    [Fact]
    public void The_back_key_closes_a_page_but_does_nothing_while_the_page_moves()
    {
        Visit(isGuest: false);
        // Waits for a back key that no page has taken. It must stay open as long as there is a
        // page to close, and end with the first press in the catalogue.
        var beyond = BackHandler.SelectBack(default);
        Press("My items");
        Loop.Step(3);
        // The first press closes the page, the second comes 0.2 seconds later while it still
        // moves. Were that one not ignored, it would reach the lobby and complete beyond.
        PressBack(0.2);
        PressBack(3);
        Press("Store");
        Loop.Step(4);
        // The largest card is the one in front.
        Loop.Pointer.Tap(Seen<StoreCard>().MaxBy(card => card.Object.Scale.X)!.Picture);
        Loop.Step(0.2);
        // Pressed while the picture's page is still opening, so nothing happens. Of the next two
        // presses one closes that page and the other the store.
        PressBack(3);
        Assert.Single(Seen<StoreView>());
        PressBack(3);
        PressBack(3);
        Assert.Single(Seen<GameCatalogView>());
        Assert.False(beyond.IsCompleted);
        PressBack(0.1);
        Assert.True(beyond.IsCompleted);

        void PressBack(double wait)
        {
            BackHandler.KeyReleased();
            Loop.Step(wait);
        }
    }

    [Fact]
    public void Signing_out_needs_a_confirmation_and_ends_the_visit()
    {
        var visit = Visit(isGuest: false);
        OpenSideMenu();
        SignOut("Stay");
        Assert.Equal((true, false), (Users.LoggedIn, visit.IsCompleted));
        Assert.Single(Seen<GameCatalogView>());
        // The side menu is open again.
        SignOut("Sign out");
        Assert.Equal((false, true, null), (Users.LoggedIn, visit.IsCompleted, visit.Result));

        void SignOut(string answer)
        {
            Press("Sign out");
            Loop.Step(1);
            // The side menu and the dialog may both have a button with this text; the last one
            // belongs to the dialog on top.
            Seen<Button>().Last(button => button.Object.Find<Label>()?.Text == answer).Click();
            Loop.Step(2);
        }
    }

    [Fact]
    public void The_catalogue_is_kept_below_the_side_menu_and_the_settings()
    {
        Visit(isGuest: false);
        // Kept to compare by identity: an equal page built anew would not do, since the user would
        // lose their place in it.
        var games = Seen<GameCatalogView>().Single();
        OpenSideMenu();
        Assert.Same(games, Seen<GameCatalogView>().Single());
        Press("Settings");
        Loop.Step(2);
        Assert.Same(games, Seen<GameCatalogView>().Single());
        Escape();
        Assert.Same(games, Seen<GameCatalogView>().Single());
        OpenSideMenu();
        Escape();
        Assert.Same(games, Seen<GameCatalogView>().Single());
        Press("Rankings");
        Loop.Step(1);
        // Another full page does replace the catalogue, unlike the side menu and the settings.
        Assert.False(games.IsAlive);
    }

    [Theory]
    [InlineData("Store", typeof(StoreView))]
    [InlineData("Games", typeof(GameCatalogView))]
    [InlineData(null, typeof(GameCatalogView))]
    public void The_header_leads_away_from_the_settings_with_one_press(string? tab, Type page)
    {
        Visit(isGuest: false, "app/settings");
        Loop.Step(1);
        // A null tab stands for the side menu, which is opened by the profile picture and not by a
        // button with a text.
        if (tab is null)
            OpenSideMenu();
        else
            Press(tab);
        Loop.Step(1);
        // The settings are gone in all three cases. With the side menu the catalogue lies beneath
        // it, so the page expected below is the same as for “Games”.
        Assert.Equal((0, tab is null ? 1 : 0), (Seen<MenuView>().Count(), Seen<SideMenuView>().Count()));
        Assert.Equal([page], Seen<LobbyPage>().Select(one => one.GetType()));
    }

    [Fact]
    public void The_header_leads_nowhere_while_the_account_is_being_erased()
    {
        Visit(isGuest: true, "app/guest_settings/account");
        Loop.Step(1);
        Press("Erase everything");
        Loop.Step(0.5);
        // Holds the answer back, so that the account is still being erased when the user presses
        // “Store”.
        Network.Held = "account-disable";
        Press("Yes");
        // Goes on frame by frame until the request is really under way; a press before that would
        // test something else.
        while (!Network.Requests.Any(line => line.EndsWith("account-disable")))
            Loop.Step();
        Press("Store");
        Loop.Step(1);
        Network.LetGo();
        Loop.Step(1);
        // The erasing has run to its end, and its farewell is on the screen instead of the store.
        Assert.NotNull(FindButton("Goodbye"));
    }

    [Fact]
    public void The_side_menu_does_not_open_while_the_store_loads()
    {
        Visit(isGuest: false);
        // The store cannot finish loading, so the tap on the profile picture falls in the middle
        // of the change of pages.
        Network.Held = "/list_store_items";
        Press("Store");
        Loop.Step(0.6);
        OpenSideMenu();
        Assert.Empty(Seen<SideMenuView>());
    }

    [Theory]
    [InlineData("app/rankings", typeof(RankingsView))]
    [InlineData("app/store", typeof(StoreView))]
    [InlineData("app/store/HardCoin", typeof(GameCatalogView))]
    [InlineData("app/sidebar", typeof(GameCatalogView))]
    public void Closing_the_side_menu_leads_back_to_the_page_before_or_to_the_games(string link, Type page)
    {
        Visit(isGuest: false, link);
        Loop.Step(2);
        // This link opens the side menu by itself.
        if (link != "app/sidebar")
            OpenSideMenu();
        // The page below the side menu stays open.
        var beneath = Seen<LobbyPage>().Single();
        Assert.Single(Seen<SideMenuView>());
        Escape();
        // The page from app/store/HardCoin is the exception: it closes with the side menu and the
        // games take its place. The others are the same object as before.
        Assert.Equal(link != "app/store/HardCoin", beneath.IsAlive);
        Loop.Step(1);
        Assert.Equal([page], Seen<LobbyPage>().Select(one => one.GetType()));
    }

    [Fact]
    public void A_new_page_waits_until_it_is_known_whether_this_version_may_still_be_used()
    {
        Visit(isGuest: false);
        // The question whether this version may be used stays open, so the page is not shown and
        // links have no control yet.
        Network.Held = "/api-compatibility";
        Press("Rankings");
        Loop.Step(1);
        Assert.Equal((0, DeepLinkingCts.Control.None), (Seen<RankingsView>().Count(), DeepLinkingCts.ControlType));
        Network.LetGo();
        Loop.Step(1);
        Assert.Equal((1, DeepLinkingCts.Control.Force), (Seen<RankingsView>().Count(), DeepLinkingCts.ControlType));

        // A minimum of 99.0 is above the app's own version, so the next change of page must end at
        // the update notice.
        Network.Tell("""{ "app": { "apiRequiresClientUpdateToVersionMinimum": "99.0" } }""");
        Press("close");
        Loop.Step(10);
        Assert.Contains("Time for an update", Texts);
        // Closing the rankings would lead to the catalogue, but the update comes first and links
        // lose their control again.
        Assert.Equal((0, DeepLinkingCts.Control.None), (Seen<GameCatalogView>().Count(), DeepLinkingCts.ControlType));
    }

    [Fact]
    public void The_catalogue_opens_even_if_the_question_about_the_app_fails()
    {
        // Enough games for the app to ask for a review; Visit adds the win that is needed as well.
        Preferences.Set(InAppReviewManager.KEY_GAMES_PLAYED, InAppReviewManager.GAMES_PLAYED_THRESHOLD_1);
        Visit(isGuest: false);
        Assert.Contains("Enjoying our app?", Texts);
        // Breaks the question off without an answer. The visit has to survive that and go on to
        // the catalogue.
        MessageDialogController.CloseAllDialogs();
        Loop.Step(1);
        Assert.Single(Seen<GameCatalogView>());
    }

    [Fact]
    public void Coins_are_counted_to_the_end_even_if_the_profile_is_read_meanwhile()
    {
        Visit(isGuest: false);
        var client = App.Backend.Client;
        var present = Loop.RunUntilEnd(client.Call(StoreApi.GetStoreItems)).First(item => item.Type == StoreItemTypeDTO.Hardcoin);
        Run(client.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = present.Id })));
        // Taken before the purchase is read, so that the sounds of the counting can be told from
        // earlier ones.
        var sounds = Loop.Sound.VoiceCount;
        Run(Users.UpdateProfile(default));
        Loop.Step(0.5);
        // This second reading falls into the middle of the counting. It may neither start it
        // again, which would bring another sound, nor jump to the end, which would show the full
        // sum at once.
        Run(Users.UpdateProfile(default));
        Assert.Equal(sounds + 1, Loop.Sound.VoiceCount);
        Assert.DoesNotContain(Coins(), Texts);
        Loop.Step(1);
        Assert.Contains(Coins(), Texts);

        string Coins() => App.Coins.HardCurrency.ToText();
    }

    [Fact]
    public void Coins_from_another_device_show_on_the_next_page_and_a_late_answer_never_takes_them_away()
    {
        Visit(isGuest: false);
        Loop.Step(1);
        // The count at the end is to cover the two page changes and not the start.
        Network.Requests.Clear();
        Network.Held = "GET /user/me";
        Press("Friends");
        Loop.Step(2);
        // New requests pass from here on, but the one already held waits until LetGo. Its answer
        // is thus overtaken by newer ones.
        Network.Held = null;
        var client = App.Backend.Client;
        var present = Loop.RunUntilEnd(client.Call(StoreApi.GetStoreItems)).First(item => item.Type == StoreItemTypeDTO.Hardcoin);
        Run(client.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = present.Id })));
        var before = App.Coins.HardCurrency;

        Press("close");
        Loop.Step(2);
        var after = App.Coins.HardCurrency;
        Assert.True(after > before);
        Assert.Contains(after.ToText(), Texts);
        Network.LetGo();
        Loop.Step(1);
        // The late answer may date from before the purchase. Taking it over would lower the
        // balance from after to before.
        Assert.Equal(after, App.Coins.HardCurrency);
        // One request for each of the two pages.
        Assert.Equal(2, Network.Requests.Count(line => line.Contains("/user/me") || line.Contains("/preferences")));
    }

    [Fact]
    public void A_user_whom_the_backend_signs_out_leaves_the_lobby()
    {
        var visit = Visit(isGuest: false);
        // Each request path contains a slash, so the backend now refuses everything.
        Network.Refused = "/";
        // The test sends nothing itself: the lobby has to notice the refusal by its own requests
        // within this time.
        Loop.Step(30);
        Assert.Equal((false, true, null), (Users.LoggedIn, visit.IsCompleted, visit.Result));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_accepted_invitation_leads_to_its_room_unless_the_user_is_signed_out_just_then(bool isSignedOut)
    {
        var visit = Visit(isGuest: false);
        BeInvitedBy("Marlowe");
        Press("Friends");
        Loop.Step(2);
        Press("Invitations");
        Loop.Step(1);
        Press("Join");
        // The refusal comes after the press on “Join” and before the loop runs on, so the visit
        // has a room in hand when the user is signed out. It must then end with null and not lead
        // into the room.
        if (isSignedOut)
        {
            Network.Refused = "/";
            Run(Users.UpdateProfile(default));
        }
        Loop.Step(2);
        Assert.Equal((true, isSignedOut ? null : GameRoomType.PrivateClient), (visit.IsCompleted, visit.Result?.GameRoomType));
    }

    [Fact]
    public void A_game_that_begins_shortly_before_a_planned_update_brings_a_warning()
    {
        // The visit starts without a planned update, so the lobby has to notice the one that is
        // announced while it is open.
        FeatureFlags.SetEnabledFlags([]);
        Visit(isGuest: false);
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.MockPlannedUpdateApi, FeatureFlagsConstants.MockPlannedUpdateFiveMinutes]);
        // Of the five minutes about 20 seconds pass here, which leaves some 4 minutes 40. The
        // warning counts whole minutes, hence “0h, 4m”.
        Loop.Step(20);
        Seen<GameCard>().First().Object.FindNamed("view.games.play")!.Get<Button>()!.Click();
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("0h, 4m"));
        // The warning only informs; after “OK” the game's page opens as usual.
        Press("OK");
        Loop.Step(1);
        Assert.Single(Seen<PlayGameView>());
    }

    /// <summary>
    /// Both “app:” and “app/” are understood. In the complaint about a referral the hash is
    /// replaced by “…”, so that it does not get into the log, while other faulty links are quoted
    /// in full.
    /// </summary>
    [Theory]
    [InlineData("app:rankings", null, 1)]
    [InlineData("app/play", null, 0)]
    [InlineData("app:nowhere", "Tried to link to invalid app location: nowhere. Will link to games catalog instead.", 0)]
    [InlineData(
        "app/friend_referral/user_hash=secret",
        "Tried to link to invalid app location: app:friend_referral/user_hash=…. Will link to games catalog instead.", 0)]
    [InlineData("ftp:x", "Tried to link to invalid formatted link: ftp:x. Will link to games catalog instead.", 0)]
    [InlineData("web:ftp:x", "Tried to link to invalid web address: ftp:x. Will link to games catalog instead.", 0)]
    public void A_link_leads_to_its_place_or_to_the_games(string link, string? complaint, int rankings)
    {
        Visit(isGuest: false, link);
        Loop.Step(1);
        // One of the two pages is open and never both: what is not a link to the rankings ends at
        // the games.
        Assert.Equal((rankings, 1 - rankings), (Seen<RankingsView>().Count(), Seen<GameCatalogView>().Count()));
        Assert.Equal(complaint is null ? 0 : 1, Logged.Count(line => complaint is not null && line.Contains(complaint)));
    }

    /// <summary>Otherwise the app would keep each page for good, and answer events on pages that are closed.</summary>
    [Fact]
    public void A_closed_page_listens_to_no_events()
    {
        Start("Rowan", isGuest: false);
        // The first visit comes before the count, so that handlers which the app adds once and
        // keeps are part of the starting value.
        Visit("app/games");
        var before = CountListeners(App);
        foreach (var place in new[] { "social", "store", "inventory", "rankings", "settings/account", "sidebar" })
        {
            Visit($"app/{place}");
            // The place is in both tuples so that a failure names the page that still listens.
            Assert.Equal((place, before), (place, CountListeners(App)));
        }

        void Visit(string link)
        {
            using var leave = new CancellationTokenSource();
            new LandingController(App).Execute(Link.Read(link), leave.Token).Forget();
            Loop.Step(3);
            // Leaves the lobby by cancelling, and the next step gives the page time to close and
            // give up its handlers.
            leave.Cancel();
            Loop.Step(1);
        }
    }

    private void OpenSideMenu()
    {
        Loop.Pointer.Tap(Seen<PrivateProfilePictureControl>().Single());
        Loop.Step(1);
    }

    [Fact]
    public void A_user_whose_app_ended_during_an_online_game_is_told_once()
    {
        Start("Rowan", isGuest: false);
        App.Table.OnlineGameBegun("SPADES", true);
        // A game that has ended properly leaves no trace, so the first Enter expects no message.
        App.Table.OnlineGameOver();
        Enter(null);
        // Begun and not ended, as if the app had stopped in the middle.
        App.Table.OnlineGameBegun("SPADES", true);
        // Another server may have a user with the same number.
        Assert.Null(new PlayedOnline(Preferences, "http://another.example").Take(Users.UserProfile!.UserId));
        // The message takes the record away, so the visit after it shows none.
        Enter("You have left a game of Spades");
        Enter(null);

        void Enter(string? told)
        {
            using var leave = new CancellationTokenSource();
            new LandingController(App).Execute(null, leave.Token).Forget();
            Loop.Step(1.5);
            // With no dialog the whole chain gives null, which is the expected value when nothing
            // is to be told.
            Assert.Equal(told, Seen<DialogView>().SingleOrDefault()?.Object.Find<Label>()?.Text);
            leave.Cancel();
            Loop.Step(1);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_seat_from_before_a_crash_is_given_up_but_none_on_another_device(bool isElsewhere)
    {
        Start("Rowan", isGuest: false);
        var app = App.Backend.Client;
        // The seat carries the token of the device that took it. Only a seat with this app's own
        // token may be given up; another belongs to a game that may be going on elsewhere.
        var device = isElsewhere ? "another" : App.PushMessages.PushToken;
        Run(app.Call(LobbyApi.JoinLobby.With(App.Games.GameList[0].GameId, new() { DeviceToken = device })));
        Run(Users.UpdateProfile());
        App.Rooms.GiveUpOldSeat();
        Loop.Step(1.5);
        // The backend is asked directly, so the result does not depend on what the app believes.
        Assert.Equal(isElsewhere, Loop.RunUntilEnd(app.Call(RoomApi.CheckForLobbyRoom)).Room is not null);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_game_that_the_end_of_the_app_broke_off_may_still_count_as_lost_only_if_it_is_rated(bool isRated)
    {
        Start("Rowan", isGuest: false);
        Run(App.Backend.Client.Call(LobbyApi.JoinLobby.With(11, new())));
        Run(Users.UpdateProfile());
        App.Table.OnlineGameBegun("SPADES", isRated);
        // The user may start version 1.3 again, which takes all behind the number for the game's code.
        Assert.Equal($"{Users.UserProfile!.UserId} SPADES", Preferences.Get(StorageManager.KeyOf("played_online", App.Backend.Server), ""));
        // No OnlineGameOver comes first, so the visit finds the stored game and tells of it, rated
        // or not; the warning about a loss depends on isRated.
        new LandingController(App).Execute(null, default).Forget();
        Loop.Step(1.5);
        Assert.Single(Texts, text => text.StartsWith("You have left a game of"));
        Assert.Equal(isRated, Texts.Any(text => text.Contains("it may still count as lost")));
    }

    private Task<SelectGameResult?> Visit(
        bool isGuest, string? link = null, string? server = InProcess.Server, Action<Link>? follow = null)
    {
        Start("Rowan", server: server);
        var reviews = new InAppReviewManager(Preferences, "https://store.example.org");
        reviews.Evaluate(lastGameWasWin: true);
        // The user starts as a guest, and the upgrade gives them the account that most tests need.
        if (!isGuest)
            Run(Users.UpgradeGuestUser(new("rowan@example.org", "five aces", MarketingMails: false, Referral: null), default));
        Run(Header.DisposeAsync().AsTask());
        var visit = new LandingController(App with { Reviews = reviews, FollowNext = follow ?? App.FollowNext })
            .Execute(Link.Read(link), default);
        // Time for the first page to open. The visit itself usually goes on after this, so the
        // task is returned without being awaited.
        Loop.Step(1.5);
        return visit;
    }

    /// <summary>How many handlers the events of the app's objects have.</summary>
    private static int CountListeners(object app)
    {
        // Compares by reference, so that objects which refer to each other do not lead round in
        // circles and no object is counted twice.
        var seen = new HashSet<object>(ReferenceEqualityComparer.Instance);
        return Count(app);

        // A delegate counts its handlers: an event with two listeners gives 2, one without is null
        // and gives 0. Other values are followed through their fields if they are classes in the
        // app's own namespaces and not seen before. Delegates that are no events count too, which
        // does no harm, as two counts are compared.
        int Count(object? part) =>
            part is Delegate handlers ? handlers.GetInvocationList().Length
            : part?.GetType() is not { IsClass: true, Namespace: { } place } type || !place.StartsWith("Tavorin.Zorvik.App") || !seen.Add(part) ? 0
            : FieldsOf(type).Sum(field => Count(field.GetValue(part)));

        // Reflection does not return the private fields of base classes, and the delegate behind
        // an event is such a field. So each class gives its own fields and then those of its base,
        // and DeclaredOnly keeps inherited ones from coming twice.
        static IEnumerable<FieldInfo> FieldsOf(Type? type) => type is null ? [] :
            type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.DeclaredOnly).Concat(FieldsOf(type.BaseType));
    }
}
