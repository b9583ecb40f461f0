/*
 * Checks what users have to do with each other and with the service: friend requests and links,
 * agreements, announcements, events for devices and who is online. Each test starts a service of
 * its own and acts through the clients of its people, while Door selects the way on which calls
 * reach the service. Where time matters, a test moves the clock of the service instead of waiting.
 * LinkOf gets the part of a friend link that a client sends in its header, and Friends and
 * Requests turn the answers into values that can be compared at once.
 */
using System.Net;
using Dapper;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

public class PeopleTests
{
    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task Two_find_each_other_become_friends_and_part(Door door)
    {
        await using var service = await Start(door);
        var (ada, bob) = (await service.Person(), await service.Person());
        // Bob's hash is known only to himself at first, so he asks for it and she searches with
        // it.
        var found = await ada.App.Call(UserApi.FindUser.With(new((await bob.App.Call(UserApi.GetCurrentUser)).UserHash!)));
        Assert.Equal(bob.Id, found!.UserId);
        Assert.Empty((await bob.App.Call(UserApi.GetFriendRequestsInbox.With(bob.Id))).Invites!);

        await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id));
        // Sent twice on purpose. The second must neither fail nor make another request, as the
        // lists below have just one.
        await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id));
        Assert.Equal([(ada.Id, bob.Id)], await Requests(bob, UserApi.GetFriendRequestsInbox));
        Assert.Equal([(ada.Id, bob.Id)], await Requests(ada, UserApi.GetFriendRequestsOutbox));
        Assert.Empty(await Friends(ada));

        // A user can't accept requests to others, nor requests that were never sent.
        Assert.Equal("NOT_ALLOWED", await Refusal(ada.App.Call(UserApi.RespondFriendRequest.With(bob.Id, ada.Id, new() { Rsvp = true }))));
        // The first id is the one who answers, the second the one who has asked. The open request
        // goes from Ada to Bob, so there is none from him that she could accept.
        Assert.Equal("NOT_ASKED", await Refusal(ada.App.Call(UserApi.RespondFriendRequest.With(ada.Id, bob.Id, new() { Rsvp = true }))));

        await bob.App.Call(UserApi.RespondFriendRequest.With(bob.Id, ada.Id, new() { Rsvp = true }));
        Assert.Equal(($"{bob.Id}", $"{ada.Id}"), (await Friends(ada), await Friends(bob)));
        Assert.Empty(await Requests(bob, UserApi.GetFriendRequestsInbox));

        // One of them is enough to end the friendship for both, and the other isn't asked.
        await bob.App.Call(UserApi.RemoveFriend.With(bob.Id, ada.Id));
        Assert.Equal(("", ""), (await Friends(ada), await Friends(bob)));
    }

    [Fact]
    public async Task A_request_can_be_taken_back_or_refused_and_two_that_cross_make_friends()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Person(), await service.Person());

        await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id));
        await ada.App.Call(UserApi.CancelFriendRequest.With(ada.Id, bob.Id));
        Assert.Empty(await Requests(bob, UserApi.GetFriendRequestsInbox));

        // After a request was taken back, the same one can be sent again. The next one below shows
        // this for a refused request.
        await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id));
        await bob.App.Call(UserApi.RespondFriendRequest.With(bob.Id, ada.Id, new() { Rsvp = false }));
        Assert.Empty(await Requests(ada, UserApi.GetFriendRequestsOutbox));
        Assert.Empty(await Friends(ada));

        await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id));
        // Bob's request meets the open one from Ada and counts as his consent, so neither has to
        // answer.
        await bob.App.Call(UserApi.SendFriendRequest.With(bob.Id, ada.Id));
        Assert.Equal($"{bob.Id}", await Friends(ada));

        Assert.Equal("INVALID_VALUE", await Refusal(ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, ada.Id))));

        // The requests of a closed account are gone, too.
        var cleo = await service.Person();
        await cleo.App.Call(UserApi.SendFriendRequest.With(cleo.Id, ada.Id));
        await cleo.App.Call(AuthApi.DisableAccount.With(cleo.Id));
        Assert.Empty(await Requests(ada, UserApi.GetFriendRequestsInbox));
    }

    [Fact]
    public async Task Guests_and_users_who_have_not_confirmed_their_address_can_send_no_friend_request()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, guest, unconfirmed) = (
            await service.Person(), await Of(await service.Guest()), await Of(await service.User("new@example.org", "pw")));
        // Each kind of account has its own refusal, and it is the same for all three calls below,
        // no matter which side asks.
        foreach (var (person, refusal) in new[] { (guest, "GUEST"), (unconfirmed, "EMAIL_NOT_CONFIRMED") })
        {
            // The link is a good one, so that the refusal of the immediate friendship can only
            // come from the account and not from a missing invitation.
            person.App.Configuration.DefaultHeader[Backend.Client.Configuration.FriendLinkHeader] = await LinkOf(ada);
            Assert.Equal(refusal, await Refusal(person.App.Call(UserApi.SendFriendRequest.With(person.Id, ada.Id))));
            Assert.Equal(refusal, await Refusal(person.App.Call(UserApi.AddFriendImmediate.With(person.Id, ada.Id))));
            Assert.Equal(refusal, await Refusal(ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, person.Id))));
        }
        // No account has the id 1.
        Assert.Equal("NOT_FOUND", await Refusal(ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, 1))));

        // Who follows a link needs a confirmed address, and who has sent it doesn't.
        ada.App.Configuration.DefaultHeader[Backend.Client.Configuration.FriendLinkHeader] = await LinkOf(unconfirmed);
        await ada.App.Call(UserApi.AddFriendImmediate.With(ada.Id, unconfirmed.Id));
        // Bears out both halves: Ada has a confirmed address and follows the link, and its sender
        // has none.
        Assert.Equal($"{ada.Id}", await Friends(unconfirmed));
    }

    [Fact]
    public async Task A_user_with_many_open_friend_requests_can_not_send_more()
    {
        await using var service = await Start(Door.InProcess);
        var ada = await service.Person();
        var people = new List<Person>();
        // One more than the limit. The first person is left out at first, and the other 100
        // requests fill it.
        while (people.Count < 101)
            people.Add(await service.Person());
        foreach (var person in people[1..])
            await Ask(person);

        // The 101st request is refused, and the outbox below must still have just the 100 from
        // before, in the order in which they were sent.
        Assert.Equal("TOO_MANY_REQUESTS", await Refusal(Ask(people[0])));
        Assert.Equal(people[1..].Select(person => (ada.Id, person.Id)), await Requests(ada, UserApi.GetFriendRequestsOutbox));
        // The same request again changes nothing. A user who has sent her a request becomes a friend at once.
        await Ask(people[1]);
        // The limit counts only what Ada has sent, so she can still receive a request. Her own to
        // the same person then makes a friendship and no open request.
        await people[0].App.Call(UserApi.SendFriendRequest.With(people[0].Id, ada.Id));
        await Ask(people[0]);
        Assert.Equal($"{people[0].Id}", await Friends(ada));

        // An answer without a value for Rsvp doesn't accept, but it ends the request. One of the
        // 100 places becomes free for a new person.
        await people[1].App.Call(UserApi.RespondFriendRequest.With(people[1].Id, ada.Id, new()));
        await Ask(await service.Person());

        Task Ask(Person other) => ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, other.Id));
    }

    [Fact]
    public async Task Nobody_has_more_than_1000_friends()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob, cleo) = (await service.Person(), await service.Person(), await service.Person());
        // Sent while Ada still has room, so that her answer, and not the request, meets the limit
        // later.
        await cleo.App.Call(UserApi.SendFriendRequest.With(cleo.Id, ada.Id));
        using var data = service.OpenDatabase();
        // Makes 1000 friends straight in the table, which is much quicker than 1000 accounts. The
        // numbers 1 to 1000 belong to no users, so the check of foreign keys has to be off, which
        // holds for this connection only.
        data.Execute(
            """
            PRAGMA foreign_keys = OFF;
            WITH RECURSIVE number(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM number WHERE n < 1000)
            INSERT INTO friend (user_id, friend_id) SELECT @Id, n FROM number
            """,
            new { ada.Id });
        Assert.Equal("TOO_MANY_FRIENDS", await Refusal(ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id))));
        // Accepting is limited as well as asking. The request must stay open after this refusal,
        // because the same answer is given again below.
        Assert.Equal("TOO_MANY_FRIENDS", await Refusal(Answer()));
        bob.App.Configuration.DefaultHeader[Backend.Client.Configuration.FriendLinkHeader] = await LinkOf(ada);
        // Here the one who asks has room and the other has not, hence another code than for Ada's
        // own calls.
        Assert.Equal("FRIEND_HAS_TOO_MANY", await Refusal(bob.App.Call(UserApi.AddFriendImmediate.With(bob.Id, ada.Id))));
        // An account that is made with her link has no friend yet.
        await bob.App.Call(AuthApi.AuthSignup.With(new("dan@example.org", "pw") { ReferralUserId = ada.Id }));
        await service.Confirm("dan@example.org");
        // The sign-up goes through Bob's client, which still sends Ada's link. The account can be
        // confirmed, but no row is added for either side.
        Assert.Equal(1000, data.ExecuteScalar<int>("SELECT COUNT(*) FROM friend"));

        // The request still waits for her answer when she has room again.
        data.Execute("DELETE FROM friend WHERE friend_id = 1");
        await Answer();
        // With one row deleted she has 999, and Cleo is the 1000th. Only Cleo is listed, because
        // the other rows lead to no account.
        Assert.Equal($"{cleo.Id}", await Friends(ada));

        Task Answer() => ada.App.Call(UserApi.RespondFriendRequest.With(ada.Id, cleo.Id, new() { Rsvp = true }));
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_new_user_with_a_friends_link_has_a_friend_once_the_address_is_confirmed_and_with_the_id_alone_none(Door door)
    {
        await using var service = await Start(door);
        var ada = await service.Member("ada@example.org");
        // Events go to a device, so Ada's must be known before the test can listen for it.
        await ada.App.Call(PushApi.SaveClientDeviceToken.With(new("ada's device")));
        var link = await LinkOf(ada);

        // A user who opens the link need not be signed in, and may register much later.
        var app = service.App();
        // Upper and lower case must not matter in a link, neither for the search nor for the
        // header at sign-up.
        link = link.ToLowerInvariant();
        Assert.Equal(ada.Id, (await app.Call(UserApi.FindUser.With(new(link))))!.UserId);
        app.Configuration.DefaultHeader[Backend.Client.Configuration.FriendLinkHeader] = link;
        await using (var events = await service.Listen("ada's device"))
        {
            // The first address is mistyped, and the user signs up once more.
            await app.Call(AuthApi.AuthSignup.With(new("bbo@example.org", "pw") { ReferralUserId = ada.Id }));
            var bob = await app.Call(AuthApi.AuthSignup.With(new("bob@example.org", "pw") { ReferralUserId = ada.Id }));
            // Neither sign-up has had an effect yet: no friend and only goal 1 reached. If the
            // mistyped one counted, Ada would have a friend here.
            Assert.Equal(("", "1"), (await Friends(ada), await Reached()));
            await service.Confirm("bob@example.org");
            Assert.Equal("efriendinviteaccepted", (await events.Next()).Event);
            // Confirming the second address makes just this one friend and adds goal 3. The
            // account with the mistyped address stays without effect.
            Assert.Equal(($"{bob.UserId}", "1 3"), (await Friends(ada), await Reached()));
        }

        // Eve has a client of her own that sends no link. She names only Ada's id, which anybody
        // could guess.
        var eve = await Of(await service.Guest());
        await eve.App.Call(AuthApi.UpgradeGuestUser.With(new() { Email = "eve@example.org", Password = "pw", ReferralUserId = ada.Id }));
        await service.Confirm("eve@example.org");
        Assert.DoesNotContain($"{eve.Id}", await Friends(ada));

        // The ids of the finished goals with a space between them, in the order of the answer.
        // Goals without progress are left out.
        async Task<string> Reached() => string.Join(' ', (await ada.App.Call(ProgressionApi.GetEventGoalsAndProgress.With(ada.Id)))
            .Where(goal => goal.EventProgress?.State == EventGoalProgressionStateDTO.Finished).Select(goal => goal.EventGoal!.Id));
    }

    [Fact]
    public async Task A_user_with_an_account_becomes_a_friend_by_the_link_alone()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob, eve) = (await service.Person(), await service.Person(), await service.Person());
        var link = await LinkOf(ada);
        // A link has the form hash-secret. The hash alone serves to find a user, and the secret
        // shows that the user has invited someone.
        var hash = link.Split('-')[0];

        // Each of these lacks Ada's secret: no header value, the hash without or with an empty
        // secret, an invented one, Eve's own link and the bare id.
        foreach (var guess in new[] { null, hash, $"{hash}-", $"{hash}-0123456789ABCDEF", await LinkOf(eve), $"{ada.Id}" })
        {
            eve.App.Configuration.DefaultHeader[Backend.Client.Configuration.FriendLinkHeader] = guess ?? "";
            Assert.Equal("NOT_INVITED", await Refusal(eve.App.Call(UserApi.AddFriendImmediate.With(eve.Id, ada.Id))));
        }
        Assert.Equal("INVALID_VALUE", await Refusal(eve.App.Call(UserApi.AddFriendImmediate.With(eve.Id, eve.Id))));
        // A wrong secret is not ignored in a search. The answer is nobody, though the hash alone
        // would find Ada.
        Assert.Null(await eve.App.Call(UserApi.FindUser.With(new($"{hash}-0123456789ABCDEF"))));
        // The backend adds only the secret of the user who asks.
        Assert.EndsWith($"user_hash={hash}", await MakeLink(eve, hash));

        bob.App.Configuration.DefaultHeader[Backend.Client.Configuration.FriendLinkHeader] = link;
        await bob.App.Call(UserApi.AddFriendImmediate.With(bob.Id, ada.Id));
        // Following the link again is no error and leaves a single friendship, as the next line
        // checks.
        await bob.App.Call(UserApi.AddFriendImmediate.With(bob.Id, ada.Id));
        Assert.Equal(($"{bob.Id}", $"{ada.Id}", ""), (await Friends(ada), await Friends(bob), await Friends(eve)));

        // After she has removed him from her friends, he has to send a request.
        await ada.App.Call(UserApi.RemoveFriend.With(ada.Id, bob.Id));
        Assert.Equal("NOT_INVITED", await Refusal(bob.App.Call(UserApi.AddFriendImmediate.With(bob.Id, ada.Id))));
        await bob.App.Call(UserApi.SendFriendRequest.With(bob.Id, ada.Id));
        await ada.App.Call(UserApi.RespondFriendRequest.With(ada.Id, bob.Id, new() { Rsvp = true }));
        // This time Bob ends a friendship that Ada has agreed to again. That doesn't close the
        // link to him, unlike a removal by her.
        await bob.App.Call(UserApi.RemoveFriend.With(bob.Id, ada.Id));
        await bob.App.Call(UserApi.AddFriendImmediate.With(bob.Id, ada.Id));
        Assert.Equal($"{bob.Id}", await Friends(ada));
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task Both_agreements_can_be_read_and_are_signed_one_by_one(Door door)
    {
        await using var service = await Start(door);
        var ada = await service.Person();
        // The first value is for the terms of use, the second for privacy. Both are open for a new
        // user.
        Assert.Equal((true, true), await Open());
        var eula = (await ada.App.Call(LegalApi.LegalCheck.With(ada.Id))).Eula!;
        Assert.StartsWith("# Terms of use", await service.Web.Text(eula.CurrentVersionURL!));

        await ada.App.Call(LegalApi.LegalSignEula.With(ada.Id));
        // Signing one must leave the other open, so a mix-up of the two calls would show here.
        Assert.Equal((false, true), await Open());
        await ada.App.Call(LegalApi.LegalSignPrivacy.With(ada.Id));
        Assert.Equal((false, false), await Open());

        async Task<(bool, bool)> Open()
        {
            var legal = await ada.App.Call(LegalApi.LegalCheck.With(ada.Id));
            return (legal.Eula!.RequiresUserAgreement, legal.Privacy!.RequiresUserAgreement);
        }
    }

    [Fact]
    public async Task A_link_ends_in_the_place_to_open_and_its_page_tells_how_to_open_it()
    {
        const string Server = "https://cards.example.org";
        // The service gets a public address that isn't the one it listens on. Links must begin
        // with the public one, because they are opened elsewhere.
        await using var service = await Start(Door.Http, settings => settings with { Address = Server });
        var ada = await service.Person();
        var link = (await ada.App.Call(DeepLinkingApi.ConstructDeepLink.With(new()
        {
            DeepLinkAppendableDataList =
                [new() { DataKey = "app_link", DataValue = "app:friend_referral/user_hash=AB" }, null!, new() { DataKey = "a&b", DataValue = "c=d" }],
        }))).DeepLinkUrl!;
        Assert.StartsWith(Server, link);
        // The link to the place comes last although it was first in the list, and its value is not
        // escaped. The other pair is escaped, a&b=c=d as a%26b=c%3Dd, and the null entry is
        // skipped.
        Assert.EndsWith("/link?a%26b=c%3Dd&app_link=app:friend_referral/user_hash=AB", link);
        // A call without any data still gets a link.
        Assert.NotNull((await ada.App.Call(DeepLinkingApi.ConstructDeepLink.With(null))).DeepLinkUrl);

        // Nobody answers at the public address in this test, so its part of the link is replaced
        // by the address where the service really listens.
        var place = service.BasePath + link[link.IndexOf("/link?", StringComparison.Ordinal)..];
        // Has no closing quote, so that each check can add what should be left of the text after
        // the link. Of $(reboot); only the word is left, and %, ~ and the comma vanish, too. An &
        // stays, but is encoded for HTML.
        var command = $"src/Client -- --link \"{WebUtility.HtmlEncode(Uri.UnescapeDataString(link))}";
        Assert.Contains($"{command}\"", await service.Web.Text(place));
        // People open links with a bracket of the message at the end.
        Assert.Contains($"{command}\"", await service.Web.Text($"{place})"));
        // A link must not add a command, because users paste it into a terminal.
        Assert.Contains($"{command}reboot\"", await service.Web.Text($"{place}$(reboot);"));
        // On Windows, this variable begins with a quote.
        Assert.Contains($"{command}CMDCMDLINE:01&amp;reboot\"", await service.Web.Text($"{place}%CMDCMDLINE:~0,1%&reboot"));
    }

    [Fact]
    public async Task Announcements_are_shown_in_their_time_and_only_old_apps_must_be_updated()
    {
        await using var service = await Start(Door.InProcess);
        var app = service.App();
        // Without a file of notices, both lists are empty and no call fails.
        Assert.Empty(await app.Call(AppApi.AppActivePlannedUpdates));
        Assert.Empty(await app.Call(MessageApi.ListActiveStartupMessages));
        // Apps from before a change that they can't take part in are told to update, and never those of the same version as the service.
        Assert.Equal((true, false), (await MustUpdate("1.0.0"), await MustUpdate(AppVersion.Text)));

        var now = service.Time.GetUtcNow().UtcDateTime;
        // One minute ago, written with the offset of Tokyo: at 12:00 UTC this is 20:59+09:00. Read
        // without its offset, it would be hours ahead and the message would still be shown.
        var justNowInTokyo = service.Time.GetUtcNow().AddMinutes(-1).ToOffset(TimeSpan.FromHours(9));
        // Written while the service runs and without a restart, so the service has to notice the
        // file by itself.
        File.WriteAllText(Path.Combine(service.Folder, "notices.json"), $$"""
            {
              "app": {"apiRequiresClientUpdateToVersionMinimum": "1.10"},
              "plannedUpdates": [
                {"id": 1, "info": "New tables", "updateStartDateUtc": "{{now.AddHours(1):O}}"},
                {"id": 2, "info": "Done before the last start", "updateStartDateUtc": "{{now.AddMinutes(-1):O}}"},
                {"id": 3, "info": "In two days", "updateStartDateUtc": "{{now.AddDays(2):O}}"}
              ],
              "startupMessages": [
                {"id": 1, "type": "accept", "title": "Hello", "imageUrl": "spades-banner.jpg"},
                {"id": 2, "type": "accept", "title": "Tomorrow", "start": "{{now.AddDays(1):O}}"},
                {"id": 3, "type": "accept", "title": "Over", "end": "{{justNowInTokyo:O}}"}
              ]
            }
            """);
        // Of the three, the second was due before the service started and counts as done, and the
        // third is too far ahead.
        Assert.Equal("New tables", Assert.Single(await app.Call(AppApi.AppActivePlannedUpdates)).Info);
        // One hour after the planned start, the update is still announced, since the service
        // hasn't been started again since then. The clock is set back for the checks below.
        service.Time.Advance(2 * 3600);
        Assert.Equal("New tables", Assert.Single(await app.Call(AppApi.AppActivePlannedUpdates)).Info);
        service.Time.Advance(-2 * 3600);
        var hello = Assert.Single(await app.Call(MessageApi.ListActiveStartupMessages));
        Assert.Equal("Hello", hello.Title);
        // The file names only a picture, and the answer must have an address from which it can be
        // loaded.
        Assert.NotEmpty(await service.Web.Bytes(hello.ImageUrl!));
        // The file gives this message no end, yet the answer has one, and it must be in the
        // future.
        Assert.True(hello.End > service.Time.GetUtcNow().UtcDateTime);
        // Versions are compared number by number: 1.9 is older than 1.10, though it would be
        // greater as text or as a decimal. One that is no number, such as dev, is left alone.
        Assert.Equal((true, false, false), (await MustUpdate("1.9"), await MustUpdate("1.10"), await MustUpdate("dev")));

        async Task<bool> MustUpdate(string version) =>
            (await app.Call(AppApi.AppClientReleaseVersion.With(ClientOsEnumDTO.ANDROID, version))).ApiRequiresClientUpdate;
    }

    [Theory]
    [InlineData(2 * 3600)]
    [InlineData(-2 * 3600)]
    public async Task An_update_is_announced_until_it_is_done_even_if_the_clock_was_wrong_at_the_start(int ahead)
    {
        await using var service = await Start(Door.InProcess);
        // The clock is wrong only during the start. Were that time taken as it is, 2 hours ahead
        // would hide the update that is due in 1 hour, and 2 hours behind would show the one from
        // 1 hour ago.
        service.Time.SetClock(ahead);
        await service.Restart();
        service.Time.SetClock(-ahead);
        var now = service.Time.GetUtcNow().UtcDateTime;
        File.WriteAllText(Path.Combine(service.Folder, "notices.json"), $$"""
            {
              "plannedUpdates": [
                {"id": 1, "info": "New tables", "updateStartDateUtc": "{{now.AddHours(1):O}}"},
                {"id": 2, "info": "Done before the last start", "updateStartDateUtc": "{{now.AddHours(-1):O}}"}
              ]
            }
            """);
        Assert.Equal("New tables", Assert.Single(await service.App().Call(AppApi.AppActivePlannedUpdates)).Info);
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_device_receives_events_at_once_and_those_that_it_has_missed(Door door)
    {
        await using var service = await Start(door);
        var (ada, bob, cleo) = (await service.Person(), await service.Person(), await service.Person());
        // The quote and the slash show whether the token is escaped properly on its way, above all
        // over HTTP.
        await bob.App.Call(PushApi.SaveClientDeviceToken.With(new("bob's/device")));
        // Outlives the first connection, because the second one uses it to ask for what came
        // after.
        long last;
        await using (var events = await service.Listen("bob's/device"))
        {
            await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, bob.Id));
            Assert.Equal("enewfriendinvites", (await events.Next()).Event);
            last = events.Last;

            // A user whose app is connected for events is online, even without requests.
            service.Time.Advance(100);
            // Bob has sent nothing for 100 seconds. The question comes from Ada's client, so it is
            // no sign of life from him.
            Assert.Equal(UserStatusEnumDTO.Online, await StatusOf(bob));
        }

        // Happens while Bob's device is not connected. With the restart after it, the event can
        // only arrive if it was stored.
        await ada.App.Call(UserApi.CancelFriendRequest.With(ada.Id, bob.Id));
        await service.Restart();
        // With the number of the last event, the device gets only newer ones. So the first must be
        // the cancellation and not the request again.
        await using (var events = await service.Listen("bob's/device", last))
        {
            Assert.Equal("efriendinvitecancelled", (await events.Next()).Event);

            await bob.App.Call(AuthApi.AuthLogout);
            service.Time.Advance(100);
            // After the sign-out, the connection that is still open no longer makes him online.
            Assert.Equal(UserStatusEnumDTO.Offline, await StatusOf(bob));
        }

        // The next user of the device receives no events of the last one.
        await ada.App.Call(PushApi.SaveClientDeviceToken.With(new("bob's/device")));
        // Opened before the next connection and closed after it. Its late end must not cut off the
        // events of the new one.
        var older = await service.Listen("bob's/device");
        await using (var events = await service.Listen("bob's/device", last: 0))
        {
            // The end of a lost connection may be noticed only after the next one has begun.
            await older.DisposeAsync();
            await cleo.App.Call(UserApi.SendFriendRequest.With(cleo.Id, ada.Id));
            Assert.Equal("enewfriendinvites", (await events.Next()).Event);
        }

        // Nor does the one after that, although the last one's sign-out never reached the backend.
        await cleo.App.Call(PushApi.SaveClientDeviceToken.With(new("bob's/device")));
        await using (var events = await service.Listen("bob's/device", last: 0))
        {
            // Cleo has already asked Ada, so this makes them friends at once and Cleo is told so.
            // An event left from Ada's time on the device would arrive before it.
            await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, cleo.Id));
            Assert.Equal("efriendinviteaccepted", (await events.Next()).Event);
        }

        async Task<UserStatusEnumDTO> StatusOf(Person person) =>
            (await ada.App.Call(UserApi.GetUserPublicProfile.With(person.Id))).UserStatus;
    }

    [Fact]
    public async Task The_number_of_devices_of_a_user_is_limited()
    {
        await using var service = await Start(Door.InProcess);
        var guest = await service.Guest();
        for (var i = 0; i < 10; i++)
            await guest.Call(PushApi.SaveClientDeviceToken.With(new($"{i}")));
        using var data = service.OpenDatabase();
        // Looks into the table because the calls themselves don't fail: ten tokens were accepted,
        // and one row is left.
        Assert.Equal(1, data.ExecuteScalar<int>("SELECT COUNT(*) FROM device"));
    }

    [Fact]
    public async Task Others_see_whether_a_user_is_online()
    {
        const string Address = "bob@example.org";
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Person(), await service.Member(Address));
        // The sign-in of a new member is enough to be online, without any event from the app.
        Assert.Equal(UserStatusEnumDTO.Online, await Status());
        await bob.App.Call(AppApi.EventAppFreeze.With(bob.Id, new()));
        Assert.Equal(UserStatusEnumDTO.Away, await Status());
        await bob.App.Call(AppApi.EventAppResumed.With(bob.Id, new()));
        Assert.Equal(UserStatusEnumDTO.Online, await Status());
        await bob.App.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        Assert.Equal(UserStatusEnumDTO.SearchingForGame, await Status());
        // Back to online, so that the following checks don't start from the search for a game.
        await bob.App.Call(LobbyApi.LeaveLobby.With(Games.Spades, new()));

        // The last requests of an app arrive after its goodbye.
        bob.App.TellExit(bob.Id);
        // This ping comes right after the goodbye and must not bring him back, or a user who has
        // left would seem to be online.
        await Ping(bob);
        Assert.Equal(UserStatusEnumDTO.Offline, await Status());
        // It may be started again at once, or be found running after all.
        await bob.App.Call(AppApi.EventAppStarted.With(bob.Id, new()));
        // A start of the app is clear enough to end the effect of the goodbye without any time
        // passing.
        Assert.Equal(UserStatusEnumDTO.Online, await Status());
        bob.App.TellExit(bob.Id);
        // After 6 seconds, a ping is no longer taken for a late request from before the goodbye,
        // so the app must still be running.
        service.Time.Advance(6);
        await Ping(bob);
        Assert.Equal(UserStatusEnumDTO.Online, await Status());

        // Another device of the user doesn't have to wait for that.
        var tokens = await service.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = Address, Password = "pw" }));
        // Ends only the session of the first device. The tokens fetched just before belong to
        // another one and stay valid.
        await bob.App.Call(AuthApi.AuthLogout);
        Assert.Equal(UserStatusEnumDTO.Offline, await Status());
        // The same person with another client. No time has passed since the sign-out, and yet this
        // ping counts at once.
        await Ping(bob with { App = service.App(tokens) });
        Assert.Equal(UserStatusEnumDTO.Online, await Status());

        static Task Ping(Person person) => person.App.Call(UserApi.UserPing);

        // Asked by Ada, because a request from Bob himself could change the state that is being
        // checked.
        async Task<UserStatusEnumDTO> Status() => (await ada.App.Call(UserApi.GetUserPublicProfile.With(bob.Id))).UserStatus;
    }

    /// <summary>The hash and the secret in the user's friend link.</summary>
    private static async Task<string> LinkOf(Person person) =>
        (await MakeLink(person, (await person.App.Call(UserApi.GetCurrentUser)).UserHash!)).Split("user_hash=")[1];

    /// <summary>
    /// Takes the hash as it is given, even that of somebody else. The backend adds the secret only
    /// where the hash is the asking user's own. As the value comes last and unescaped, LinkOf can
    /// simply cut the link at user_hash=.
    /// </summary>
    private static async Task<string> MakeLink(Person person, string hash) => (await person.App.Call(DeepLinkingApi.ConstructDeepLink.With(
        new() { DeepLinkAppendableDataList = [new() { DataKey = "app_link", DataValue = $"app:friend_referral/user_hash={hash}" }] }))).DeepLinkUrl!;

    /// <summary>
    /// The ids with a space between them, in the order of the answer, and an empty text for a user
    /// without friends. One friend can so be compared with the id as text.
    /// </summary>
    private static async Task<string> Friends(Person person) =>
        string.Join(' ', (await person.App.Call(UserApi.GetFriends.With(person.Id))).Select(friend => friend.UserId));

    /// <summary>
    /// Inbox and outbox are asked for in the same way, by the user's id, so the operation itself is
    /// the parameter. Each pair has the sender first and the receiver second, whichever list it is
    /// from.
    /// </summary>
    private static async Task<(long, long)[]> Requests(Person person, Backend.Client.Operation<long, FriendInviteListDTO> which) =>
        [.. (await person.App.Call(which.With(person.Id))).Invites!.Select(request => (request.FromUser!.UserId, request.ToUser!.UserId))];
}
