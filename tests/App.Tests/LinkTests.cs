/*
 * Checks the way of a link from raw text to the lobby: how text is read, how the manager keeps and
 * announces the latest link, what a hold lets it do to a running pass, and how a second start
 * hands its link to the first. Most manager tests call Start, which keeps the manager's callback
 * in tell; calling tell then plays the link service, and announced links are collected in Told.
 * Time passes only as the tests step Loop, except where LinkDoor works on other threads. Notices
 * and the test flow are checked here too.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Play;

namespace Tavorin.Zorvik.App.Tests;

public sealed class LinkTests : LoopTest
{
    /// <summary>On a busy machine an answer takes a while.</summary>
    private const int Patience = 60_000;

    /// <summary>
    /// xUnit makes a new instance for every case, so doors meet only those of their own test: two
    /// doors find each other by being given the same folder.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory("links-").FullName;
    /// <summary>
    /// The callback that the manager hands to its link service. It is null until Start, or a test's
    /// own service, has stored it, so a test can't call it earlier.
    /// </summary>
    private Action<DeepLinkData, string?> tell = null!;

    /// <summary>
    /// Runs before every case. Flags are static and would otherwise stay as the last test left
    /// them, and the dialogs need a view controller.
    /// </summary>
    public LinkTests()
    {
        FeatureFlags.SetEnabledFlags([]);
        ViewController.Create();
    }

    /// <summary>
    /// The second value is what the link prints, or null if there is no link at all. Case, plurals
    /// and number formats are levelled: "1,000" becomes 1000, and "1e1/DETAIL" becomes 10/detail.
    /// Parts that a place doesn't know fall back to its plain form, as "Back,Front" does to
    /// app:store.
    /// </summary>
    [Theory]
    [InlineData("", null)]
    [InlineData("app/games", "app:games")]
    [InlineData("app/play", "app:games")]
    [InlineData("app/Logout", "app:games")]
    [InlineData("app/legal/pp", "app:legal/pp")]
    [InlineData("app/Rankings", "app:rankings")]
    [InlineData("app/inventory", "app:inventory")]
    [InlineData("app/sidebar", "app:sidebar")]
    [InlineData("app/inventory/x", "invalid app location: inventory/x")]
    [InlineData("application", "invalid app location: ication")]
    [InlineData("app", "invalid app location: ")]
    [InlineData("web/https://example.org/A", "web:https://example.org/A")]
    [InlineData("web/ftp://x", "invalid web address: ftp://x")]
    [InlineData("test/secret_message", "test:secret_message")]
    [InlineData("foo", "invalid formatted link: foo")]
    [InlineData("APP/Store", "app:store")]
    [InlineData("app/stores", "app:store")]
    [InlineData("app:Store/5", "app:store/5")]
    [InlineData("app/store:12", "app:store/12")]
    [InlineData("app/store/1,000", "app:store/1000")]
    [InlineData("app/store/BACK", "app:store/Back")]
    [InlineData("app/store/Back,Front", "app:store")]
    [InlineData("app/store/1e1/DETAIL", "app:store/10/detail")]
    [InlineData("app/store/detail", "app:store")]
    [InlineData("app/store/Back/detail", "app:store")]
    [InlineData("app/socials", "app:social/social_tab=none")]
    [InlineData("app/social/share", "app:social/share/social_tab=none")]
    [InlineData("app/social/social_tab=FriendRequests", "app:social/social_tab=friendrequests")]
    [InlineData("app/social/share/social_tab=games", "app:social/share/social_tab=games")]
    [InlineData("app/social/Share/social_tab=games/more", "app:social/social_tab=none")]
    [InlineData("app/social/social_tab=1", "app:social/social_tab=none")]
    [InlineData("app:settings", "app:settings/status")]
    [InlineData("app/Settings/sound", "app:settings/sound")]
    [InlineData("app/settings/Sound", "app:settings/status")]
    [InlineData("app/settings/sound/", "app:settings/status")]
    [InlineData("app/settings/voice", "app:settings/status")]
    [InlineData("app/Guest_Settings/account", "app:guest_settings/account")]
    [InlineData("app/full_access_settings/legal", "app:full_access_settings/legal")]
    public void A_link_says_where_it_leads(string text, string? place)
    {
        // A text that can't be read still gives a link, which prints the reason; of these rows
        // only the empty text gives null.
        var link = Link.Read(text);
        Assert.Equal(place, link?.ToString());
        // What a place prints must lead to the same place again. "app/stores" prints app:store,
        // and reading that has to give an equal link.
        if (link is Link.Place)
            Assert.Equal(link, Link.Read(place));
    }

    /// <summary>
    /// Finds the places by reflection, so a new public one nested in Link is covered without a
    /// change here.
    /// </summary>
    [Fact]
    public void Every_place_of_the_lobby_can_be_linked_to()
    {
        // Type.Missing makes Invoke take a parameter's default value. So the first public
        // constructor of each place needs a default for every parameter, or this line throws.
        var places = typeof(Link).GetNestedTypes().Where(type => type.IsSubclassOf(typeof(Link.Place))).Select(type => type.GetConstructors()[0])
            .Select(make => make.Invoke([.. make.GetParameters().Select(_ => System.Type.Missing)])).ToList();
        // Without this, the comparison below would also pass on two empty lists.
        Assert.NotEmpty(places);
        Assert.Equal(places, places.Select(place => Link.Read($"{place}")));
    }

    [Theory]
    [InlineData("app/store", "app:store", null)]
    [InlineData("http://server/link?from=a&app_link=app:friend_referral/user_hash=AB&c", "AB", null)]
    [InlineData("Come and play! My id is #AB.\nhttps://cards.org/zorvik-gateway/marketplace/v1/link?app_link=app:friend_referral/user_hash=AB-1.",
        "AB-1", "https://cards.org")]
    [InlineData("zorvik --link \"http://a:80/zorvik-gateway/marketplace/v1/link?app_link=app:friend_referral/user_hash=AB-1\"", "AB-1", "http://a:80")]
    [InlineData("http://server/link?app_link=web/https://example.org", null, null)]
    [InlineData("test/secret_message", null, null)]
    [InlineData("--version", null, null)]
    public void From_outside_only_places_in_the_app_can_be_opened(string text, string? place, string? server)
    {
        var link = Link.ReadFromOutside(text);
        // A referral hides its hash when printed, so the hash is compared by itself; other links
        // are compared by their printed text.
        Assert.Equal((place, server), ((link as Link.Referral)?.UserHash ?? link?.ToString(), (link as Link.Referral)?.Server));
    }

    /// <summary>
    /// In the messages, {0} stands for the plain address, {1} for the address escaped once and {2}
    /// for the address escaped twice, as happens when one redirect wraps another.
    /// </summary>
    [Theory]
    [InlineData("{0}&fbclid=IwZX_h0-bg")]
    [InlineData("{0}?utm_source=chat&utm_medium=a-b")]
    [InlineData("{0}#:~:text=Zorvik")]
    [InlineData("  Play with me: <{0}>. See you!")]
    [InlineData("“{0}”, she said")]
    [InlineData("[my link]({0})...")]
    [InlineData("<a href='{0}'>Play</a>")]
    [InlineData("*{0}*")]
    [InlineData("_{0}_")]
    [InlineData("{0}&amp;from=a")]
    [InlineData("{1}")]
    [InlineData("https://l.example.com/l.php?u={1}%26fbclid%3DIwZX&h=AT0")]
    [InlineData("https://safe.example.com/?url={2}&data=05")]
    public void A_friends_link_is_found_whatever_a_messenger_has_made_of_it(string message)
    {
        const string Address = "https://cards.org/zorvik-gateway/marketplace/v1/link?app_link=app:friend_referral/user_hash=ABCDEFGH-0123456789ABCDEF";
        var link = new Link.Referral("ABCDEFGH-0123456789ABCDEF", "https://cards.org");
        // Escaping turns "/" into %2F, and a second round turns that into %252F. The reader has to
        // undo as many rounds as it finds.
        var escaped = Uri.EscapeDataString(Address);
        var text = string.Format(CultureInfo.InvariantCulture, message, Address, escaped, Uri.EscapeDataString(escaped));
        Assert.Equal(link, Link.ReadFromOutside(text));
        // A program may break the line anywhere.
        Assert.All(Enumerable.Range(0, text.Length), at => Assert.Equal(link, Link.ReadFromOutside(text.Insert(at, "\r\n"))));
        // The digits of the hash look the same in all three forms, since escaping leaves them
        // alone. So one search shows whether HideSecret has missed any of them.
        Assert.DoesNotContain("0123456789", Link.Referral.HideSecret(text));
    }

    /// <summary>
    /// The name before the hash isn't compared, only skipped by its length: "user_hash=" has ten
    /// characters, and so have the ten x that stand in its place. "short" has fewer, so there is no
    /// friend. A null friend means that the text gives no referral.
    /// </summary>
    [Theory]
    [InlineData("friend_referral/user_hash=abc", "abc")]
    [InlineData("FRIEND_REFERRAL/user_hash=a=/c", "a=/c")]
    [InlineData("friend_referral/xxxxxxxxxxabc", "abc")]
    [InlineData("friend_referral/user_hash=", null)]
    [InlineData("friend_referral/short", null)]
    [InlineData("friend_referral", null)]
    [InlineData("social/share/social_tab=friends", null)]
    public void A_friends_link_names_the_friend_and_prints_no_secret(string text, string? friend)
    {
        var link = Link.Read($"app/{text}") as Link.Referral;
        Assert.Equal(friend, link?.UserHash);
        if (friend is null)
            return;
        // Text keeps the whole link and can be read again, while ToString leaves out the hash.
        // Code that passes a link on needs Text.
        Assert.Equal(link, Link.Read(link!.Text));
        // The hash must be missing from the printed link and also from what is printed for a whole
        // address that carries it, since either may end up in the log.
        Assert.DoesNotContain(friend, $"{link} {Link.Read($"https://server/link?app_link={link.Text}")}");
    }

    [Fact]
    public void The_latest_link_waits_until_it_is_followed_and_raises_one_event()
    {
        var links = Start(DeepLinkData.Create("https://a.b/c%2Fd", null));
        // An address without a link gives no start link, but the address itself is kept,
        // unescaped: %2F has become a slash.
        Assert.Equal(new(null, "https://a.b/c/d"), links.GetValidStartAppLink());
        Assert.Equal("invalid formatted link: https://a.b/c/d", $"{links.GetValidLatestAppLink().Link}");

        // The second app:store is the same as the link still waiting, so it raises no event, and
        // neither does the empty one. Told gets app:store and app:rankings once each.
        foreach (var link in new[] { "app:store", "app:store", "", "app:rankings" })
            tell(DeepLinkData.Create("", link), null);
        // Once consumed, a link is no longer compared with new ones, so the same app:rankings
        // counts as news when it comes again below.
        links.ConsumeLatestDeepLink();
        Assert.False(links.HasLatestDeepLink);
        tell(DeepLinkData.Create(null, "app:rankings"), null);
        // An error from the service after the start changes nothing: it raises no event and throws
        // nothing.
        tell(default, "broken");
        Assert.Equal(["app:store", "app:rankings", "app:rankings"], Told);
        // This tells how the app began, so it stays true after the latest link has been consumed.
        Assert.True(links.WasAppStartedFromDeeplink);
    }

    /// <summary>
    /// The manager waits about ten seconds for the first answer: 9.5 is in time and 10.5 is too
    /// late. An answer with an error switches links off even if it comes at once.
    /// </summary>
    [Theory]
    [InlineData(9.5, null, true)]
    [InlineData(10.5, null, false)]
    [InlineData(1, "no licence", false)]
    public void A_service_that_fails_or_comes_too_late_brings_no_links(double seconds, string? error, bool works)
    {
        // The service keeps the callback and calls it in one go, but only after the given seconds.
        // Until then tell is still null.
        var starting = DeepLinkingManager.Create(
            answer => Loop.After(seconds, () => (tell = answer)(DeepLinkData.Create(null, "app:store"), error)), default);
        // Eleven seconds are enough for the latest answer and for the manager's own deadline, so
        // Result below doesn't block.
        Loop.Step(11);
        Assert.Equal(works, starting.Result.HasLatestDeepLink);
        // A manager that has given up must ignore later links too; its latest link then prints as
        // empty text.
        tell(DeepLinkData.Create(null, "app:rankings"), null);
        Assert.Equal(works ? "app:rankings" : "", $"{starting.Result.GetValidLatestAppLink().Link}");
        Assert.Equal(!works, Logged.Exists(line => line.Contains("... deep linking feature disabled")));
    }

    /// <summary>
    /// With the input flag, the tester's dialog takes the place of the service. It opens once at
    /// the start without a key, and again at each press on L.
    /// </summary>
    [Fact]
    public void A_tester_types_links_after_a_press_on_L()
    {
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.DeepLinkingInputTest]);
        var starting = DeepLinkingManager.Create(_ => Assert.Fail("There is no service to ask."), default);
        Loop.Step(1);
        // The button can't be found until some text has been typed.
        Assert.Null(FindButton("Ok"));
        Type("http://a/link?app_link=test/secret_message&b=c");
        Press("Ok");
        Loop.Step(1);
        var links = starting.Result;
        // The manager exists only after the first input, so Told can't contain the start link,
        // only what is typed later.
        links.OnNewLatestDeepLink += () => Told.Add($"{links.GetValidLatestAppLink().Link}");
        // A typed link is taken whole after "app_link=", including "&b=c", and may be a test link.
        // ReadFromOutside would cut the one and refuse the other.
        Assert.Equal(new Link.Test("secret_message&b=c"), links.GetValidStartAppLink().Link);

        Loop.Keys.Press(Key.L);
        Loop.Step(1);
        Type("x?app_link=app:store");
        Loop.Keys.Press(Key.Enter);
        Loop.Step(1);
        Assert.Equal(["app:store"], Told);

        // If both flags are set, the disabling one wins: the service's answer is ignored, and
        // Create is done at once without a frame.
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.DeepLinkingInputTest, FeatureFlagsConstants.DeepLinkingDisabled]);
        Assert.False(DeepLinkingManager.Create(answer => answer(DeepLinkData.Create(null, "app:store"), null), default).Result.HasLatestDeepLink);
    }

    /// <summary>
    /// The ids 0 and 4 have a message, while -1 and 5 are out of range. The name before the number
    /// is skipped by its length: "message_id=" has eleven characters, and so have the ten dots with
    /// "=". A null phrase means that only a log line is expected.
    /// </summary>
    [Theory]
    [InlineData("test/secret_message?message_id=0", "a queen under the doormat")]
    [InlineData("TEST:Secret_Message/..........=4", "all tricks come home")]
    [InlineData("test/secret_message?message_id=5", null)]
    [InlineData("test/secret_message?message_id=-1", null)]
    [InlineData("test/secret_message?message_id=4&b=c", null)]
    [InlineData("test/secret_message?message_id=", null)]
    [InlineData("test/secret_message?", null)]
    public void A_test_link_shows_its_secret_message_or_none(string link, string? passPhrase)
    {
        var test = TestFlow.Execute((Link.Test)Link.Read(link)!, default);
        Loop.Step(1);
        // Without a message the flow ends by itself; with one it waits for the button.
        Assert.Equal(passPhrase is null, test.IsCompletedSuccessfully);
        // The first five characters, "test/" or "TEST:", aren't part of the logged text.
        Assert.Equal(passPhrase is null, Logged.Contains($"[SecretMessageFlow startLink was not valid for this flow. StartLink = {link[5..]}]"));
        if (passPhrase is null)
            return;
        Assert.Contains(Texts, text => text.EndsWith($"<b><color=red>{passPhrase}</color></b>"));
        Press("Ok");
        Loop.RunUntilEnd(test, atMostSeconds: 1);
        Assert.Empty(Texts);
    }

    /// <summary>
    /// Here the text ends before the place where the id is looked for, so the flow fails with an
    /// exception, logs it and shows a dialog. An unknown test ends quietly instead.
    /// </summary>
    [Theory]
    [InlineData("test/secret_message", true)]
    [InlineData("test/secret_message?4", true)]
    [InlineData("test/nothing", false)]
    public void A_test_link_that_breaks_off_shows_an_error(string link, bool isTold)
    {
        var test = TestFlow.Execute((Link.Test)Link.Read(link)!, default);
        Loop.Step(1);
        // While the error is shown, the flow hasn't ended: it waits for the button.
        Assert.Equal((isTold, !isTold), (Texts.Contains("Test flow has failed"), test.IsCompleted));
        if (isTold)
            Press("OK");
        Loop.RunUntilEnd(test, atMostSeconds: 1);
        Assert.Equal(isTold, Logged.Exists(line => line.Contains("ArgumentOutOfRange")));
    }

    [Fact]
    public void Flags_that_the_gatekeeper_changes_after_the_start_count_too()
    {
        var links = Start(DeepLinkData.Create(null, "app:store"));
        Loop.Keys.Press(Key.L);
        Loop.Step(1);
        // The key has to be let go, or the next press wouldn't be a new one.
        Loop.Keys.Release(Key.L);
        Assert.Null(FindButton("Ok"));

        // The manager already exists, so this works only because it looks at the flags at each
        // press and each link, not just when it is created.
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.DeepLinkingInputTest]);
        Loop.Keys.Press(Key.L);
        Loop.Step(1);
        Type("x?app_link=app:rankings");
        Press("Ok");
        Loop.Step(1);
        Assert.Equal(["app:rankings"], Told);

        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.DeepLinkingInputTest, FeatureFlagsConstants.DeepLinkingDisabled]);
        tell(DeepLinkData.Create(null, "app:store"), null);
        // Switching links off also hides the start link and the latest one, and the new link isn't
        // told: Told still holds only the typed one.
        Assert.False(links.WasAppStartedFromDeeplink || links.HasLatestDeepLink || Told.Count > 1);
    }

    [Fact]
    public void A_link_ends_the_pass_or_is_refused_as_the_newest_hold_says()
    {
        var links = Start();
        // A pass that has already ended goes first, so that the rest also shows that it leaves
        // nothing behind that disturbs the next.
        Pass().Dispose();
        using (var pass = Pass())
        {
            // This test has held nothing yet, so the link is refused: it isn't kept, the pass goes
            // on, and a notice tells the user.
            tell(DeepLinkData.Create(null, "app:store"), null);
            Assert.False(pass.Token.IsCancellationRequested || links.HasLatestDeepLink);
            Loop.Step(2);
            Assert.True(AchievementsNotifications.IsDisplaying);
            Assert.Contains("That link has to wait", Texts);
            Loop.Step(2);
            Assert.False(AchievementsNotifications.IsDisplaying);

            // The returned hold is dropped without being disposed, so it stays in force until a
            // newer one covers it.
            DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
            tell(DeepLinkData.Create(null, "app:store"), null);
            Assert.True(pass.Token.IsCancellationRequested);
            // While a pass is ending, a new link is kept for the next one.
            tell(DeepLinkData.Create(null, "app:rankings"), null);
        }
        // The link that came during the ending has replaced the one that caused it, and it
        // outlives the pass.
        Assert.Equal("app:rankings", $"{links.GetValidLatestAppLink().Link}");

        DeepLinkingCts.Hold(DeepLinkingCts.Control.RequestPermission);
        using var next = Pass();
        // "No" has to come first, because it leaves the pass running for the second question.
        // "Yes" ends the pass and keeps the link.
        foreach (var (answer, follows) in new[] { ("No", false), ("Yes", true) })
        {
            tell(DeepLinkData.Create(null, $"app:store/{answer}"), null);
            Loop.Step(1);
            Press(answer);
            Loop.Step(1);
            Assert.Equal((follows, follows), (next.Token.IsCancellationRequested, links.HasLatestDeepLink));
        }

        using var last = Pass();
        // An open dialog blocks links even though permission could be asked for: the new one is
        // dropped at once, before any frame runs, and no older one is left either.
        Dialog.ShowMessage("Wait", "", default).Forget();
        tell(DeepLinkData.Create(null, "app:rankings"), null);
        Assert.False(last.Token.IsCancellationRequested || links.HasLatestDeepLink);

        DeepLinkingCts Pass()
        {
            // The caller owns the pass and ends it with Dispose. The pass has to be subscribed
            // before it can react to a link.
            var pass = new DeepLinkingCts(links, default);
            pass.Subscribe();
            return pass;
        }
    }

    [Fact]
    public void The_newest_hold_that_is_left_decides_about_links()
    {
        var lobby = DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
        var purchase = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
        var question = DeepLinkingCts.Hold(DeepLinkingCts.Control.RequestPermission);
        // Each hold is ended just before the value is read. Ending the middle one changes nothing,
        // as the newest still decides. When that ends, the oldest is left and gives Force; with
        // none left, the answer is None.
        Assert.Equal(
            [DeepLinkingCts.Control.RequestPermission, DeepLinkingCts.Control.RequestPermission, DeepLinkingCts.Control.Force, DeepLinkingCts.Control.None],
            new[] { null, purchase, question, lobby }.Select(ended =>
            {
                ended?.Dispose();
                return DeepLinkingCts.ControlType;
            }));
    }

    [Fact]
    public void A_notice_ends_in_time_by_a_tap_or_by_the_next_notice_but_never_ends_another()
    {
        var first = AchievementsNotifications.ShowNotification("First", "", 5, hideOnPress: true, icon: null, default);
        Loop.Step(1);
        Assert.False(AchievementsNotifications.HasPriorityOverCurrent(AchievementsNotifications.Priority.Achievement));
        Assert.True(AchievementsNotifications.HasPriorityOverCurrent(AchievementsNotifications.Priority.SystemUpdate));

        // This notice has no duration, so it stays until something removes it. Showing it ends the
        // first one.
        AchievementsNotifications.ShowNotification("Update", "in 2", hideOnPress: false, icon: null).UpdateText("Update", "in 1");
        // Ten seconds go well beyond the five of the first notice, whose timer must not take away
        // its successor.
        Loop.Step(10);
        Assert.True(first.IsCompletedSuccessfully);
        Assert.Equal(["Update", "in 1"], Texts);
        AchievementsNotifications.HideAllNotifications();
        Loop.Step(1);

        var last = AchievementsNotifications.ShowNotification("Last", "", 5, hideOnPress: true, icon: null, default);
        Loop.Step(1);
        // The tap comes after one second of five, so only the tap can explain that the notice is
        // gone a second later.
        Loop.Pointer.Tap(Seen<Label>().Single(label => label.Text == "Last"));
        Loop.Step(1);
        Assert.True(last.IsCompletedSuccessfully);
        Assert.Empty(Texts);
    }

    [Fact]
    public void Of_many_starts_at_once_one_opens_and_gets_the_links_of_the_others()
    {
        // A file left by an app that has crashed must not keep a new start from opening.
        File.WriteAllText(Path.Combine(folder, "links"), "left behind");
        var doors = Enumerable.Range(0, 4).Select(_ => new LinkDoor(folder, Patience)).ToList();
        // Open blocks its thread while it waits for an answer from a running app, so each start
        // needs a task of its own.
        var starts = doors.ConvertAll(door => Task.Run(() => door.Open(new("app:store", "http://b"))));
        // The first app is still opening when the others come.
        Assert.True(starts[Task.WaitAny([.. starts])].Result);
        // Only the app that has opened can be done by now: the others wait for an answer that
        // nobody gives before the next lines.
        var running = doors[starts.FindIndex(start => start.IsCompleted)];
        running.Answer(later => Told.Add(later.Server!));
        running.Listen("app:rankings", (link, _) => Told.Add($"{link.AppLink}"));
        StepUntilEnd(Task.WhenAll(starts));
        Assert.Single(starts, start => start.Result);
        // The running app hears its own start link first, then server and link from each of the
        // other three: 1 + 3 * 2 = 7 entries.
        Assert.Equal(["app:rankings", .. Enumerable.Repeat(new[] { "http://b", "app:store" }, 3).SelectMany(told => told)], Told);

        // An app that only looks for another one isn't heard, and opens beside it.
        using var beside = new LinkDoor(folder, Patience);
        Assert.True(beside.Open(call: null));
        Assert.False(StepUntilEnd(Task.Run(() => beside.Open(new("friend_referral/user_hash=secret", null)))));
        // The running app has heard the server and the link of this start as well, which makes 7 +
        // 2 = 9.
        Assert.Equal(9, Told.Count);
        Assert.DoesNotContain("secret", Assert.Single(Logged));

        // An app that closes doesn't answer any more, and a later start opens when it has gone.
        Loop.Quit();
        var last = Task.Run(() => beside.Open(new("app:store", null)));
        // For 200 frames the start must keep waiting, because the closing app still holds its
        // place and doesn't answer.
        for (var i = 0; i < 200; i++)
        {
            Assert.False(last.Wait(1));
            Loop.Step();
        }
        doors.ForEach(door => door.Dispose());
        Assert.True(StepUntilEnd(last));
        Assert.Equal(9, Told.Count);
    }

    [Fact]
    public void An_app_that_has_taken_the_place_of_a_silent_one_is_found_after_the_end_of_that()
    {
        using var running = new LinkDoor(folder, Patience);
        TakePlace();
        // Runs the finalizers of whatever the silent door has left, which must not remove the
        // place that the running app has taken.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        running.Answer(later => Told.Add(later.Server!));
        using var last = new LinkDoor(folder, Patience);
        Assert.False(StepUntilEnd(Task.Run(() => last.Open(new(null, "http://b")))));
        Assert.Equal(["http://b"], Told);

        // A method of its own, so that the silent door is disposed and no local of the test keeps
        // it alive. It is disposed only after the running app has taken over, which is the order
        // that could do harm.
        void TakePlace()
        {
            using var silent = new LinkDoor(folder, Patience);
            Assert.True(silent.Open(new(null, null)));
            // The next app begins with this once it has waited in vain.
            File.Delete(Path.Combine(folder, "links"));
            Assert.True(running.Open(new(null, null)));
        }
    }

    /// <summary>A start as the administrator leaves files behind that the user can't open.</summary>
    [Fact]
    public void A_running_app_is_found_even_if_starts_cannot_take_turns()
    {
        // A folder with this name can't be opened as a file, so the doors can't use it for taking
        // turns.
        Directory.CreateDirectory(Path.Combine(folder, "links.turn"));
        using var running = new LinkDoor(folder, Patience);
        Assert.True(running.Open(new(null, null)));
        running.Answer(later => Told.Add(later.Server!));
        using var last = new LinkDoor(folder, Patience);
        Assert.False(StepUntilEnd(Task.Run(() => last.Open(new(null, "http://b")))));
        Assert.Equal(["http://b"], Told);
    }

    /// <summary>Runs frames until another thread has done its work, however busy the machine is.</summary>
    private T StepUntilEnd<T>(Task<T> task)
    {
        // Waits up to a millisecond for the task, then runs a frame, because the running app
        // answers only while its loop runs. If the task fails, its exception is thrown here.
        while (!task.Wait(1))
            Loop.Step();
        return task.Result;
    }

    /// <summary>
    /// The service answers within Create, so the result is there without a frame. With the default
    /// value, the app starts without a link.
    /// </summary>
    private DeepLinkingManager Start(DeepLinkData first = default)
    {
        var links = DeepLinkingManager.Create(
            answer =>
            {
                tell = answer;
                answer(first, null);
            },
            default).Result;
        // Subscribed after the first answer, so Told leaves out the start link and gets only later
        // ones.
        links.OnNewLatestDeepLink += () => Told.Add($"{links.GetValidLatestAppLink().Link}");
        return links;
    }

    private void Type(string text)
    {
        Loop.Keys.EnterText(text);
        // The text reaches the input field in the next frame.
        Loop.Step();
    }
}
