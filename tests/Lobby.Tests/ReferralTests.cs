/*
 * Follows links of several kinds with FriendReferralFlow, and checks the messages, the friend list
 * and the link that a journey returns. The constructor registers two full accounts, Marlowe's and
 * Rowan's, and keeps Marlowe's client and link. A test then signs in with SignIn or becomes a new
 * guest with GuestRegister, and starts the journey with Follow, which returns a task that is still
 * running. Presses and steps of the loop move this task on. The journeys share the token of pass,
 * so cancelling it ends them.
 */
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>A user who follows Marlowe's link.</summary>
public sealed class ReferralTests : LobbyTest
{
    /// <summary>
    /// The address of the full account that the constructor makes. SignIn and Type use it with the
    /// password "x", which SignUpFully sets.
    /// </summary>
    private const string Me = "rowan@site.org";

    private readonly CancellationTokenSource pass = new();
    private readonly ApiClient marlowe;
    /// <summary>
    /// The app link alone, as LinkOf cuts it out of the address that the backend makes.
    /// </summary>
    private readonly string link;

    /// <summary>
    /// Start leaves the app with a guest called Rowan. The full account of the same name is made on
    /// another device and logged out there, so that tests can sign in to it later.
    /// </summary>
    public ReferralTests()
    {
        Start("Rowan");
        marlowe = SignUpFully("marlowe@site.org", "Marlowe");
        link = LinkOf(marlowe);
        Run(SignUpFully(Me, "Rowan").Call(AuthApi.AuthLogout));
    }

    /// <summary>
    /// Reads the app's own list, which can lag behind the backend until the app updates it.
    /// </summary>
    private IEnumerable<string?> Friends => App.Friends.FriendList.Select(friend => friend.DisplayName);

    [Fact]
    public void Following_a_link_makes_two_users_friends_after_one_question()
    {
        SignIn();
        var journey = Follow(link);
        Press("No");
        Loop.Step(1);
        Assert.Null(journey.Result);

        // The "No" has made no friendship, so the same link asks the same question again.
        journey = Follow(link);
        Assert.Contains("This link is from Marlowe. Do you want to be friends?", Texts);
        Press("Yes");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.EndsWith("Rewards left: 1."));
        Press("Invite friends");
        Loop.Step(1);
        // The journey's result is the page to open next. Of the three journeys here, only the one
        // that ends with "Invite friends" has one; the others return null.
        Assert.Equal(new Link.Social(ShareUserId: true, SocialState.Friends), journey.Result);
        Assert.Equal(["Marlowe"], Friends);

        journey = Follow(link);
        Assert.Contains("You and Marlowe are friends already.", Texts);
        Press("OK");
        Loop.Step(1);
        Assert.Null(journey.Result);
    }

    [Fact]
    public void A_user_whom_the_friend_has_removed_can_send_a_request()
    {
        SignIn();
        Follow(link);
        Press("Yes");
        Loop.Step(1);
        Press("close");
        Loop.Step(1);
        Run(marlowe.Call(UserApi.RemoveFriend.With(Id(marlowe), Users.UserProfile!.UserId)));

        // This app doesn't know yet that Marlowe has removed the user.
        Assert.Equal(["Marlowe"], Friends);
        // The app's list still names Marlowe, yet the flow must not stop at "friends already". It
        // asks again, and offers a request when the friendship can't be made at once.
        var journey = Follow(link);
        Press("Yes");
        Loop.Step(1);
        Press("Ask");
        Loop.Step(1);
        Assert.Contains("As soon as Marlowe accepts, you are friends.", Texts);
        Press("OK");
        Loop.Step(1);
        Assert.Null(journey.Result);
        // Read with Marlowe's client, which proves that the request has reached the backend and
        // isn't only a message on the user's screen.
        Assert.Single(Loop.RunUntilEnd(marlowe.Call(UserApi.GetFriendRequestsInbox.With(Id(marlowe)))).Invites!);
    }

    [Theory]
    [InlineData(false, "worth 50 coins, and there are 50 more")]
    [InlineData(true, "worth 50 coins. Who else")]
    [InlineData(false, "You and Marlowe aren’t friends yet.", false)]
    public void A_guest_who_registers_by_a_link_gets_a_friend_and_the_coins_that_are_left(bool hasWelcome, string answer, bool isWholeLink = true)
    {
        Run(Users.GuestRegister(default));
        if (hasWelcome)
            Run(App.Events.ClaimReward(Loop.RunUntilEnd(App.Events.TryGetAchievements(default)).First(goal => goal.IsAchieved).Reward, default));
        // Without the part after the dash, the link names the friend but lacks the secret:
        // "app:friend_referral/user_hash=nobody-0123456789" would become
        // "app:friend_referral/user_hash=nobody".
        var journey = Follow(isWholeLink ? link : link.Split('-')[0]);
        // A guest doesn't count as logged in, which is why the journey offers to create an
        // account.
        Assert.False(Users.LoggedIn);
        Press("Create an account");
        Loop.Step(1);
        Press("Continue");
        Loop.Step(1);
        Type("new@site.org");
        Loop.Pointer.Tap(Seen<Toggle>().First());
        Press("Create account");
        Loop.Step(1);
        Press("Continue");
        Loop.Step(1);
        Press("Not now");
        Loop.Step(1);
        Seen<TextField>().Single().Text = "Robin";
        Press("Continue");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains(answer));
        Press("close");
        Loop.Step(1);
        Assert.Null(journey.Result);
        Assert.Equal(isWholeLink ? ["Marlowe"] : [], Friends);
        // The total is the same in each row: a welcome reward claimed before the journey isn't
        // paid twice, and one not claimed before isn't lost.
        Assert.Equal(350, App.Coins.HardCurrency);
    }

    [Fact]
    public void A_friendship_that_fails_after_the_sign_in_can_be_tried_again()
    {
        Run(Users.GuestRegister(default));
        var journey = Follow(link);
        Type(Me);
        // Only the request for the friendship fails. The sign-in uses another one and succeeds, so
        // the failure comes when the user is signed in already.
        Network.Lost = "addFriendImmediate";
        Press("Sign in");
        Loop.Step(1);
        Press("OK");
        Loop.Step(1);
        // Lost holds one value, so this also lets the friendship through at the second attempt,
        // while reading the rewards fails.
        Network.Lost = "event-goal-progress";
        Press("Try again");
        Loop.Step(1);
        Press("Yes");
        Loop.Step(1);
        // The rewards can't be read now, so the message doesn't speak of them.
        Press("OK");
        Loop.Step(1);
        Assert.Null(journey.Result);
        Assert.Equal(["Marlowe"], Friends);
        // Signing in to a full account keeps the guest's credentials.
        Assert.NotNull(Users.GuestUserCredentials);
    }

    [Theory]
    [InlineData("nobody", "We couldn’t find anybody with the id #nobody<\u2060i>.")]
    [InlineData("nobody here", "We couldn’t find anybody with the id #nobody.")]
    [InlineData("guest", "plays as a guest")]
    [InlineData("self", "It is your own.")]
    [InlineData("empty", null)]
    public void A_link_without_a_possible_friend_says_why_and_keeps_its_secret(string whose, string? answer)
    {
        // The rows cover an unknown id with markup in it, an unknown id in a web address with
        // capitals and a port, a guest, the user's own link, and a link without an id. In the
        // first, the expected answer has a word joiner inside "<i>", so that the tag is shown as
        // text and not applied.
        SignIn();
        var journey = Follow(whose switch
        {
            "nobody" => "app:friend_referral/user_hash=nobody<i>-0123456789",
            "nobody here" => $"HTTP://LocalHost:80{ZorvikRemoteConfig.ServicePath}/link?app_link=app:friend_referral/user_hash=nobody-0123456789",
            "guest" => LinkOf(SignUp("Tariq", isGuest: true)),
            "self" => LinkingHelper.FindAppLink(Users.LoggedInUserFriendReferralLink!)!,
            _ => "app:friend_referral/",
        });
        // The link without an id has no message to check; its journey just ends without a result.
        if (answer is not null)
        {
            Assert.Contains(Texts, text => text.Contains(answer));
            // The made-up links carry these digits after the dash. Neither the screen nor the log
            // may repeat them.
            Assert.DoesNotContain(Texts.Concat(Logged), text => text.Contains("0123456789"));
            Press("OK");
            Loop.Step(1);
        }
        Assert.Null(journey.Result);
        Assert.Empty(Friends);
    }

    [Theory]
    [InlineData(true, true, null)]
    [InlineData(true, false, "You can’t play on https://cards.org at the moment.")]
    [InlineData(false, true, "close the app, and start it with: --server https://cards.org")]
    public void A_link_from_another_server_takes_the_user_there_unless_the_app_was_started_with_a_server(bool isFree, bool isUp, string? answer)
    {
        const string Carried = "app:friend_referral/user_hash=nobody-0123456789";
        SignIn();
        var status = isUp ? ApplicationInfo.ServerStatus.Ok : ApplicationInfo.ServerStatus.Maintenance;
        // Ask answers directly with the chosen status, so that no request to the other server is
        // needed. With isGiven, the choice counts as fixed by the start of the app.
        var servers = new ServerChoice(Preferences, isGiven: !isFree) { Ask = _ => Task.FromResult(new ApplicationInfo(status, null, null, null)) };
        var followed = (Link.Referral)Link.ReadFromOutside($"https://cards.org/zorvik-gateway/marketplace/v1/link?app_link={Carried}")!;
        // The copy of App gives this flow its own ServerChoice and leaves the App of the test as
        // it is.
        new FriendReferralFlow(App with { Servers = servers }).Execute(followed, pass.Token).Forget();
        Loop.Step(1);
        if (isFree)
            Press("Yes");
        Loop.Step(1);
        // Only the first row switches: the server is stored along with the link, which is to be
        // followed there. In the other rows both stay null.
        Assert.Equal(answer is null ? ("https://cards.org", Carried) : (null, null), (servers.Chosen, servers.NextLink));
        Assert.True(answer is null || Texts.Any(text => text.Contains(answer)));
    }

    [Fact]
    public void A_frozen_server_holds_the_user_up_for_a_few_seconds_only()
    {
        SignIn();
        Network.Held = "/user/find";
        var journey = Follow(link);
        // The request for the friend is held and never answered, so the message can come only from
        // a time limit within these seven seconds.
        Loop.Step(7);
        Assert.Contains(Texts, text => text.Contains("Check that you’re online"));
        Press("OK");
        Loop.Step(1);
        Assert.Null(journey.Result);
    }

    [Fact]
    public void A_journey_can_be_cancelled_while_it_looks_for_the_friend()
    {
        SignIn();
        Network.Held = "/user/find";
        var journey = Follow(link);
        pass.Cancel();
        Loop.Step(1);
        // Cancelling must end the task as cancelled, not with a null result like a journey that
        // the user has ended.
        Assert.True(journey.IsCanceled);
        // The held answer arrives after the end of the journey and must not open a dialog any
        // more.
        Network.LetGo();
        Loop.Step(1);
        Assert.Empty(Seen<ModalScreen>());
    }

    /// <summary>
    /// Reads the link as one that comes from outside the app, and gives the flow one second to get
    /// to its first question or message. The cast fails for a link of another kind.
    /// </summary>
    private Task<Link?> Follow(string followed)
    {
        var journey = new FriendReferralFlow(App).Execute((Link.Referral)Link.ReadFromOutside(followed)!, pass.Token);
        Loop.Step(1);
        return journey;
    }

    private void SignIn() => Run(Users.Login(new(Me, "x", null, null), default));

    /// <summary>
    /// Fills in the address and the password; the form must be open, with these as its first two
    /// fields. The overload for keys in the base class is a different thing.
    /// </summary>
    private void Type(string email)
    {
        var fields = Seen<TextField>().ToList();
        (fields[0].Text, fields[1].Text) = (email, "x");
    }

    /// <summary>Makes a user with a full account on another device.</summary>
    private ApiClient SignUpFully(string email, string name)
    {
        // The sign-up isn't used for its answer; the tokens come from the login that follows.
        Run(Network.App().Call(AuthApi.AuthSignup.With(Form(email, "x").Convert())));
        var app = Network.App(Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = "x" }))));
        Run(app.Call(UserApi.SetUserDisplayName.With(Id(app), new() { DisplayName = name })));
        return app;
    }

    /// <summary>
    /// The backend builds the whole address around the referral to this user's hash, and
    /// FindAppLink takes the app link out of it again. A test thus follows what a real friend would
    /// send.
    /// </summary>
    private string LinkOf(ApiClient app)
    {
        var hash = Loop.RunUntilEnd(app.Call(UserApi.GetCurrentUser)).UserHash;
        var link = new DeepLinkAppendableDataDTO { DataKey = LinkingConstants.AppLinkId, DataValue = new Link.Referral(hash).Text };
        var address = Loop.RunUntilEnd(app.Call(DeepLinkingApi.ConstructDeepLink.With(new() { DeepLinkAppendableDataList = [link] })));
        return LinkingHelper.FindAppLink(address.DeepLinkUrl!)!;
    }
}
