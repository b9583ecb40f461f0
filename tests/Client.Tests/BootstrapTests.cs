/*
 * Drives the app through its bootstrap: a test sets the state of the backend, calls Start, lets
 * time pass with Loop.Step and checks which views, texts and requests result. An outage has two
 * sides: status, failure and secondsToAnswer shape the answer of AskGatekeeper, while
 * network.Lost, Held and Refused act on the calls to the backend. Tests of a lost server set both.
 * SignIn, EndSession and Read work on a started app and let some seconds pass themselves, which
 * count towards the times a test waits for.
 */
using System.Net;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Settings;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Service;
using Tavorin.Zorvik.Table.Spades;
using static Tavorin.Zorvik.App.Access.ApplicationInfo;

namespace Tavorin.Zorvik.Client.Tests;

/// <summary>The whole app with a real backend, from its first frame on.</summary>
public sealed class BootstrapTests : LoopTest
{
    /// <summary>
    /// The order matters: "Shop" can be left by its link or by Escape, and that decides whether
    /// "Once" gets its turn after it.
    /// </summary>
    private const string News = """
        {"startupMessages": [
          {"id": 1, "title": "Often"},
          {"id": 2, "title": "Shop", "type": "link", "mainButtonText": "Go", "mainButtonLink": "app/store", "hasCloseButton": true},
          {"id": 3, "title": "Once", "isOncePerInstall": true}
        ]}
        """;

    private readonly string folder = Directory.CreateTempSubdirectory("client-").FullName;
    private readonly Network network = new() { Delay = 0.01 };
    /// <summary>
    /// The gatekeeper's answers carry this very dictionary, so tests change its entries before
    /// Start.
    /// </summary>
    private readonly Dictionary<string, string> flags = new() { ["guest_login"] = "true", ["tutorial"] = "false", ["logging"] = "true" };
    private ServerStatus status = ServerStatus.Ok;
    private Exception? failure;
    /// <summary>
    /// Counts the questions to the gatekeeper, to show that the app doesn't ask too often.
    /// </summary>
    private int asked;
    private double secondsToAnswer;
    /// <summary>
    /// Start fills this in while the bootstrap initialises. Before that, it is null and can't be
    /// called.
    /// </summary>
    private Action<DeepLinkData, string?> tellOfLink = null!;
    /// <summary>
    /// Listening for events lasts until this is set; a set signal has to be replaced before the app
    /// listens again.
    /// </summary>
    private Signal eventsEnd = new();
    private ZorvikApp app = null!;

    /// <summary>The backend has no messages, unless a test adds some.</summary>
    public BootstrapTests() => network.Tell("""{"startupMessages": []}""");

    private UserManager Users => app.Users;

    [Fact]
    public void A_closed_backend_is_asked_again_when_the_user_wants_that_and_otherwise_while_they_play()
    {
        status = ServerStatus.Maintenance;
        Start();
        // The backend is still closed, so asking again must lead back to the same message, where
        // "Play offline" can be pressed.
        Press("Try again");
        Loop.Step(1);
        Press("Play offline");
        Loop.Step(2);
        Press("Play");
        Loop.Step(1);

        status = ServerStatus.Ok;
        Loop.Step(31);
        // A user who is choosing the rules of a game can do that in peace.
        Assert.Single(Seen<GameSettingsView>());
        // Only leaving the rules lets the app act on the opened backend: the offline lobby gives
        // way to the sign-in.
        BackHandler.KeyReleased();
        Loop.Step(2);
        Assert.Empty(Seen<GameCatalogView>());
        Assert.Single(Seen<OnboardingView>());
    }

    [Fact]
    public void An_app_that_waits_for_a_closed_backend_goes_on_when_that_opens()
    {
        status = ServerStatus.Maintenance;
        Start();
        status = ServerStatus.Ok;
        // Nobody presses anything here; the app has to ask again by itself within these 12
        // seconds.
        Loop.Step(12);
        Assert.Single(Seen<OnboardingView>());
    }

    [Fact]
    public void Users_can_play_while_a_slow_backend_has_not_answered()
    {
        network.Held = "/";
        Start();
        Assert.Empty(Seen<GameCatalogView>());
        // With the 3 seconds in Start, this makes 10. By then the app has stopped waiting and
        // opens the lobby without the backend.
        Loop.Step(7);
        Assert.Single(Seen<GameCatalogView>());
        network.LetGo();
        // The answers are free again, and the app has to move from offline play to the sign-in
        // without a press.
        Loop.Step(35);
        Assert.Single(Seen<OnboardingView>());
    }

    [Fact]
    public void An_app_without_a_server_does_not_call_its_data_lost_while_it_takes_its_time()
    {
        network.Held = "/";
        // Without a server the app relies on the backend within itself. A late answer then means
        // that files are still being opened, and the message has to say so.
        Start(server: null);
        Loop.Step(7);
        Assert.Contains(Texts, text => text.StartsWith("Your data on this device is still being opened."));
    }

    [Fact]
    public void The_first_pass_follows_a_link_and_a_link_that_comes_in_begins_the_next()
    {
        Start("app/settings");
        SignIn();
        Assert.Single(Seen<MenuView>());

        // The menu is still open, so the new link has to cancel the running pass. The log shows
        // that the pass was cancelled and didn't simply end.
        tellOfLink(DeepLinkData.Create(null, "app/games"), null);
        Loop.Step(3);
        Assert.Contains(Logged, line => line.Contains("Flow cancelled due to deepLinkingCts"));
        Assert.Empty(Seen<MenuView>());
        Assert.Single(Seen<GameCatalogView>());
    }

    [Fact]
    public void After_a_press_on_a_tab_together_with_Escape_the_next_Escape_leads_back()
    {
        Start();
        SignIn();
        // No step comes between the press and Escape, so both arrive before the next frame. Escape
        // brings up a question that "Stay" answers, and the store must still count as the place to
        // go back from.
        Press("Store");
        BackHandler.KeyReleased();
        Loop.Step(2);
        Press("Stay");
        Loop.Step(2);
        Assert.Single(Seen<StoreView>());
        BackHandler.KeyReleased();
        Loop.Step(2);
        Assert.Single(Seen<GameCatalogView>());
    }

    [Fact]
    public void A_friends_link_comes_before_the_sign_in_and_achievements_are_paid_in_the_lobby()
    {
        // The part after "user_hash=" belongs to a person, so the last check makes sure that no
        // line of the log repeats it.
        Start("app:friend_referral/user_hash=nobody-secret");
        Assert.Contains("About this link", Texts);
        Assert.Empty(Seen<OnboardingView>());
        Press("OK");
        Loop.Step(2);
        Assert.Single(Seen<OnboardingView>());
        SignIn();
        // These seconds leave time for a second claim, which the check for a single request would
        // catch.
        Loop.Step(20);
        Assert.Single(Seen<LandingView>());
        Assert.Single(network.Requests, line => line.EndsWith("/claim"));
        Assert.DoesNotContain(Logged, line => line.Contains("secret"));
    }

    [Fact]
    public void Messages_are_shown_after_each_sign_in_or_only_once()
    {
        network.Tell(News);
        Start();
        SignIn();
        // "Go" leads to the store and ends the row of messages early. "Once" hasn't been shown
        // yet, so it is still due after the next sign-in, where Escape closes "Shop" without
        // leaving the row.
        Assert.Equal(["Often", "Shop"], Read("OK", "Go"));
        Assert.Single(Seen<StoreView>());
        EndSession();
        SignIn();
        Assert.Equal(["Often", "Shop", "Once"], Read("OK", "Escape", "OK"));
        EndSession();
        SignIn();
        Assert.Equal(["Often", "Shop"], Read("OK", "Escape"));
        Assert.Single(Seen<GameCatalogView>());
    }

    [Fact]
    public void The_picture_of_a_message_is_no_longer_fetched_when_the_user_has_read_it()
    {
        network.Tell("""{"startupMessages": [{"id": 1, "title": "News", "imageUrl": "hearts-title.jpg", "isOncePerInstall": true}]}""");
        Start();
        SignIn();
        // Waits for the button itself, as the message may take longer to appear than a fixed
        // number of steps.
        Loop.Await(AsyncUtil.WaitUntil(default, () => FindButton("OK") is not null));
        Loop.Step(1);
        Press("OK");
        Loop.Step(2);
        EndSession();
        SignIn();
        Loop.Await(AsyncUtil.WaitUntil(default, () => Seen<GameCatalogView>().Any()));
        // The requests of both sign-ins are counted together, so a single one means that the
        // second sign-in fetched nothing for a message already read.
        Assert.Single(network.Requests, line => line.EndsWith("hearts-title.jpg"));
    }

    [Fact]
    public void Legal_documents_open_by_a_link_before_the_sign_in_and_from_a_message()
    {
        network.Tell("""{"startupMessages": [{"id": 1, "title": "New terms", "type": "link", "mainButtonText": "Read", "mainButtonLink": "app/legal/eula"}]}""");
        // The link is followed before anyone has signed in, so the sign-in view may only come
        // after the document is closed.
        Start("app/legal/pp");
        ReadDocument("Privacy policy");
        Assert.Single(Seen<OnboardingView>());
        SignIn();
        Press("Read");
        Loop.Step(2);
        ReadDocument("Terms of use");
        Assert.Single(Seen<GameCatalogView>());

        void ReadDocument(string title)
        {
            // The title in front of a closing tag shows that it is the right document, and the
            // length that its whole text is there and not just a heading.
            Assert.Contains(Seen<LegalView>().Single().Object.FindAll<Label>(), label => label.Text.Contains($"{title}</") && label.Text.Length > 1000);
            Press("close");
            Loop.Step(2);
        }
    }

    [Fact]
    public void Users_without_a_connection_read_the_present_reason()
    {
        (network.Lost, status) = ("/", ServerStatus.Undetermined);
        Start();
        Loop.Step(30);
        Assert.Contains(Texts, text => text.Contains("We can’t reach http://localhost"));
        // Start and the step make 33 seconds. At least one question shows that the app tried, and
        // at most five that it pauses between tries.
        Assert.InRange(asked, 1, 5);
        // A redirect in place of an answer is what a Wi-Fi network with its own sign-in page
        // gives, so the text has to change from "can’t reach" to that hint.
        failure = new HttpRequestException("Moved", null, HttpStatusCode.MovedPermanently);
        Loop.Step(31);
        Assert.Contains(Texts, text => text.Contains("Your Wi-Fi may want you to sign in"));
        (failure, status) = (null, ServerStatus.Maintenance);
        // The reason changes once more, and the message has to follow it without the user closing
        // anything.
        Loop.Step(31);
        Assert.Contains(Texts, text => text.StartsWith("Online games will be back"));
        (network.Lost, status) = (null, ServerStatus.Ok);
        Loop.Step(31);
        Assert.Single(Seen<OnboardingView>());
    }

    [Fact]
    public void A_start_that_fails_shows_an_error_and_is_tried_again()
    {
        // The missing network makes the initialisation throw, in the first attempt and in each
        // later one.
        Start(change: app => app with { Network = null! });
        Assert.Contains("That didn’t start well", Texts);
        // Without this, the line of the first attempt would satisfy the check below even if "Try
        // again" did nothing.
        Logged.Clear();
        Press("Try again");
        Loop.Step(3);
        Assert.Contains(Logged, line => line.Contains("Init failed"));
        Assert.Contains("That didn’t start well", Texts);
    }

    [Fact]
    public void A_pass_that_fails_shows_an_error_and_is_followed_by_another()
    {
        Start();
        // The failure is planted in the showing of a view, so it strikes in the middle of the pass
        // that the link begins.
        app.Screens.OnShowView += Break;
        tellOfLink(DeepLinkData.Create(null, "app/games"), null);
        Loop.Step(3);
        Assert.Contains("Sorry about that", Texts);
        Press("OK");
        Loop.Step(3);
        Assert.Single(Seen<OnboardingView>());

        void Break(View? view)
        {
            // The handler has to go before it throws; otherwise the next pass would fail in the
            // same way and never reach the sign-in.
            app.Screens.OnShowView -= Break;
            throw new InvalidOperationException("This view can't be shown.");
        }
    }

    [Theory]
    [InlineData(0)]
    [InlineData(5)]
    [InlineData(-5)]
    public void Once_an_update_of_the_backend_begins_the_app_only_shows_a_message_whatever_its_device_thinks(int hoursAhead)
    {
        // This is the time of the backend. With hoursAhead at 5, a device at 12:00 talks to a
        // backend at 07:00.
        var start = Clock.UtcNow.AddHours(-hoursAhead);
        network.Time.SetClock(-hoursAhead * 3600);
        network.Date = () => start + Clock.WallTime;
        Start();
        SignIn();
        // The update begins 3 minutes after the start on the backend's clock. An app that compared
        // this with its own clock would be 5 hours early or late in two of the cases.
        network.Tell($$"""{"plannedUpdates": [{"updateStartDateUtc": "{{start.AddMinutes(3):O}}", "info": ""}]}""");
        // About 66 seconds have passed after this step, which is before the update. The 180
        // seconds below lead past its beginning.
        Loop.Step(60);
        Assert.Single(Seen<LandingView>());
        Loop.Step(180);
        Assert.Empty(Seen<LandingView>());
        Assert.Contains("Back soon", Texts);
    }

    /// <summary>
    /// Version 99.0 shuts this app out, 1.0 lets it in, and the last case has no connection. The
    /// way back to the device has to be offered in all three situations.
    /// </summary>
    [Theory]
    [InlineData("99.0", ServerStatus.Ok, "Time for an update")]
    [InlineData("1.0", ServerStatus.Ok, "Let’s play cards")]
    [InlineData("1.0", ServerStatus.Undetermined, "Choose a game")]
    public void A_chosen_server_can_be_left_also_if_it_is_away_or_no_longer_works_with_this_app(string needs, ServerStatus now, string title)
    {
        (status, network.Lost) = (now, now == ServerStatus.Ok ? null : "/");
        network.Tell($$$"""{"startupMessages": [], "app": {"apiRequiresClientUpdateToVersionMinimum": "{{{needs}}}"}}""");
        var preferences = new Preferences();
        preferences.Set("server", "http://cards.example.org");
        var servers = new ServerChoice(preferences);
        Start(change: app => app with { Servers = servers });
        Assert.Contains(title, Texts);
        Press("Play on this device alone");
        Loop.Step(1);
        // The choice is gone and a new start is asked for, as the running app is still bound to
        // the chosen server.
        Assert.Equal((true, null), (servers.StartsAnew, servers.Chosen));
    }

    [Fact]
    public void A_guest_signs_in_at_each_start_unless_the_backend_lets_them_stay()
    {
        flags["guest_login"] = "false";
        // This guest is saved in the folder the app will use. With the flag off, the app must
        // still ask and not sign them in by itself.
        SignUpGuest();
        Start();
        Assert.Single(Seen<OnboardingView>());
        Assert.False(Users.LoggedIn);
    }

    [Fact]
    public void A_backend_that_goes_during_a_sign_in_causes_one_message_at_a_time()
    {
        flags["guest_login"] = "false";
        SignUpGuest();
        Start();
        (network.Lost, status) = ("/", ServerStatus.Offline);
        Press("Play on as a guest");
        // The failed sign-in has its own message open. Although the app notices the outage
        // meanwhile, "Play offline" has to wait until that one is closed.
        Loop.Step(31);
        Assert.DoesNotContain("Play offline", Texts);

        Press("OK");
        Loop.Step(1);
        Press("Play offline");
        Loop.Step(2);
        Assert.Single(Seen<GameCatalogView>());
        Assert.Empty(Seen<Nimbrel.Views.Dialogs.ErrorDialogView>());
    }

    [Fact]
    public void The_message_about_a_lost_backend_goes_when_it_is_back()
    {
        Start();
        status = ServerStatus.Offline;
        // The loss is noticed by the regular question to the gatekeeper, not by a press of the
        // user.
        Loop.Step(31);
        Assert.NotNull(FindButton("Play offline"));
        // Nobody answers the message; it has to close by itself.
        status = ServerStatus.Ok;
        Loop.Step(31);
        Assert.Null(FindButton("Play offline"));
        Assert.Single(Seen<OnboardingView>());
    }

    [Fact]
    public void A_signed_in_user_waits_only_some_seconds_for_a_frozen_backend()
    {
        Start();
        SignIn();
        // The user is signed in already, but the pass that the link begins calls the backend again
        // and gets no answer.
        network.Held = "/";
        tellOfLink(DeepLinkData.Create(null, "app/games"), null);
        Loop.Step(3);
        Assert.Single(Seen<LoaderView>());
        // Ten seconds after the link the app gives up waiting and shows the lobby with what it
        // has.
        Loop.Step(7);
        Assert.Single(Seen<LandingView>());
        Assert.Empty(Seen<LoaderView>());
    }

    [Fact]
    public void People_in_the_lobby_read_that_the_server_has_gone_unless_it_is_back_at_once()
    {
        var preferences = new Preferences();
        preferences.Set("server", "http://cards.example.org");
        var servers = new ServerChoice(preferences);
        Start(change: app => app with { Servers = servers });
        SignIn();
        // The listening ends while the backend is well, so the app can connect again at once and
        // has no reason to alarm anyone.
        EndEvents();
        Loop.Step(5);
        Assert.Empty(Seen<NoConnectionView>());

        (network.Lost, status) = ("/", ServerStatus.Undetermined);
        EndEvents();
        Loop.Step(4);
        Assert.Single(Seen<NoConnectionView>());
        // Clearing the list makes sure that the request for the user found below was sent after
        // the connection came back.
        network.Requests.Clear();
        (network.Lost, status) = (null, ServerStatus.Ok);
        Loop.Step(11);
        Assert.Empty(Seen<NoConnectionView>());
        Assert.Contains("GET /user/me", network.Requests);
        // The answer during the outage carried no flags. Those of the backend have to be in force
        // again after it.
        Assert.True(FeatureFlags.Enabled("logging"));

        // The server is up, but its answer takes 7 seconds. That is too long to count as "back at
        // once", so the message appears all the same.
        secondsToAnswer = 7;
        EndEvents();
        Loop.Step(10);
        Assert.Single(Seen<NoConnectionView>());
        secondsToAnswer = 0;
        Loop.Step(11);
        Assert.Empty(Seen<NoConnectionView>());

        // If the server stays away, the user can leave it.
        (network.Lost, status) = ("/", ServerStatus.Undetermined);
        EndEvents();
        Loop.Step(4);
        Press("Play on this device alone");
        Assert.Equal((true, null), (servers.StartsAnew, servers.Chosen));
        Assert.Empty(Seen<LoaderView>());
        Loop.RunGoodbyes(() => Loop.Step(0.1));
        // A message that comes after the user has left the server is still built, but the loader
        // is up and the keyboard must not reach the button.
        Dialog.ShowMessage("", "", "Too late", default).Forget();
        Loop.Step(0.5);
        Assert.Single(Seen<LoaderView>());
        Assert.NotNull(FindButton("Too late"));
        Assert.False(Loop.Keys.Reaches(FindButton("Too late")));

        // Breaks off the listening for events. The new signal is in place before the old one is
        // set, so that an app which listens again at once waits on the new one and isn't cut off a
        // second time.
        void EndEvents()
        {
            var ended = eventsEnd;
            eventsEnd = new();
            ended.Set();
        }
    }

    [Fact]
    public void The_lobby_disappears_together_with_the_house_rules_before_the_table()
    {
        flags["spades_offline"] = "true";
        Start();
        SignIn();
        Press("Play");
        Loop.Step(1);
        var rules = Seen<GameSettingsView>().Single();
        // The button is looked up within the rules, since the lobby has a "Play" of its own.
        Loop.Pointer.Tap(rules.Object.FindAll<Button>().Single(button => button.Object.Find<Label>()?.Text == "Play"));
        // Single frames let the check run as soon as the rules are gone. A longer step would miss
        // a lobby that shows for a moment before the table.
        while (rules.IsActive)
            Loop.Step();
        Assert.Empty(Seen<LandingView>());
    }

    [Fact]
    public void After_a_crash_the_seat_in_a_room_is_free_before_the_user_has_answered_anything()
    {
        Start();
        var tokens = Loop.RunUntilEnd(network.SignUp());
        // A client outside the app acts for the same user and leaves behind what a crashed run
        // would: a seat in a room and no running game.
        var me = network.App(tokens);
        var myId = Loop.RunUntilEnd(me.Call(UserApi.GetCurrentUser)).UserId;
        Loop.RunUntilEnd(me.Call(UserApi.SetUserDisplayName.With(myId, new() { DisplayName = "Rowan" })));
        // The seat is taken with the push token of this device, so it belongs to this device and
        // not to another one the user plays on.
        Loop.RunUntilEnd(me.Call(LobbyApi.JoinLobby.With(11, new() { DeviceToken = app.PushMessages.PushToken })));
        Loop.RunUntilEnd(Users.Login(new(null, null, tokens.AccessToken, tokens.RefreshToken), default));
        Loop.Step(3);
        // The agreement is open.
        Assert.Empty(Seen<GameCatalogView>());
        // The user has answered nothing yet, so the seat must have been given up during the
        // sign-in itself.
        Assert.Null(Loop.RunUntilEnd(me.Call(RoomApi.CheckForLobbyRoom)).Room);
    }

    [Fact]
    public void The_notice_about_an_invitation_leads_from_a_game_against_the_computer_to_the_invitations()
    {
        flags["spades_offline"] = "true";
        Start();
        var (me, marlowe) = (Loop.RunUntilEnd(network.SignUp()), network.App(Loop.RunUntilEnd(network.SignUp())));
        var (myId, friendId) = (Ask(network.App(me), UserApi.GetCurrentUser).UserId, Ask(marlowe, UserApi.GetCurrentUser).UserId);
        Ask(network.App(me), UserApi.SetUserDisplayName.With(myId, new() { DisplayName = "Rowan" }));
        // Signing both documents in advance keeps the agreement from opening between the sign-in
        // and the lobby.
        Ask(network.App(me), LegalApi.LegalSignEula.With(myId));
        Ask(network.App(me), LegalApi.LegalSignPrivacy.With(myId));
        // The two have to be friends first, as the invitation goes to a friend. It takes a request
        // from one and a yes from the other.
        Ask(marlowe, UserApi.SendFriendRequest.With(friendId, myId));
        Ask(network.App(me), UserApi.RespondFriendRequest.With(myId, friendId, new() { Rsvp = true }));
        Loop.RunUntilEnd(Users.Login(new(null, null, me.AccessToken, me.RefreshToken), default));
        Loop.Step(3);
        Press("Play");
        Loop.Step(1);
        Loop.Pointer.Tap(Seen<GameSettingsView>().Single().Object.FindAll<Button>().Single(button => button.Object.Find<Label>()?.Text == "Play"));
        Loop.Step(10);
        Assert.Single(Seen<SpadesView>());

        var room = Ask(marlowe, RoomApi.CreateRoom.With(new() { GameId = 11, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }));
        Ask(marlowe, RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = myId }));
        // The game against the computer goes on meanwhile; the notice has to find its way to the
        // table within these seconds.
        Loop.Step(16);
        Loop.Pointer.Tap(Seen<Label>().Single(label => label.Text.EndsWith("Press to answer.")));
        Loop.Step(1);
        // Leaving a game that is running has to be confirmed before the invitations open.
        Press("Yes");
        Loop.Step(4);
        Assert.Empty(Seen<SpadesView>());
        Assert.True(Seen<FriendsView>().Single().ShowsInvitations);
        Assert.NotNull(FindButton("Join"));

        // Runs the loop until the answer is there, so time also passes for the app during each
        // call.
        T Ask<T>(ApiClient user, IRequest<T> request) => Loop.RunUntilEnd(user.Call(request));
    }

    [Fact]
    public void A_user_who_plays_on_without_a_connection_is_told_so_once_and_friends_see_them_when_it_is_back()
    {
        Start();
        // Only the report that the user has started is lost. Everything else works, so the sign-in
        // itself succeeds.
        network.Lost = "/started";
        SignIn();
        Loop.Step(22);
        Press("OK");
        // A minute of further attempts that fail must not bring the message back.
        Loop.Step(60);
        Assert.Null(FindButton("OK"));
        Assert.Single(Seen<GameCatalogView>());

        CheckReportedOnce("/started");
    }

    [Fact]
    public void The_message_about_a_lost_connection_waits_until_the_user_has_read_the_news()
    {
        network.Tell(News);
        Start();
        network.Lost = "/started";
        SignIn();
        // The report has been failing for a minute by now, but the news is still open. Read would
        // fail if a second message stood beside it.
        Loop.Step(60);
        Assert.Equal(["Often", "Shop", "Once"], Read("OK", "Escape", "OK"));
        Loop.Step(60);
        Assert.Equal(["No connection"], Read("OK"));
        CheckReportedOnce("/started");
    }

    [Fact]
    public void However_often_the_app_was_minimised_without_a_connection_its_return_is_reported_once()
    {
        Start();
        SignIn();
        network.Lost = "/resume";
        // Each round is a return to the app whose report can't be sent. Ten of them must not pile
        // up into ten reports.
        for (var i = 0; i < 10; i++)
        {
            Loop.TellPaused(true);
            Loop.TellPaused(false);
            Loop.Step(1);
        }
        Press("OK");
        Loop.Step(20);

        CheckReportedOnce("/resume");
    }

    [Fact]
    public void A_link_waits_until_the_user_can_sign_in()
    {
        // The link arrives while the sign-in is open and can't be followed yet. Playing offline in
        // between must not use it up.
        Start("app/settings");
        status = ServerStatus.Maintenance;
        Loop.Step(31);
        Press("Play offline");
        Loop.Step(2);
        Assert.Single(Seen<GameCatalogView>());
        status = ServerStatus.Ok;
        Loop.Step(31);
        SignIn();
        Assert.Single(Seen<MenuView>());
    }

    /// <summary>
    /// No server asks for nothing, and the second case is the present server but for capitals and a
    /// slash. Only the third is really another one.
    /// </summary>
    [Theory]
    [InlineData(null, false)]
    [InlineData("HTTP://localhost/", false)]
    [InlineData("http://elsewhere:8080", true)]
    public void A_later_start_is_told_why_it_does_not_play_on_another_server(string? server, bool isTold)
    {
        Start();
        // Greets the running app as a second start would, which hands over its wishes and doesn't
        // open another window.
        Loop.Scene.Root.Find<Bootstrap>()!.Greet(new(Link: null, server));
        Loop.Step(1);
        Assert.Equal(isTold, Texts.Any(text => text.Contains("To play on http://elsewhere:8080, close this window first.")));
    }

    [Fact]
    public void A_user_whose_data_folder_belongs_to_another_reads_that_nothing_is_saved_and_plays()
    {
        // The backend within the app can't open its files, either.
        (network.Lost, status) = ("/", ServerStatus.Undetermined);
        // The folder stays closed until the test ends, so the steps after "OK" can't save anything
        // either.
        using var closed = new ClosedPath(folder);
        Start(server: null);
        Assert.Contains(Texts, text => text.StartsWith($"The folder {folder}, or a file in it, is closed to you."));
        Press("OK");
        Loop.Step(2);
        Assert.Single(Seen<GameCatalogView>());
        Assert.Empty(Seen<Nimbrel.Views.Dialogs.ErrorDialogView>());
    }

    [Fact]
    public void A_user_whose_database_was_damaged_reads_so_once_before_signing_in()
    {
        var damaged = ZorvikService.DamagedIn(new StorageManager(folder).GetBackendPath());
        Directory.CreateDirectory(Path.GetDirectoryName(damaged)!);
        // An empty file in this place is enough, as its presence is what tells the app of the
        // damage.
        File.WriteAllText(damaged, "");
        Start(server: null);
        Assert.Equal(["Some of your data was damaged"], Read("OK"));
        Assert.Single(Seen<OnboardingView>());
        SignIn();
        // Some programs give each copy of a file a new time.
        foreach (var file in Directory.GetFiles(Path.GetDirectoryName(damaged)!))
            File.SetLastWriteTimeUtc(file, DateTime.UnixEpoch);
        // Begins another pass after the times of the files have changed. The message has been
        // read, so the lobby has to follow without it.
        tellOfLink(DeepLinkData.Create(null, "app/games"), null);
        Loop.Step(3);
        Assert.Single(Seen<GameCatalogView>());
    }

    /// <summary>Has a guest sign up on this device before the app's start.</summary>
    private void SignUpGuest()
    {
        // Folder and server are those that Start gives the app; with others the app wouldn't find
        // this guest.
        var before = new UserManager(network.App(), folder, InProcess.Server);
        Loop.RunUntilEnd(before.GuestRegister(default));
        // Signing up ends before the guest is written down, so an app started without this wait
        // could find an empty folder.
        Loop.Await(before.Saved);
    }

    /// <summary>
    /// Builds the app and runs it up to its first view. A change applies only to what the bootstrap
    /// gets, while the field keeps the app as built here; tests reach parts that both share, such
    /// as Users, through the field.
    /// </summary>
    private void Start(string? link = null, Func<ZorvikApp, ZorvikApp>? change = null, string? server = InProcess.Server)
    {
        Loop.Scene.Root.Size = new(1280, 720);
        var client = network.App();
        // The function reads eventsEnd anew at each call, so a signal that a test puts in its
        // place counts from the next listening on.
        var access = new BackendAccess(client, AskGatekeeper, (_, _, ct) => eventsEnd.Wait(ct), new Web(network), server);
        app = new ZorvikApp(access, new Preferences(), folder);
        var start = new SceneObject("bootstrap", Loop.Scene.Root).Add(new Bootstrap(change?.Invoke(app) ?? app));
        // Nothing waits for Run, as Execute goes on as long as the app does. The steps after it
        // drive it to its first view.
        Run().Forget();
        Loop.Step(3);

        async Task Run()
        {
            // The bootstrap hands over its receiver of links. It is kept for later links and told
            // at once about the one of this start, also if there is none.
            await start.Initialize(catalogs: null, tell => (tellOfLink = tell)(DeepLinkData.Create(link, link), null), start.Lifetime);
            await start.Execute(start.Lifetime);
        }
    }

    /// <summary>
    /// Takes the place of the question to the gatekeeper. Fields are read when the answer is made,
    /// so a change during the delay still shows in it.
    /// </summary>
    private async Task<ApplicationInfo> AskGatekeeper()
    {
        asked++;
        if (secondsToAnswer > 0)
            await Clock.Delay(secondsToAnswer);
        // An undetermined status means that nothing was reached, so it comes without flags.
        return new ApplicationInfo(status, null, null, status == ServerStatus.Undetermined ? null : flags) { Failure = failure };
    }

    /// <summary>
    /// Signs in past the buttons of the view, so it works whatever is on the screen; the steps give
    /// the app time to react.
    /// </summary>
    private void SignIn()
    {
        Loop.RunUntilEnd(Users.LoginGuest(default));
        Loop.Step(3);
    }

    /// <summary>Brings the connection back, which has to bring this report exactly once.</summary>
    private void CheckReportedOnce(string report)
    {
        network.Lost = null;
        // Attempts that failed while the connection was lost are in this list too and must not
        // count.
        network.Requests.Clear();
        // A full minute gives a wrongly repeated report time to show up.
        Loop.Step(60);
        Assert.Single(network.Requests, line => line.EndsWith(report));
    }

    /// <summary>The backend ends the user's session, as after a new password on another device.</summary>
    private void EndSession()
    {
        network.Refused = "/";
        // Any call would do that meets the refusal, which makes the app end the session. The
        // refusal is lifted before the next steps so that a new sign-in can succeed.
        Loop.RunUntilEnd(Users.UpdateProfile());
        network.Refused = null;
        Loop.Step(3);
        Assert.Single(Seen<OnboardingView>());
    }

    /// <summary>
    /// Answers the open messages in turn and returns their titles. "Escape" stands for the key,
    /// anything else for a button with that text. It fails unless exactly one message is open
    /// before each answer, and so also checks that they come one at a time.
    /// </summary>
    private List<string> Read(params string[] answers)
    {
        var titles = new List<string>();
        foreach (var answer in answers)
        {
            // The first label with a text is taken as the title, since labels that come before it
            // may be empty.
            titles.Add(Seen<Nimbrel.Views.Dialogs.DialogView>().Single().Object.FindAll<Label>().First(label => label.Text.Length > 0).Text);
            if (answer == "Escape")
                BackHandler.KeyReleased();
            else
                Press(answer);
            Loop.Step(2);
        }
        return titles;
    }
}
