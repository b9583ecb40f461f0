/*
 * Tests the way from the first page to a signed-in user: as a guest, with a new account, by
 * signing in, or by turning a guest into an account. Most tests open the page with Onboard, press
 * and type as a user would, and step the loop so that requests and screens can move on. Network
 * plays the backend's moods: Refused turns matching requests down, Lost drops them, and Held keeps
 * answers back until LetGo. The results are read from the controller's task, from Users and from
 * the screen.
 */
using System.Net;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Lobby.Accounts;
using Result = Tavorin.Zorvik.Lobby.Accounts.OnboardingController.Result;

namespace Tavorin.Zorvik.Lobby.Tests.Accounts;

public sealed class OnboardingTests : LobbyTest
{
    private const string Address = "new.user+1@site.org";

    /// <summary>
    /// Onboard passes this token on, so cancelling it means that the user leaves the page. Once it
    /// is cancelled, later calls in the same test need another token.
    /// </summary>
    private readonly CancellationTokenSource pass = new();

    public OnboardingTests() => Start("Rowan");

    [Fact]
    public void Four_presses_make_a_guest_who_can_come_back_later()
    {
        var onboarding = Onboard();
        Press("Play as a guest");
        Loop.Step(1);
        // Without the consent, nobody can go on as a guest.
        Assert.False(FindButton("Play")!.Interactable);
        Loop.Pointer.Tap(Seen<Toggle>().Single());
        Type(Key.Enter);
        Press("Continue");
        Loop.Step(1);
        Assert.Equal(Result.Registered, onboarding.Result);
        var guest = Users.UserProfile!;
        Assert.True(guest.IsGuest);
        // Somebody who is signed in already passes straight through, with no button to press.
        Assert.Equal(Result.LoggedIn, Loop.RunUntilEnd(new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), default)));

        Run(Users.Logout());
        onboarding = Onboard();
        // Signing out keeps the guest's credentials on the device. That is why the page now offers
        // to play on, and the same user ID comes back.
        Press("Play on as a guest");
        Loop.Step(1);
        Assert.Equal(Result.LoggedIn, onboarding.Result);
        Assert.Equal(guest.UserId, Users.UserProfile!.UserId);
    }

    [Fact]
    public void A_guest_whom_the_backend_does_not_know_any_more_is_replaced_by_a_new_one()
    {
        BecomeGuest();
        Onboard();
        Network.Refused = "/user/me";
        // After any other refusal, the guest can try again later.
        Network.Refusal = HttpStatusCode.Conflict;
        Press("Play on as a guest");
        Loop.Step(1);
        Type(Key.Enter);
        Assert.NotNull(Users.GuestUserCredentials);
        Network.Refusal = HttpStatusCode.Unauthorized;
        Press("Play on as a guest");
        Loop.Step(1);
        // The new guest's own requests must get through again, so the refusal ends before "Play"
        // is pressed.
        Network.Refused = null;
        Assert.Null(Users.GuestUserCredentials);
        // The new guest is asked for consent afresh.
        Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("Play");
        Loop.Step(1);
        Assert.True(Users.UserProfile!.IsGuest);
    }

    [Fact]
    public void A_guest_whose_session_ends_before_the_choice_of_an_avatar_begins_anew()
    {
        Onboard();
        Press("Play as a guest");
        Loop.Step(1);
        // The switch has the ring, and then the button.
        Type(Key.Enter);
        Type(Key.Enter);
        // The slash matches any path, so from here on the backend refuses whatever is asked.
        Network.Refused = "/";
        Press("Continue");
        Loop.Step(1);
        Type(Key.Enter);
        Loop.Step(1);
        // The user must land on the first page again, with no step of the unfinished registration
        // left over it.
        Assert.Single(Seen<OnboardingView>());
        Assert.Empty(Seen<StepScreen>());
    }

    [Fact]
    public void A_user_who_follows_a_friends_link_can_turn_back()
    {
        var friend = new UserProfilePublicData(new() { UserId = 7, DisplayName = "Marlowe" });
        Run(Users.Logout());
        var onboarding = new OnboardingController(App).Execute(OnboardingController.Data.CreateFriendReferral(friend), default);
        Loop.Step(1);
        Assert.Contains("Sign in, and Marlowe is your friend.", Texts);
        // A friend's link asks for a real account, so the page has no choice for guests. Turning
        // back ends with Quit, which is neither a sign-in nor a cancelled task.
        Assert.Null(FindButton("Play as a guest"));
        Press("Not now");
        Loop.Step(1);
        Assert.Equal(Result.Quit, onboarding.Result);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_refused_registration_comes_back_with_all_that_was_typed(bool hasGuest)
    {
        SignUpElsewhere(Address);
        if (hasGuest)
            BecomeGuest();
        var onboarding = Onboard();
        Type("typed@site.org", "");
        BeginAccount();
        Type(Address, "x");
        // Address and password are filled in, so it is the missing consent that keeps the button
        // off.
        Assert.False(FindButton("Create account")!.Interactable);
        Loop.Pointer.Tap(Seen<Toggle>().First());
        Press("Create account");
        Loop.Step(1);
        Assert.Contains("We know this address", Texts);
        Press("OK");
        Loop.Step(1);
        Assert.Equal("typed@site.org", Seen<TextField>().First().Text);

        BeginAccount();
        Assert.Equal([Address, "x"], Seen<TextField>().Select(field => field.Text));
        // Only the address is marked, since the password had no part in the refusal.
        Assert.Equal([true, false], Seen<TextInput>().Select(input => input.ErrorMode));
        Type("other@site.org", "x");
        Press("Create account");
        Loop.Step(1);
        Assert.Equal("other@site.org", Users.UserProfile!.Email);
        // The account exists, but onboarding goes on with its next step, so the task is still
        // open.
        Assert.False(onboarding.IsCompleted);

        // With a guest on the device, a further page comes before the form, and it has to be
        // passed with "Continue".
        void BeginAccount()
        {
            Press("Create an account");
            Loop.Step(1);
            if (!hasGuest)
                return;
            Press("Continue");
            Loop.Step(1);
        }
    }

    [Fact]
    public void A_guest_of_another_server_gets_a_new_account_here_and_is_told()
    {
        BecomeGuest();
        // Disabling the account on the backend leaves the guest's credentials on the device. To
        // the app this looks like a guest who was made on another server.
        Run(App.Backend.Client.Call(AuthApi.DisableAccount.With(Users.UserProfile!.UserId)));
        Onboard();
        Press("Create an account");
        Loop.Step(1);
        Press("Continue");
        Loop.Step(1);
        Type(Address, "x");
        Loop.Pointer.Tap(Seen<Toggle>().First());
        Press("Create account");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.EndsWith("this server doesn’t know the guest who has played on this device."));
        Press("OK");
        Loop.Step(1);
        // The fallback is logged as a fresh account and not as a finished conversion.
        Assert.Contains("[ZOR-ANALYTICS] convert_guest_cancelled_fresh_account_created screen_name=OnboardingController", Logged);
        Assert.Equal(Address, Users.UserProfile!.Email);
    }

    [Theory]
    [InlineData(" a@b.org", false)]
    [InlineData("a@b", false)]
    [InlineData("a@b.c", false)]
    [InlineData("a.b+c-d_e@f.ORG", true)]
    public void An_address_is_checked_as_it_was_typed(string address, bool isAccepted)
    {
        Onboard();
        Press("Create an account");
        Loop.Step(1);
        Type(address, "x");
        Loop.Pointer.Tap(Seen<Toggle>().First());
        Press("Create account");
        Loop.Step(1);
        Assert.Equal(isAccepted, Users.LoggedIn);
        Assert.Equal(!isAccepted, Texts.Contains("Please check the address"));
    }

    /// <summary>
    /// True moves the guest into the account, false makes a separate account, and null stands for a
    /// user who goes back.
    /// </summary>
    [Theory]
    [InlineData(true, "convert_guest_finished")]
    [InlineData(false, "convert_guest_cancelled_fresh_account_created")]
    [InlineData(null, "convert_guest_cancelled")]
    public void A_guest_keeps_the_account_or_begins_anew_or_stays_one(bool? transfers, string outcome)
    {
        BecomeGuest();
        var guest = Users.UserProfile!.UserId;
        var conversion = new RegisterFlow(App).ConvertGuest(default);
        Loop.Step(1);
        if (transfers == false)
            Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("Continue");
        Loop.Step(1);
        Type(Address, "x");
        Loop.Pointer.Tap(Seen<Toggle>().First());
        if (transfers is null)
            Press("Back");
        else
            Press("Create account");
        Loop.Step(1);

        Assert.Equal(transfers is not null, conversion.Result);
        // The user ID changes only with a fresh account. The guest's credentials are gone only
        // after a transfer, because after a fresh account the old guest can still be used.
        Assert.Equal(transfers is not false, Users.UserProfile!.UserId == guest);
        Assert.Equal(transfers is null, Users.UserProfile!.IsGuest);
        Assert.Equal(transfers is not true, Users.GuestUserCredentials is not null);
        // Whoever has agreed on the page isn't asked once more.
        Assert.Equal(transfers is null ? 2 : 4, Network.Requests.Count(line => line.Contains("/legal/") && line.Contains("/sign")));
        Assert.Equal(
            [$"[ZOR-ANALYTICS] convert_guest_initiated screen_name=LandingController", $"[ZOR-ANALYTICS] {outcome} screen_name=LandingController"],
            Logged.Where(line => line.Contains("convert_guest")));
    }

    /// <summary>
    /// In the first case the address is taken, in the others the connection is lost. Whichever way
    /// it fails, the user must still be the same guest.
    /// </summary>
    [Theory]
    [InlineData(true, null)]
    [InlineData(true, "/")]
    [InlineData(false, "/")]
    public void A_guest_who_gets_no_account_goes_on_as_a_guest(bool transfers, string? lost)
    {
        SignUpElsewhere(Address);
        BecomeGuest();
        var guest = Users.UserProfile!.UserId;
        var conversion = new RegisterFlow(App).ConvertGuest(default);
        Loop.Step(1);
        if (!transfers)
            Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("Continue");
        Loop.Step(1);
        Type(Address, "x");
        Loop.Pointer.Tap(Seen<Toggle>().First());
        // Set this late so that the earlier steps still reach the backend and only creating the
        // account fails.
        Network.Lost = lost;
        Press("Create account");
        Loop.Step(1);
        Press("OK");
        Loop.Step(1);
        Assert.False(conversion.Result);
        Assert.Equal(guest, Users.UserProfile!.UserId);
    }

    [Fact]
    public void A_wrong_password_leaves_the_page_as_it_is()
    {
        SignUpElsewhere(Address);
        Onboard();
        Type(Address, "wrong");
        Press("Sign in");
        Loop.Step(1);
        Assert.Contains("That didn’t work", Texts);
        Press("OK");
        Loop.Step(0.5);
        Assert.Equal([Address, "wrong"], Seen<TextField>().Select(field => field.Text));
        // Both fields are marked, as the answer doesn't tell which of them was wrong.
        Assert.All(Seen<TextInput>(), input => Assert.True(input.ErrorMode));
        Type(Address, "right");
        Press("Sign in");
        Loop.Step(1);
        Assert.Equal(Address, Users.UserProfile!.Email);
    }

    [Fact]
    public void Only_a_user_who_was_signed_in_on_this_device_is_welcomed_back()
    {
        // An account that an app without a server has made is none here.
        Preferences.Set("has_signed_in", 1);
        var visit = Onboard();
        // The stored mark alone must not bring the greeting for returning users; that takes an
        // account made with this backend.
        Assert.Contains("Do you have an account?", Texts);
        pass.Cancel();
        Loop.Step(1);
        Assert.True(visit.IsCanceled);

        Run(Users.Register(Form(Address, "right"), default));
        Run(App.Backend.Client.Call(UserApi.SetUserDisplayName.With(Users.UserProfile!.UserId, new() { DisplayName = "Rowan" })));
        // The name was set on the backend directly, so the profile on the device has to be fetched
        // again.
        Run(Users.UpdateProfile());
        var standard = OnboardingController.Data.CreateStandard();
        Assert.Equal(Result.LoggedIn, Loop.RunUntilEnd(new OnboardingController(App).Execute(standard, default)));
        Run(Users.Logout());
        new OnboardingController(App).Execute(standard, default).Forget();
        Loop.Step(1);
        Assert.Contains("Welcome back", Texts);

        // This signs in behind the open page, not through it.
        Run(Users.Login(new(Address, "right"), default));
        Loop.Step(1);
        // The backend ends the session, as after a new password on another device.
        Network.Refused = "/";
        // Loading the profile meets the refusal, and that is how the app learns that its session
        // is over. The next page then asks to sign in again instead of welcoming the user back.
        Run(Users.UpdateProfile());
        Network.Refused = null;
        new OnboardingController(App).Execute(standard, default).Forget();
        Loop.Step(1);
        Assert.Contains("Please sign in again", Texts);
    }

    [Fact]
    public void The_right_password_is_never_called_wrong()
    {
        SignUpElsewhere(Address);
        Onboard();
        Type(Address, "right");
        // After so many wrong passwords, the backend doesn't check any more for a while.
        for (var tries = 0; tries < 8; tries++)
            Assert.ThrowsAny<ApiException>(() => Run(Network.App().Call(AuthApi.AuthLogin.With(new() { Username = Address, Password = "wrong" }))));
        // The password is right, but after eight failures from another client the backend refuses
        // to check it. The page must show the message about a break and not the one for a wrong
        // password.
        Press("Sign in");
        Loop.Step(1);
        Assert.Contains("Take a short break", Texts);
    }

    [Fact]
    public void A_new_user_is_told_if_only_signing_in_has_failed()
    {
        var onboarding = Onboard();
        Press("Create an account");
        Loop.Step(1);
        Type(Address, "x");
        Loop.Pointer.Tap(Seen<Toggle>().First());
        // Names the method and path of signing in, so creating the account still succeeds and only
        // the step after it fails.
        Network.Refused = "POST /auth/login_oauth2";
        Press("Create account");
        Loop.Step(1);
        Assert.Contains("Your account is ready", Texts);
        Network.Refused = null;
        Press("OK");
        Loop.Step(1);
        Type(Address, "x");
        Press("Sign in");
        Loop.Step(1);
        Assert.Equal((Address, false), (Users.UserProfile!.Email, onboarding.IsCompleted));
    }

    [Fact]
    public void Without_a_connection_the_page_says_so_and_the_user_can_try_again()
    {
        SignUpElsewhere(Address);
        Onboard();
        Type(Address, "right");
        Network.Lost = "/auth/";
        Press("Sign in");
        Loop.Step(1);
        Assert.Single(Seen<ModalScreen>());
        Press("OK");
        Loop.Step(0.5);
        Network.Lost = null;
        // Nothing is typed again here: the fields must have kept their text through the lost
        // connection.
        Press("Sign in");
        Loop.Step(1);
        Assert.Equal(Address, Users.UserProfile!.Email);
    }

    [Fact]
    public void A_user_who_leaves_during_a_slow_sign_in_is_signed_in_when_the_answer_comes()
    {
        SignUpElsewhere(Address);
        var onboarding = Onboard();
        Type(Address, "right");
        Network.Held = "login_oauth2";
        Press("Sign in");
        Loop.Step(0.5);
        // While the answer is outstanding, the other ways in are locked, so two sign-ins can't run
        // at once.
        Assert.False(FindButton("Play as a guest")!.CanBePressed);
        pass.Cancel();
        Loop.Step(0.5);
        Assert.True(onboarding.IsCanceled);
        Assert.Empty(Seen<OnboardingView>());

        // The first token is already cancelled, so this page gets one that never is.
        var next = new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), default);
        Loop.Step(0.5);
        Assert.Single(Seen<OnboardingView>());
        Network.LetGo();
        Loop.Step(1);
        // The late answer signs the user in, and the new page notices and goes. Its task stays
        // open because further steps follow.
        Assert.Empty(Seen<OnboardingView>());
        Assert.False(next.IsCompleted);
    }

    [Fact]
    public void Leaving_before_the_consent_makes_no_guest()
    {
        var onboarding = Onboard();
        Press("Play as a guest");
        Loop.Step(1);
        // Cancelling must also close the page that asks for consent, not just the one below it.
        pass.Cancel();
        Loop.Step(1);
        Assert.True(onboarding.IsCanceled);
        Assert.DoesNotContain(Seen<Screen>(), screen => screen is WholeScreen or ModalScreen);
        Assert.Single(Network.Requests, line => line.Contains("guest_signup"));
    }

    /// <summary>
    /// Here blanks around the address are cut off before it is sent, with the at sign escaped as
    /// %40, while the field keeps what was typed. The form for a new account refuses such an
    /// address instead.
    /// </summary>
    [Fact]
    public void A_letter_for_a_new_password_goes_to_the_address_without_its_blanks()
    {
        Onboard();
        Type(" a@b.org ", "");
        Press("Forgot your password?");
        Loop.Step(1);
        Network.Held = "request-password-reset";
        Press("Send the e-mail");
        Loop.Step(0.1);
        Press("Send the e-mail");
        Loop.Step(0.5);
        Assert.Equal(2, Network.Requests.Count(line => line.EndsWith("/request-password-reset/a%40b.org")));
        Network.LetGo();
        Loop.Step(1);
        // This backend sends no letters, which a dialog says.
        Press("OK");
        Loop.Step(1);
        Escape();
        Assert.Equal(" a@b.org ", Seen<TextField>().First().Text);
        // The code for a new password must not get into the log, in whatever case its name is
        // written.
        Assert.DoesNotContain(Logged, line => line.Contains("resetCode", StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>
    /// Without the flag, one link covers both documents; with it, each has its own.
    /// </summary>
    [Theory]
    [InlineData(false, "I agree to the <link=TermsOfUse><color=#F2B84BFF>terms of use and privacy policy</color></link>")]
    [InlineData(
        true,
        "I agree to the <link=TermsOfUse><color=#F2B84BFF>terms of use</color></link> and the "
        + "<link=PrivacyPolicy><color=#F2B84BFF>privacy policy</color></link>")]
    public void The_consent_names_each_document_that_there_is(bool isInternational, string text)
    {
        if (isInternational)
            FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.InternationalLegal]);
        Assert.Equal(text, LegalConsent.Text());
        // The ID of a link is the name of a choice, which Find turns back into that choice. "1" is
        // no such name and gives the terms of use.
        Assert.Equal(LegalFlow.LegalChoice.PrivacyPolicy, LegalConsent.Find("PrivacyPolicy"));
        Assert.Equal(LegalFlow.LegalChoice.TermsOfUse, LegalConsent.Find("1"));
    }

    /// <summary>Shows the first page to a user who isn't signed in.</summary>
    private Task<Result> Onboard()
    {
        // Signs out whoever is there but leaves a guest's credentials, so after BecomeGuest the
        // page offers to play on. The returned task is usually still running, and reading its
        // Result too early would block the test.
        Run(Users.TryLogout());
        var onboarding = new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), pass.Token);
        Loop.Step(1);
        return onboarding;
    }

    private void BecomeGuest() => Run(Users.GuestRegister(default));

    /// <summary>
    /// Uses a client of its own, so the account exists on the backend while nobody is signed in on
    /// this device. Its password is "right".
    /// </summary>
    private void SignUpElsewhere(string address) =>
        Run(Network.App().Call(AuthApi.AuthSignup.With(Form(address, "right").Convert())));

    /// <summary>
    /// Sets the texts directly instead of sending keys. It relies on the address being the first
    /// field on the page and the password the second.
    /// </summary>
    private void Type(string email, string password)
    {
        var fields = Seen<TextField>().ToList();
        (fields[0].Text, fields[1].Text) = (email, password);
    }
}
