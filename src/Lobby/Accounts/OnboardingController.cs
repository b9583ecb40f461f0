using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Sees to it that somebody is signed in, with all that an account needs, before the app goes on.</summary>
public sealed partial class OnboardingController
{
    private readonly UserManager users = DI.Get<UserManager>();
    private readonly ViewController screens = DI.Get<ViewController>();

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

    private RegisterFlow RegisterFlow => new(screens, users);

    /// <summary>Shows nothing to a guest, or to somebody whose account lacks nothing.</summary>
    public async Task<Result> Execute(Data data, CancellationToken ct)
    {
        if (users.UserProfile is { IsGuest: true } or { DisplayName: not null, UserFlags.Activated: true })
            return Result.LoggedIn;
        screens.OpenBackground().SetDefaultBackground();
        RegisterFlow.ForgetRefused();
        await using var curtain = await Curtain.Draw(screens, ct);
        try
        {
            while (!ct.IsCancellationRequested)
            {
                var result = await LoginOrRegisterFlow(data, ct);
                if (result is Result.Quit)
                    return Result.Quit;
                if (result is null || users.UserProfile is not { } user)
                    continue;
                if (user.IsGuest || await SetUp(user, isNew: result is Result.Registered, ct))
                    return result.Value;
                await users.TryLogout();
            }
            return Result.Failed;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            await users.TryLogout();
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
        await using var page = await screens.Open(() => new LoginView(), ct);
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
            .AddBranch(end => AsyncUtil.WaitUntil(end, () => !users.LoggedIn && !Dialog.IsShowingDialog))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return isComplete;
    }

    private static async Task<bool> Complete(UserProfileData user, bool isNew, CancellationToken ct)
    {
        var wasActivated = user.UserFlags.Activated;
        if (!wasActivated && !(await new EmailValidationController().Execute(ct)).Validated)
            return false;
        return (await new ProfileSetupController(isGuest: false, setAvatar: isNew || !wasActivated).Execute(ct)).Complete;
    }

    /// <summary>Shows the ways in, and goes the one that is chosen. Null if it has led back here.</summary>
    private async Task<Result?> LoginOrRegisterFlow(Data data, CancellationToken ct)
    {
        // Whose account isn't complete yet goes on from there.
        if (users.LoggedIn)
            return Result.LoggedIn;
        Result? result = null;
        Func<Task<Result?>>? next = null;
        var hasGuest = users.GuestUserCredentials is not null;
        await using (var page = await screens.Open(() => new OnboardingView { Form = { Email = email }, KnowsGuest = hasGuest }.Showing(data), ct))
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
                if (users.GuestUserCredentials is { } guest && await page.Do(() => TryLoginGuest(guest), ct) && users.LoggedIn)
                    result = Result.LoggedIn;
                else if (users.GuestUserCredentials is null)
                    next = async () => await RegisterFlow.ExecuteGuest(ct) ? Result.Registered : null;
            }
        }
        return next is null ? result : await next();
    }

    private Task SomebodySignedIn(CancellationToken ct) =>
        NextEvent.Raised(heard => users.OnProfileUpdated += heard, heard => users.OnProfileUpdated -= heard, ct);

    /// <summary>Whatever stands in the way is said in front of the page, which keeps what was typed.</summary>
    private async Task<bool> Login(ILoginScreen page, UserCredentialsData? credentials, CancellationToken ct)
    {
        if (credentials is null)
        {
            await Dialog.Tell("view.login.error.required_fields", ct);
        }
        else if (await page.Do(() => TryLogin(credentials), ct))
        {
            if (users.LoggedIn)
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
        await AppManager.Refresh();
        await users.TryLogout();
        try
        {
            await users.Login(credentials, CancellationToken.None);
        }
        catch (Exception error)
        {
            AppManager.LogException(error);
            await users.TryLogout();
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
            await users.ResetGuestData(CancellationToken.None);
        }
    }

    private async Task<Result?> Register(UserProfilePublicData? referral, CancellationToken ct)
    {
        var result = await RegisterFlow.ExecuteFriendReferral(referral, ct);
        RegisterFlow.ConvertGuestAnalytics(result, nameof(OnboardingController));
        return result.Cancelled ? null : Result.Registered;
    }

    private static Task ResetPassword(ILoginScreen page, CancellationToken ct) => new ForgotPasswordController(page.Form.Email).Execute(ct);
}
