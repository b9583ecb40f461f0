using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Sees to it that somebody is signed in, with all that an account needs, before the app goes on.</summary>
public sealed partial class OnboardingController(AppPass app)
{
    /// <summary>Stands in the preferences once a user with an account was signed in on this device.</summary>
    private const string HasSignedIn = "has_signed_in";

    /// <summary>Typed for a sign-in, and still there after a look at the other ways in.</summary>
    private string email = "";

    public enum Result
    {
        LoggedIn,

        /// <summary>With an account that is new, be it a guest's.</summary>
        Registered,
        Quit,
        Failed,
    }

    private RegisterFlow RegisterFlow => new(app);

    /// <summary>Shows nothing to a guest, or to somebody whose account lacks nothing.</summary>
    public async Task<Result> Execute(Data data, CancellationToken ct)
    {
        if (data.Referral is null && app.Preferences.Has(HasSignedIn))
            data = data with { LoginTitle = "view.login.label.title_again".Localise() };
        var result = await SignIn(data, ct);
        if (app.Users.UserProfile is { IsGuest: false })
            app.Preferences.Set(HasSignedIn, 1);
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

    /// <summary>Offers nothing but to sign in. Answers whether somebody did.</summary>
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

    /// <summary>What a full account needs besides its password. False if the person has turned back, or isn't signed in any more.</summary>
    private async Task<bool> SetUp(UserProfileData user, bool isNew, CancellationToken ct)
    {
        var isComplete = false;
        await AsyncFlow.Branch()
            .AddBranch(end => Complete(user, isNew, end), complete => isComplete = complete)
            // Somebody has signed the user out elsewhere. If that is being said, it is read first.
            .AddBranch(end => AsyncUtil.WaitUntil(end, () => !app.Users.LoggedIn && !Dialog.IsShowingDialog))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return isComplete;
    }

    private async Task<bool> Complete(UserProfileData user, bool isNew, CancellationToken ct)
    {
        var wasActivated = user.UserFlags.Activated;
        if (!wasActivated && !(await new EmailValidationController(app).Execute(ct)).Validated)
            return false;
        return (await new ProfileSetupController(app, isGuest: false, setAvatar: isNew || !wasActivated).Execute(ct)).Complete;
    }

    /// <summary>Shows the ways in, and goes the one that is chosen. Null if it has led back here.</summary>
    private async Task<Result?> LoginOrRegisterFlow(Data data, CancellationToken ct)
    {
        // Whose account isn't complete yet goes on from there.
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
            ct))
        {
            while (result is null && next is null)
            {
                await AsyncFlow.Branch()
                    .AddBranch(page.Form.PressLogin, async (credentials, _) => result = await Login(page, credentials, ct) ? Result.LoggedIn : null)
                    .AddBranch(page.RegisterPressed, () => next = () => Register(data.Referral, ct))
                    .If(data.AllowGuest, ways => ways.AddBranch(page.GuestPressed, PlayAsGuest))
                    .If(data.CanQuit, ways => ways.AddBranch(page.QuitPressed, () => result = Result.Quit))
                    // It was begun before, and its answer has taken long.
                    .AddBranch(SomebodySignedIn, () => result = Result.LoggedIn)
                    .On(page.Form.PressForgotPassword, token => ResetPassword(page, token))
                    .Await(ct);
            }
            email = page.Form.Email;

            async Task PlayAsGuest(CancellationToken token)
            {
                if (app.Users.GuestUserCredentials is { } guest && await page.Do(() => TryLoginGuest(guest), ct) && app.Users.LoggedIn)
                    result = Result.LoggedIn;
                else if (app.Users.GuestUserCredentials is null)
                    next = async () => await RegisterFlow.ExecuteGuest(ct) ? Result.Registered : null;
            }
        }
        return next is null ? result : await next();
    }

    private Task SomebodySignedIn(CancellationToken ct) =>
        NextEvent.Raised(heard => app.Users.OnProfileUpdated += heard, heard => app.Users.OnProfileUpdated -= heard, ct);

    /// <summary>Whatever stands in the way is said in front of the page, which keeps what was typed.</summary>
    private async Task<bool> Login(ILoginScreen page, UserCredentialsData? credentials, CancellationToken ct)
    {
        if (credentials is null)
        {
            await Dialog.Tell("view.login.error.required_fields", ct);
        }
        else if (await page.Do(() => TryLogin(credentials), ct))
        {
            if (app.Users.LoggedIn)
                return true;
            page.Form.SetCredentialsErrorMode(true);
            await Dialog.Tell("view.login.fail", ct);
        }
        page.Form.BeginAgain();
        return false;
    }

    /// <summary>Once begun, it is finished, even if nobody waits for it any more.</summary>
    private async Task TryLogin(UserCredentialsData credentials)
    {
        await AppManager.Refresh(app);
        await app.Users.TryLogout();
        try
        {
            await app.Users.Login(credentials, CancellationToken.None);
        }
        catch (Exception error)
        {
            AppManager.LogException(error);
            await app.Users.TryLogout();
            throw;
        }
    }

    /// <summary>A guest whom the backend doesn't know any more is forgotten here, too: there will be a new one.</summary>
    private async Task TryLoginGuest(UserCredentialsData guest)
    {
        try
        {
            await TryLogin(guest);
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            await app.Users.ResetGuestData(CancellationToken.None);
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
