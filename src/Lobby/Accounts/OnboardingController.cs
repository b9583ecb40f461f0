using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Signs the user in, and asks for what the account still lacks, such as a name, before the app goes on.</summary>
public sealed partial class OnboardingController(AppPass app)
{
    /// <summary>
    /// The address that the user has typed. It is kept while the user looks at the other ways into an account. At first, it is the last one that the
    /// user has left unconfirmed. If that is mistyped, the account opens only with the mistake.
    /// </summary>
    private string email = app.Preferences.Get(Unconfirmed(app), "");

    public enum Result
    {
        LoggedIn,

        /// <summary>Signed in with a new account, which may be a guest's.</summary>
        Registered,
        Quit,
        Failed,
    }

    private RegisterFlow RegisterFlow => new(app);

    /// <summary>The preference that is set once a user of this server was signed in on this device, with an account.</summary>
    internal static string HasSignedIn(AppPass app) => StorageManager.KeyOf("has_signed_in", app.Backend.Server);

    private static string Unconfirmed(AppPass app) => StorageManager.KeyOf("unconfirmed_address", app.Backend.Server);

    /// <summary>Returns at once if a guest is signed in, or a user whose account is complete.</summary>
    public async Task<Result> Execute(Data data, CancellationToken ct)
    {
        if (data.Referral is null && app.Preferences.Has(HasSignedIn(app)))
            data = data with { LoginTitle = $"view.login.label.title_{(app.Users.MustSignInAgain ? "ended" : "again")}".Localise() };
        var result = await SignIn(data, ct);
        if (app.Users.UserProfile is { IsGuest: false })
        {
            app.Preferences.Set(HasSignedIn(app), 1);
            app.Preferences.Remove(Unconfirmed(app));
        }
        return result;
    }

    private async Task<Result> SignIn(Data data, CancellationToken ct)
    {
        if (app.Users.UserProfile is { IsGuest: true } or { DisplayName: not null, UserFlags.Activated: true })
            return Result.LoggedIn;
        app.Screens.OpenBackground().SetDefaultBackground();
        RegisterFlow.ForgetRefused();
        await using var curtain = await Curtain.Draw(app.Screens, ct);
        try
        {
            while (!ct.IsCancellationRequested)
            {
                var result = await LoginOrRegisterFlow(data, ct);
                if (result is Result.Quit)
                    return Result.Quit;
                if (result is null || app.Users.UserProfile is not { } user)
                    continue;
                if (user.IsGuest || await SetUp(user, isNew: result is Result.Registered, ct))
                    return result.Value;
                await app.Users.TryLogout();
            }
            return Result.Failed;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await app.Users.TryLogout();
            Dialog.ShowException(error, ct).Forget();
            AppManager.LogException(error);
            return Result.Failed;
        }
        finally
        {
            RegisterFlow.ForgetRefused();
        }
    }

    /// <summary>Shows a page that only signs in. Answers whether the user has signed in.</summary>
    public async Task<bool> LoginOnly(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new LoginView { Form = { CanResetPassword = app.Host.SendsLetters } }, ct);
        var (loggedIn, cancel) = (false, false);
        while (!loggedIn && !cancel)
        {
            await AsyncFlow.Branch()
                .AddBranch(page.Form.PressLogin, async (credentials, _) => loggedIn = await Login(page, credentials, ct))
                .AddBranch(page.PressCancel, () => cancel = true)
                .On(page.Form.PressForgotPassword, token => ResetPassword(page, token))
                .Await(ct);
        }
        return loggedIn;
    }

    /// <summary>Asks for what a full account still lacks. False if the user has turned back, or was signed out.</summary>
    private async Task<bool> SetUp(UserProfileData user, bool isNew, CancellationToken ct)
    {
        var isComplete = false;
        await AsyncFlow.Branch()
            .AddBranch(end => Complete(user, isNew, end), complete => isComplete = complete)
            // The user may be signed out meanwhile. If a dialog says so, the user reads it first.
            .AddBranch(end => AsyncUtil.WaitUntil(end, () => !app.Users.LoggedIn && !Dialog.IsShowingDialog))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return isComplete;
    }

    private async Task<bool> Complete(UserProfileData user, bool isNew, CancellationToken ct)
    {
        var wasActivated = user.UserFlags.Activated;
        if (!wasActivated && !(await new EmailValidationController(app).Execute(ct)).Validated)
        {
            email = app.Users.UserProfile?.Email ?? email;
            app.Preferences.Set(Unconfirmed(app), email);
            return false;
        }
        // A user who has a name already only had to confirm the address, because the host has added letters since.
        var setAvatar = isNew || (!wasActivated && user.DisplayName is null);
        return (await new ProfileSetupController(app, isGuest: false, setAvatar).Execute(ct)).Complete;
    }

    /// <summary>Shows the ways into an account, and follows the one that the user chooses. Null if that brought no account.</summary>
    private async Task<Result?> LoginOrRegisterFlow(Data data, CancellationToken ct)
    {
        // The user is signed in already, but the account isn't complete yet.
        if (app.Users.LoggedIn)
            return Result.LoggedIn;
        Result? result = null;
        Func<Task<Result?>>? next = null;
        var hasGuest = app.Users.GuestUserCredentials is not null;
        await using (var page = await app.Screens.Open(
            () => new OnboardingView
            {
                Form = { Email = email, CanResetPassword = app.Host.SendsLetters },
                KnowsGuest = hasGuest,
            }.Showing(data),
            ct,
            page => page.SetServer(app.Servers.Chosen, app.Servers.Former)))
        {
            page.LeaveServer.Clicked += app.Servers.Leave;
            while (result is null && next is null)
            {
                await AsyncFlow.Branch()
                    .AddBranch(page.Form.PressLogin, async (credentials, _) => result = await Login(page, credentials, ct) ? Result.LoggedIn : null)
                    .AddBranch(page.RegisterPressed, () => next = () => Register(data.Referral, ct))
                    .If(data.AllowGuest, ways => ways.AddBranch(page.GuestPressed, PlayAsGuest))
                    .If(data.CanQuit, ways => ways.AddBranch(page.QuitPressed, () => result = Result.Quit))
                    // The answer to an earlier sign-in may come only now.
                    .AddBranch(SignedIn, () => result = Result.LoggedIn)
                    .On(page.Form.PressForgotPassword, token => ResetPassword(page, token))
                    .On(page.ReturnToServer.Select, ReturnToServer)
                    .Await(ct);
            }
            email = page.Form.Email;

            async Task PlayAsGuest(CancellationToken token)
            {
                var isKnown = false;
                if (!await page.Do(LoginGuest, ct))
                    return;
                if (!isKnown)
                    next = async () => await RegisterFlow.ExecuteGuest(ct) ? Result.Registered : null;
                else if (app.Users.LoggedIn)
                    result = Result.LoggedIn;

                async Task LoginGuest()
                {
                    if (await app.Users.FindGuest())
                        await SignIn(async () => isKnown = await app.Users.LoginKnownGuest(CancellationToken.None));
                }
            }
        }
        return next is null ? result : await next();
    }

    private async Task ReturnToServer(CancellationToken ct)
    {
        if (await Busy.Cover(end => app.Servers.Join(ServerChoice.Read(app.Servers.Former), end), ct) != JoinOutcome.Joined)
            await Dialog.ShowMessage("view.login.fail.title".Localise(), "view.login.fail.server".Localise(), ct);
    }

    private Task SignedIn(CancellationToken ct) =>
        NextEvent.Raised(heard => app.Users.OnProfileUpdated += heard, heard => app.Users.OnProfileUpdated -= heard, ct);

    /// <summary>Answers whether the user is signed in. A failure is shown in a dialog, and the page keeps what was typed.</summary>
    private async Task<bool> Login(ILoginScreen page, UserCredentialsData? credentials, CancellationToken ct)
    {
        if (credentials is null)
        {
            await Dialog.Tell("view.login.error.required_fields", ct);
        }
        else if (await page.Do(() => SignIn(() => app.Users.Login(credentials, CancellationToken.None)), ct))
        {
            if (app.Users.LoggedIn)
                return true;
            page.Form.SetCredentialsErrorMode(true);
            await Dialog.Tell("view.login.fail", ct);
        }
        page.Form.BeginAgain();
        return false;
    }

    /// <summary>Signs in. This is finished even if the user leaves the page.</summary>
    private async Task SignIn(Func<Task> login)
    {
        await AppManager.Refresh(app);
        await app.Users.TryLogout();
        try
        {
            await login();
        }
        catch (Exception error)
        {
            AppManager.LogException(error);
            await app.Users.TryLogout();
            throw;
        }
    }

    private async Task<Result?> Register(UserProfilePublicData? referral, CancellationToken ct)
    {
        var result = await RegisterFlow.ExecuteFriendReferral(referral, ct);
        RegisterFlow.ConvertGuestAnalytics(result, nameof(OnboardingController));
        return result.Cancelled ? null : Result.Registered;
    }

    private Task ResetPassword(ILoginScreen page, CancellationToken ct) => new ForgotPasswordController(app, page.Form.Email).Execute(ct);
}
