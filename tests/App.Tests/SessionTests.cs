/*
 * Takes a UserManager through sign-ins, sign-outs, upgrades and restarts, and checks who is signed
 * in, which files the folder holds and which requests went out. Restart builds a new client and
 * manager over the same folder, so a new manager knows the past just from its files and the
 * backend. Tests set fields of the network, such as Lost or Held, before a call, then pass the
 * call's task to Run, which also waits until the files are saved. Some calls throw on failure,
 * such as Login; others return the exception, such as Logout and Register.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Tests;

/// <summary>Users on one device, with a real backend.</summary>
public sealed class SessionTests : LoopTest
{
    private const string Ada = "ada@example.org";

    /// <summary>
    /// Stands for the device. It stays the same through Restart, and each test gets its own because
    /// xUnit makes a new instance of the class per test.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory("session-").FullName;
    /// <summary>
    /// The way to the backend. Restart makes its client from the current value, so a test that
    /// wants another server has to replace this before it restarts.
    /// </summary>
    private Network network = new();
    private ApiClient client = null!;
    private UserManager users = null!;

    public SessionTests()
    {
        // The flags are static, so a test that turned the guest login off would otherwise change
        // the outcome of the next one.
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.GuestAutoLogin]);
        Restart();
    }

    /// <summary>The analytics events and the requests, in their order.</summary>
    private IEnumerable<string> Steps => Logged
        .Where(line => line.StartsWith("[ZOR-ANALYTICS]") || line.StartsWith("[ServiceInvoker]"))
        .Select(line => line.Split(' ')[^1].Trim('\'').Split("/v1")[^1]);

    /// <summary>
    /// The names are sorted because the file system promises no order. The pattern leaves out
    /// encryption.json, which lies in the same folder.
    /// </summary>
    private string[] Files => [.. Directory.GetFiles(folder, "*.dat").Select(file => Path.GetFileName(file)!).Order()];

    /// <summary>
    /// Reads the file anew, so it shows what the next start would find and not what the manager has
    /// in memory. The file has to exist.
    /// </summary>
    private UserCredentialsData Stored => new UserPersistence(folder, UserPersistence.UserFile).Load()!;

    [Fact]
    public void A_user_who_has_registered_is_signed_in_at_each_start_until_they_sign_out()
    {
        Run(users.GuestRegister(default));
        var guest = users.UserProfile!.UserId;
        // Drops the lines of the guest's sign-up, so that Steps begins with the registration.
        Logged.Clear();

        Register();
        // The order matters: the account is created first, then the guest is signed out, and then
        // the new user signs in. The push token is sent before the start is reported, and the
        // legal texts are signed last. Steps keeps the end of a log line, so a path ending in
        // "/v1/user/me" becomes "/user/me", while "value=yes" stays whole.
        Assert.Equal(
            [
                "/auth/signup", "step=create_account", "value=yes", "/auth/logout", "", "/auth/login_oauth2", "method=proprietary",
                "/user/me", "/user/{userId}/preferences", "/deeplink/construct", "/message/token", "/app/{userId}/started",
                "/legal/{userId}/signEula", "/legal/{userId}/signPrivacy",
            ],
            Steps);
        Assert.Equal((Ada, false), (users.UserProfile!.Email, users.UserProfile.IsGuest));
        Assert.Contains($"app_link=app:friend_referral/user_hash={users.UserProfile.UserHash}-", users.LoggedInUserFriendReferralLink);
        Assert.Equal(("", ""), (Stored.UserName, Stored.Password));

        // The new manager gets no credentials from the test, so Initialize has to sign the user in
        // with what the folder holds.
        Restart();
        Run(users.Initialize(default));
        Assert.Equal(Ada, users.UserProfile!.Email);

        Assert.Null(Run(users.Logout()));
        Assert.Equal((false, null, null), (users.LoggedIn, users.UserPreferences, users.LoggedInUserFriendReferralLink));
        Assert.Equal((null, null), (client.Configuration.AccessToken, client.Configuration.RefreshToken));
        // Signing out deletes the file of the registered user but leaves the guest's, which is why
        // LoginGuest below gets the same account as at the start.
        Assert.Equal(["guest_user.dat"], Files);

        Run(users.LoginGuest(default));
        Assert.Equal(guest, users.UserProfile!.UserId);
    }

    [Fact]
    public void A_wrong_password_is_no_failure_but_a_lost_reply_and_refused_tokens_are()
    {
        Register();
        Run(users.Logout());
        network.Requests.Clear();
        // An empty password is turned down before anything is sent, as the empty list of requests
        // shows.
        Assert.Throws<ArgumentException>(() => Run(users.Login(new(Ada, ""), default)));
        Assert.Empty(network.Requests);

        // Login ends without an exception here, so a caller has to look at LoggedIn to learn that
        // the password was wrong.
        Run(users.Login(new(Ada, "wrong"), default));
        Assert.False(users.LoggedIn);
        network.Lost = "POST /auth/login_oauth2";
        Assert.Throws<HttpRequestException>(() => Run(users.Login(new(Ada, "pw"), default)));
        // Tokens without a name and password take another way than a wrong password: their refusal
        // is thrown, with the code 401.
        Assert.Equal(401, Assert.Throws<ApiException>(() => Run(users.Login(new(null, null, "old", "old"), default))).ErrorCode);
        Assert.False(users.LoggedIn);

        network.Lost = null;
        Run(users.Login(new(Ada, "pw"), default));
        Assert.True(users.LoggedIn);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_saved_guest_is_signed_in_at_the_start_if_the_flag_is_on_or_the_tokens_were_renewed(bool guestLogin)
    {
        Run(users.GuestRegister(default));
        Assert.Equal(["guest_user.dat"], Files);
        // With the flag off, the guest's file is still there but Initialize leaves it alone, so
        // LoggedIn equals guestLogin.
        FeatureFlags.SetEnabledFlags(guestLogin ? [FeatureFlagsConstants.GuestAutoLogin] : []);
        Restart();
        Run(users.Initialize(default));
        Assert.Equal(guestLogin, users.LoggedIn);

        // Brings both cases to the same state, since with the flag off nobody is signed in yet.
        Run(users.LoginGuest(default));
        var before = users.GuestUserCredentials!.AccessToken;
        // Two hours, 7200 seconds, are enough for the access token to expire, so the next request
        // has to renew it first.
        network.Time.Advance(2 * 3600);
        Run(users.UpdateProfile());
        // The renewed token must reach the file as well, or the next start would still use the old
        // one.
        Assert.NotEqual(before, new UserPersistence(folder, UserPersistence.GuestUserFile).Load()!.AccessToken);
        Restart();
        // With guestLogin false this start succeeds where the first one did not. The flag is still
        // off, so the renewal has made the difference.
        Run(users.Initialize(default));
        Assert.True(users.UserProfile!.IsGuest);
    }

    [Fact]
    public void A_guest_who_signs_up_keeps_the_account_and_the_device_forgets_the_guest()
    {
        Run(users.GuestRegister(default));
        var id = users.UserProfile!.UserId;
        Run(users.Logout());

        // Nobody is signed in at this point, so the upgrade has to work from the saved guest. The
        // equal id shows that the account was converted and not created anew.
        Run(users.UpgradeGuestUser(new(Ada, "pw", MarketingMails: false, Referral: null), default));
        Assert.Equal((id, Ada, false), (users.UserProfile!.UserId, users.UserProfile.Email, users.UserProfile.IsGuest));
        Assert.Equal(["user.dat"], Files);
        Assert.Null(users.GuestUserCredentials);
    }

    [Fact]
    public void A_guest_is_still_there_after_visits_to_other_servers_at_the_same_address()
    {
        // Four backends with separate accounts. The first is the one the constructor has already
        // used.
        var homes = new[] { network, new Network(), new Network(), new Network() };
        var guests = new string?[homes.Length];
        // The order covers a return after one other server (0, 1, 0), two visits in a row (3, 3)
        // and a return after several others (the last 1 and 0).
        foreach (var home in new[] { 0, 1, 0, 2, 3, 3, 1, 0 })
        {
            Visit(home);
            Run(users.LoginGuest(default));
            // The first visit to a server notes the guest's hash and compares it with itself.
            // Later visits compare with the noted one: the third visit, to server 0, must find the
            // guest of the first.
            Assert.Equal(guests[home] ??= users.UserProfile!.UserHash, users.UserProfile!.UserHash);
        }
        // Without this, one guest carried from server to server would pass the loop.
        Assert.Distinct(guests);

        // Registering opens the same guest's account, and the device keeps nothing that opens it, too.
        Visit(1);
        Run(users.UpgradeGuestUser(new(Ada, "pw", MarketingMails: false, Referral: null), default));
        Assert.Equal((guests[1], Ada), (users.UserProfile!.UserHash, users.UserProfile.Email));
        Run(users.Logout());
        // The upgrade has removed the guest of server 1, so there is none to sign in, and no new
        // one is created either.
        Assert.False(Run(users.LoginKnownGuest(default)));
        Visit(0);
        Assert.True(users.HasGuest);
        Run(users.LoginGuest(default));
        Assert.Equal(guests[0], users.UserProfile!.UserHash);

        // The network has to change before Restart, which takes its client from it. Initialize
        // then signs in whoever is saved for that server.
        void Visit(int home)
        {
            network = homes[home];
            Restart();
            Run(users.Initialize(default));
        }
    }

    /// <summary>Version 1.3 has the guest of one other server in a second file. The user may change from one version to the other and back.</summary>
    [Fact]
    public void An_older_app_finds_the_guest_of_the_last_server_in_a_second_file_and_leaves_it_there()
    {
        var (file, second) = (Path.Combine(folder, "guest_user.dat"), Path.Combine(folder, "refused_guest.dat"));
        Run(users.GuestRegister(default));
        var (guest, token) = (users.UserProfile!.UserId, users.GuestUserCredentials!.RefreshToken);
        // Leaves the folder as the older version would, with the guest in the second file and
        // nothing in the first.
        File.Move(file, second);
        // Nothing can be written in its place, as on a full disk.
        var obstacle = Directory.CreateDirectory(file + ".new");
        Start();
        // The guest could not be copied, so the second file has to stay, as it is the last trace
        // of the account.
        Assert.Equal(["refused_guest.dat"], Files);
        obstacle.Delete();
        Start();
        // Now the copy succeeds, and the second file remains for a return to the older version.
        Assert.Equal(["guest_user.dat", "refused_guest.dat"], Files);

        // Shows that the copy is enough by itself: the guest signs in without the second file, and
        // it is not written again.
        File.Delete(second);
        Start();
        Run(users.LoginGuest(default));
        Assert.Equal(guest, users.UserProfile!.UserId);
        Assert.Equal(["guest_user.dat"], Files);

        network = new();
        Start();
        Run(users.LoginGuest(default));
        // At a new server the first file is needed for the new guest, so the earlier one moves to
        // the second file with its refresh token unchanged.
        Assert.Equal(token, new UserPersistence(folder, "refused_guest.dat").Load()!.RefreshToken);

        void Start()
        {
            Restart();
            Run(users.Initialize(default));
        }
    }

    [Fact]
    public void A_new_password_keeps_its_user_signed_in_and_is_not_stored()
    {
        Register();
        // ChangePassword returns the backend's refusal and does not throw it.
        Assert.IsType<ApiException>(Run(users.ChangePassword("wrong", "new", "new", default)));
        var before = Stored.RefreshToken;
        Assert.Null(Run(users.ChangePassword("pw", "new", "new", default)));
        // A different refresh token shows that the change has led to a new session and that its
        // tokens were saved.
        Assert.NotEqual(before, Stored.RefreshToken);
        Assert.Equal(("", "", Ada), (Stored.UserName, Stored.Password, users.UserProfile!.Email));

        // The new password counts, even if the sign-in with it fails.
        network.Refused = "POST /auth/login_oauth2";
        Assert.Null(Run(users.ChangePassword("new", "newer", "newer", default)));
        Assert.True(users.LoggedIn);
    }

    [Fact]
    public void Preferences_that_could_not_be_saved_are_undone_and_no_user_gets_those_of_another()
    {
        Register();
        network.Requests.Clear();
        // Person asks for marketing mails, so the newsletter is on already and there is nothing to
        // send.
        Assert.Null(Run(users.SubscribeToNewsletter(true)));
        Assert.Empty(network.Requests);

        network.Lost = "PUT";
        Assert.NotNull(Run(users.SubscribeToNewsletter(false)));
        // The lost change is taken back, so the app shows what the backend still has.
        Assert.Equal([Marketing.Email], users.UserPreferences!.EnabledMarketing);
        network.Lost = null;
        Assert.Null(Run(users.SubscribeToNewsletter(false)));
        Assert.Null(Run(users.SubscribeToNewsletter(false)));
        Assert.Equal(2, network.Requests.Count);

        // The answer to an earlier reading of the preferences comes late.
        network.Held = "/preferences";
        var before = users.UpdateProfile();
        // Setting Held to null lets later requests through, while replies already held wait for
        // LetGo. The change below therefore overtakes the reading.
        network.Held = null;
        Assert.Null(Run(users.SubscribeToNewsletter(true)));
        network.LetGo();
        Run(before);
        // The late answer still says that the newsletter is off. It must not replace the newer
        // choice.
        Assert.Equal([Marketing.Email], users.UserPreferences!.EnabledMarketing);

        network.Lost = "/preferences";
        Run(users.GuestRegister(default));
        Assert.True(users.UserProfile!.IsGuest);
        // The guest is signed in although the preferences could not be read. They must be null
        // then, or the guest would see Ada's.
        Assert.Null(users.UserPreferences);
    }

    [Fact]
    public void Answers_for_a_session_that_has_ended_change_nothing()
    {
        Register();
        network.Held = "GET /user/me";
        var reading = users.UpdateProfile();
        Run(users.Logout());
        network.LetGo();
        // A reading that the sign-out has overtaken counts as no failure, and its profile is
        // dropped.
        Assert.Null(Run(reading));
        Assert.False(users.LoggedIn);

        Run(users.Login(new(Ada, "pw"), default));
        network.Time.Advance(2 * 3600);
        // The token has expired, so the reading waits for a new one, and the sign-out happens
        // during that wait.
        network.Held = "POST /auth/jwt/refresh";
        reading = users.UpdateProfile();
        Run(users.Logout());
        network.LetGo();
        Run(reading);
        // Saving the renewed tokens after the sign-out would bring back user.dat and sign the user
        // in at the next start.
        Assert.Empty(Files);

        // Requests that wait for a new token, such as a sign-out, aren't sent with the next user's token.
        Run(users.Login(new(Ada, "pw"), default));
        network.Time.Advance(2 * 3600);
        network.Held = "POST /auth/jwt/refresh";
        reading = users.UpdateProfile();
        Run(users.Logout());
        Run(users.Login(new(Ada, "pw"), default));
        network.LetGo();
        Run(reading);
        // Succeeds just if the new session is still valid. A delayed sign-out sent with the new
        // token would have ended it.
        Assert.Null(Run(users.UpdateProfile()));
        Run(users.Logout());

        // The guest's sign-up is slow, and the user signs in to another account meanwhile.
        network.Held = "POST /auth/guest_signup";
        var guest = users.GuestRegister(default);
        Run(users.Login(new(Ada, "pw"), default));
        network.LetGo();
        // The caller learns that the sign-up was overtaken, yet the guest's account exists and is
        // kept in guest_user.dat for later.
        Assert.Throws<OperationCanceledException>(() => Run(guest));
        Assert.Equal(Ada, users.UserProfile!.Email);
        Assert.Equal(["guest_user.dat", "user.dat"], Files);
    }

    [Fact]
    public void A_sign_in_that_fails_halfway_does_not_leave_the_last_user_signed_in()
    {
        Run(users.GuestRegister(default));
        network.Lost = "GET /user/me";
        // The account exists now, but the user isn't signed in.
        Assert.Null(Run(users.Register(Person(Ada), default)));
        // Neither the guest from before nor the new user counts as signed in, since the profile
        // was not read.
        Assert.False(users.LoggedIn);

        network.Lost = null;
        // Gets no credentials: the manager still knows those of the sign-in that broke off.
        Assert.Null(Run(users.LoginAgain()));
        Assert.Equal(Ada, users.UserProfile!.Email);
    }

    [Fact]
    public void A_sign_in_waits_for_the_last_listener_and_logs_the_failures_of_the_others()
    {
        // Throws at once, before the second listener is called, so this also shows that one
        // failure does not keep the others from being told.
        users.OnUserUpdated += _ => throw new InvalidOperationException("first");
        users.OnUserUpdated += async ct =>
        {
            await Clock.Delay(1, ct);
            Told.Add($"{users.LoggedIn}");
        };
        Run(users.GuestRegister(default));
        // The second listener takes a second before it notes anything. The entry is there when
        // GuestRegister ends, so the sign-in has waited, and LoggedIn was already true when the
        // listener looked.
        Assert.Equal(["True"], Told);
        Assert.Contains(Logged, line => line.Contains("first"));
    }

    [Theory]
    [InlineData(true, "token", true)]
    [InlineData(true, null, false)]
    [InlineData(false, null, true)]
    public void Without_its_push_token_a_sign_in_fails_unless_there_is_no_push(bool available, string? token, bool works)
    {
        // Push without a token, as with (true, null), makes the sign-in fail. With (false, null)
        // the missing token is expected, and the sign-in goes on.
        users.PushTokens = new PushTokenService(client, new Device(available, token));
        var failure = Record.Exception(() => Run(users.Login(Guest(), default)));
        Assert.Equal(works, failure is null);
        // The start is reported after the push token, so a failure there keeps "/started" from
        // being sent.
        Assert.Equal(works, network.Requests.Any(request => request.EndsWith("/started")));
        // Holds in the failed case too: the user is in place before the push token is dealt with.
        Assert.True(users.LoggedIn);
    }

    [Fact]
    public void A_user_whom_a_lost_connection_has_kept_out_is_signed_in_later_but_not_after_a_sign_out()
    {
        Run(users.GuestRegister(default));
        Restart();
        // Every path contains a slash, so no request gets through.
        network.Lost = "/";
        Run(users.Initialize(default));
        // Neither Initialize nor KeepSignedIn throws when the network is down. The user remains to
        // be signed in later.
        Run(users.KeepSignedIn(default));
        Assert.False(users.LoggedIn);
        network.Lost = null;
        Run(users.KeepSignedIn(default));
        Assert.True(users.UserProfile!.IsGuest);

        Run(users.Logout());
        // The guest's file outlasts a sign-out, so KeepSignedIn must go by the user's decision and
        // not by whether the file exists.
        Run(users.KeepSignedIn(default));
        Assert.False(users.LoggedIn);

        // A new sign-in that breaks off is completed again.
        network.Lost = "GET /user/me";
        // LoginGuest throws, but the wish to be signed in stands, unlike after Logout, and
        // KeepSignedIn finishes the work.
        Assert.Throws<HttpRequestException>(() => Run(users.LoginGuest(default)));
        network.Lost = null;
        Run(users.KeepSignedIn(default));
        Assert.True(users.LoggedIn);
    }

    [Fact]
    public void The_app_does_not_sign_in_the_last_user_while_a_guest_signs_up()
    {
        Register();
        Restart();
        // Leaves Ada's sign-in pending, so that KeepSignedIn has something to do while the guest
        // signs up.
        network.Lost = "/";
        Run(users.Initialize(default));
        network.Lost = null;
        network.Held = "POST /auth/guest_signup";
        var guest = users.GuestRegister(default);
        var byItself = users.KeepSignedIn(default);
        // Gives KeepSignedIn time to sign Ada in, if it were to do so, while the guest's reply is
        // held.
        Loop.Step(1);
        network.LetGo();
        Run(Task.WhenAll(guest, byItself));
        Assert.True(users.UserProfile!.IsGuest);
    }

    [Theory]
    [InlineData("/message/token")]
    [InlineData("/preferences")]
    [InlineData("/deeplink")]
    public void A_sign_in_that_a_lost_reply_has_broken_off_is_completed_later(string lost)
    {
        users.OnUserUpdated += _ =>
        {
            Told.Add("updated");
            return Task.CompletedTask;
        };
        network.Lost = lost;
        Assert.Throws<HttpRequestException>(() => Run(users.Login(Guest(), default)));
        // Listeners are told once the sign-in is complete, so a broken one must not reach them.
        Assert.Empty(Told);
        network.Lost = null;
        Run(users.KeepSignedIn(default));
        // The second call finds nothing left to do. If it repeated the sign-in, "updated" and
        // "/started" would both appear twice.
        Run(users.KeepSignedIn(default));
        Assert.Equal(["updated"], Told);
        Assert.NotNull(users.UserPreferences);
        Assert.Single(network.Requests, request => request.EndsWith("/started"));
    }

    [Fact]
    public void Changing_the_password_on_one_device_signs_the_user_out_on_the_others()
    {
        Run(users.Initialize(default));
        Register();
        // A folder of its own makes this another device, while the network and so the account are
        // the same.
        var elsewhere = new UserManager(network.App(), Directory.CreateTempSubdirectory("session-").FullName);
        Run(elsewhere.Login(new(Ada, "pw"), default));
        Assert.Null(Run(elsewhere.ChangePassword("pw", "new", "new", default)));
        // The first device notices at its next request: the refused tokens are returned as a
        // failure and also end the session there.
        Assert.Equal(401, Assert.IsType<ApiException>(Run(users.UpdateProfile())).ErrorCode);
        Assert.Equal((false, true), (users.LoggedIn, elsewhere.LoggedIn));
    }

    [Fact]
    public void A_guest_who_signs_out_during_the_upgrade_stays_signed_out()
    {
        Run(users.GuestRegister(default));
        network.Held = "POST /auth/upgrade_guest";
        var upgrade = users.UpgradeGuestUser(new(Ada, "pw", false, null), default);
        Run(users.Logout());
        network.LetGo();
        Run(upgrade);
        Assert.False(users.LoggedIn);
        // The upgrade has succeeded at the backend, but its late answer may save neither the guest
        // nor the full account.
        Assert.Empty(Files);
    }

    [Fact]
    public void A_late_answer_to_a_new_password_or_account_does_not_undo_a_newer_sign_in_or_sign_out()
    {
        Register();
        network.Held = "POST /auth/update-password";
        var change = users.ChangePassword("pw", "new", "new", default);
        network.Held = null;
        Run(users.Logout());
        network.LetGo();
        // Tells the caller that the outcome was overtaken. The backend has changed the password
        // all the same, which is why the sign-in below uses "new".
        Assert.IsType<OperationCanceledException>(Run(change));
        Assert.False(users.LoggedIn);

        network.Held = "POST /auth/signup";
        var registered = users.Register(Person("eve@example.org"), default);
        network.Held = null;
        Run(users.Login(new(Ada, "new"), default));
        network.LetGo();
        Assert.IsType<OperationCanceledException>(Run(registered));
        Assert.Equal(Ada, users.UserProfile!.Email);
    }

    [Fact]
    public void A_guest_account_that_comes_late_replaces_no_other_user()
    {
        network.Held = "POST /auth/guest_signup";
        var late = users.GuestRegister(default);
        // Lets the first sign-up reach the network and be held before Held is cleared for the
        // second one.
        Loop.Step(0.1);
        network.Held = null;
        Run(users.GuestRegister(default));
        var guest = users.GuestUserCredentials;
        network.LetGo();
        Assert.Throws<OperationCanceledException>(() => Run(late));
        // The late account must replace the newer guest neither in memory nor in the file checked
        // next.
        Assert.Same(guest, users.GuestUserCredentials);
        Assert.Equal(guest!.RefreshToken, new UserPersistence(folder, UserPersistence.GuestUserFile).Load()!.RefreshToken);

        // Both answers are late, and the one to the registration comes last.
        Run(users.Logout());
        // Without a saved guest, the next GuestRegister starts from nothing.
        Run(users.ResetGuestData(default));
        // Matches both "/auth/guest_signup" and "/auth/signup", so that both replies are held.
        network.Held = "signup";
        late = users.GuestRegister(default);
        Loop.Step(0.1);
        var registered = users.Register(Person(Ada), default);
        network.LetGo();
        Assert.Null(Run(registered));
        Assert.Throws<OperationCanceledException>(() => Run(late));
        Assert.Equal(Ada, users.UserProfile!.Email);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_guest_has_the_new_address_although_the_answer_got_lost(bool tryAgain)
    {
        Register();
        Run(users.Logout());
        Run(users.GuestRegister(default));
        var guest = users.UserProfile!.UserId;

        // The address belongs to another account of the same person, so it can't be used.
        Assert.Throws<ApiException>(() => Run(users.UpgradeGuestUser(new(Ada, "pw", false, null), default)));
        Assert.Equal((guest, true), (users.UserProfile.UserId, users.UserProfile.IsGuest));

        // The backend carries these requests out, but the app does not get the answers. It
        // therefore still takes the user for a guest, though the account has changed.
        network.Unanswered = "POST /auth/";
        var upgrade = new GuestUpgradeData("eve@example.org", "pw", MarketingMails: false, Referral: null);
        Assert.Throws<HttpRequestException>(() => Run(users.UpgradeGuestUser(upgrade, default)));
        Assert.Equal((guest, true), (users.UserProfile.UserId, users.UserProfile.IsGuest));
        Assert.Equal(["guest_user.dat"], Files);

        // Whether the user tries again or not, the guest has become a full account.
        if (tryAgain)
        {
            // Narrower than before: other requests below "/auth/" are answered again, so the app
            // can sign in with the new address although the upgrade itself stays unanswered.
            network.Unanswered = "POST /auth/upgrade_guest";
            Run(users.UpgradeGuestUser(upgrade, default));
        }
        else
            Run(users.UpdateProfile());
        Assert.Equal((guest, "eve@example.org", false), (users.UserProfile.UserId, users.UserProfile.Email, users.UserProfile.IsGuest));
        Assert.Equal(["user.dat"], Files);
    }

    [Fact]
    public void A_picture_is_stored_and_taken_away()
    {
        Register();
        Assert.Null(Change());
        Assert.NotNull(users.UserProfile!.ProfileImage);
        network.Lost = "GET /user/me";
        // Taking the picture away works without reading the profile again. Storing one does not,
        // so the next line gets a failure from the same lost request.
        Assert.Null(Run(users.DeleteProfilePicture()));
        Assert.NotNull(Change());

        Exception? Change() => Loop.Await(users.ChangeProfilePicture(Picture.Draw(64, 64, _ => { })));
    }

    [Fact]
    public void The_backend_is_pinged_while_a_user_is_signed_in()
    {
        users.StartPingingServer();
        Assert.Contains("StartPingingServer called, but no user is logged in.", Logged);
        Register();
        network.Requests.Clear();
        users.StartPingingServer();
        // A second start must not add a second series of pings, which would double the count
        // below.
        users.StartPingingServer();
        Assert.Contains("StartPingingServer called, but already pinging server.", Logged);
        Loop.Step(31);
        Run(users.Logout());
        Loop.Step(60);
        // The 31 seconds bring three pings, and the 60 seconds after the sign-out add none.
        Assert.Equal(3, network.Requests.Count(request => request == "PUT /user/ping"));
    }

    [Fact]
    public void A_damaged_file_of_the_user_does_not_affect_the_guest()
    {
        Run(users.GuestRegister(default));
        File.WriteAllText(Path.Combine(folder, "user.dat"), "damaged!");
        Restart();
        Run(users.Initialize(default));
        // The unreadable user file is passed over, and the start goes on to the guest, as the flag
        // is on.
        Assert.True(users.UserProfile!.IsGuest);
    }

    [Theory]
    [InlineData("guest_user.dat")]
    [InlineData("encryption.json")]
    public void A_guest_whose_file_another_program_has_to_itself_stays_the_same(string file)
    {
        Run(users.GuestRegister(default));
        var guest = users.UserProfile!.UserId;
        Restart();
        // FileShare.None shuts out other readers for a while. The second case locks
        // encryption.json, without which the guest's file can't be read either.
        using (new FileStream(Path.Combine(folder, file), FileMode.Open, FileAccess.Read, FileShare.None))
        {
            Loop.Await(users.Initialize(default));
            Assert.False(users.LoggedIn);
            // A lock passes, so LoginGuest fails and creates no new guest, who would take the
            // place of the saved one.
            Assert.Throws<IOException>(() => Loop.Await(users.LoginGuest(default)));
        }
        Run(users.LoginGuest(default));
        Assert.Equal(guest, users.UserProfile!.UserId);
        Restart();
        Run(users.Initialize(default));
        Assert.Equal(guest, users.UserProfile!.UserId);
    }

    [Theory]
    [InlineData("guest_user.dat")]
    [InlineData("encryption.json")]
    public void A_guest_whose_file_belongs_to_another_user_of_the_device_comes_back_with_it(string file)
    {
        Run(users.GuestRegister(default));
        var guest = users.UserProfile!.UserId;
        Restart();
        using (new ClosedPath(Path.Combine(folder, file)))
        {
            Assert.IsType<UnauthorizedAccessException>(new StorageManager(folder).FindTrouble());
            // Denied access is not expected to pass soon, unlike a lock, so here the user gets a
            // new guest and can play.
            Run(users.LoginGuest(default));
            Assert.NotEqual(guest, users.UserProfile!.UserId);
        }
        Restart();
        Run(users.LoginGuest(default));
        // The guest from before is back, so the one in between has not overwritten the closed
        // file.
        Assert.Equal(guest, users.UserProfile!.UserId);
    }

    [Fact]
    public void A_guest_plays_in_peace_while_the_file_of_the_last_user_belongs_to_another_user_of_the_device()
    {
        Register();
        Restart();
        using (new ClosedPath(Path.Combine(folder, "user.dat")))
        {
            Run(users.Initialize(default));
            Run(users.LoginGuest(default));
            Logged.Clear();
            Run(users.KeepSignedIn(default));
            // KeepSignedIn may run often. With a guest signed in, it must neither try nor report
            // the closed file each time.
            Assert.Empty(Logged);
        }
        Restart();
        Run(users.Initialize(default));
        // Ada has precedence over the guest as soon as her file can be read.
        Assert.Equal(Ada, users.UserProfile!.Email);
    }

    /// <summary>Virus scanners look at files that have just been written.</summary>
    [Fact]
    public void A_guest_is_saved_as_soon_as_no_other_program_has_the_file_to_itself()
    {
        // Creates encryption.json, since the lock below opens a file that has to exist.
        EncryptionSecret.Load(Path.Combine(folder, "encryption.json"));
        // Run would wait for the save, which can't finish while the lock is held, so the loop is
        // used directly here.
        using (new FileStream(Path.Combine(folder, "encryption.json"), FileMode.Open, FileAccess.Read, FileShare.None))
            Loop.RunUntilEnd(users.GuestRegister(default));
        Assert.Empty(Files);
        // The lock is gone, and the save that was put off now completes by itself.
        Loop.Await(users.Saved);
        var guest = users.UserProfile!.UserId;
        Restart();
        Run(users.LoginGuest(default));
        Assert.Equal(guest, users.UserProfile!.UserId);
    }

    [Fact]
    public void A_user_whose_file_another_program_has_to_itself_is_signed_in_later_and_no_guest_in_their_place()
    {
        Run(users.GuestRegister(default));
        Register();
        Restart();
        using (new FileStream(Path.Combine(folder, "user.dat"), FileMode.Open, FileAccess.Read, FileShare.None))
            Loop.Await(users.Initialize(default));
        // A saved guest exists and the flag is on, yet nobody is signed in: the user's file is
        // there and just can't be read at the moment.
        Assert.False(users.LoggedIn);
        Run(users.KeepSignedIn(default));
        Assert.Equal(Ada, users.UserProfile!.Email);
    }

    [Fact]
    public void Who_signs_in_anew_is_saved_though_the_last_user_could_not_be_read()
    {
        Register();
        Restart();
        using (new FileStream(Path.Combine(folder, "user.dat"), FileMode.Open, FileAccess.Read, FileShare.None))
            Loop.Await(users.Initialize(default));
        Run(users.Login(new(Ada, "pw"), default));
        // The failed reading must not block later writing, or the next start would use outdated
        // tokens.
        Assert.Equal(client.Configuration.RefreshToken, Stored.RefreshToken);
    }

    [Fact]
    public void A_session_that_was_ended_while_the_app_was_closed_is_tried_only_once()
    {
        Register();
        Restart();
        var elsewhere = new UserManager(network.App(), Directory.CreateTempSubdirectory("session-").FullName);
        Run(elsewhere.Login(new(Ada, "pw"), default));
        Assert.Null(Run(elsewhere.ChangePassword("pw", "new", "new", default)));
        Run(users.Initialize(default));
        network.Requests.Clear();
        Run(users.KeepSignedIn(default));
        // Initialize has already learned that the tokens are refused and has deleted them, so
        // there is nothing left to try.
        Assert.Empty(network.Requests);
        Assert.Empty(Files);
    }

    /// <summary>The app ends and starts again.</summary>
    private void Restart()
    {
        // The network object stays, so accounts and sessions at the backend outlast the restart.
        client = network.App();
        users = new UserManager(client, folder)
        {
            PushTokens = new PushTokenService(client, new Device(true, "token")),
            SignLegal = async userId =>
            {
                await client.Call(LegalApi.LegalSignEula.With(userId));
                await client.Call(LegalApi.LegalSignPrivacy.With(userId));
            },
        };
        // The profile is read from this manager even after a later Restart has put another one
        // into the field.
        var manager = users;
        users.Reports = new AppServices(client, () => manager.UserProfile, () => "token");
    }

    private UserCredentialsData Guest()
    {
        // Signs up through a separate client, so the manager under test neither knows nor saves
        // this guest until it is given the tokens.
        var tokens = Run(network.App().Call(AuthApi.AuthGuestSignup));
        return new(null, null, tokens.AccessToken, tokens.RefreshToken);
    }

    private void Register() => Assert.Null(Run(users.Register(Person(Ada), default)));

    private static UserSignupData Person(string email) => new(email, "pw", "Ada", "", "", null, MarketingMails: true, Referral: null);

    private void Run(Task task)
    {
        try
        {
            Loop.RunUntilEnd(task, atMostSeconds: 60);
        }
        finally
        {
            // Files are written after the call itself has ended. Waiting here, even after a
            // failure, lets tests look at the folder right away.
            Loop.Await(users.Saved);
        }
    }

    private T Run<T>(Task<T> task)
    {
        // The cast selects the overload above; without it the method would call itself without
        // end. A failure is thrown there, so Result is read from a finished task.
        Run((Task)task);
        return task.Result;
    }

    private sealed record Device(bool PushMessagingAvailable, string? PushToken) : IPushDevice
    {
        /// <summary>
        /// Does nothing, so the token stays what the test has given.
        /// </summary>
        public Task UpdatePushToken() => Task.CompletedTask;
    }
}
