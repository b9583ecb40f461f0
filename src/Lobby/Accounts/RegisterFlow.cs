using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Every way to an account: as somebody new, as a guest, and from a guest's account to a full one.</summary>
public sealed class RegisterFlow(AppPass app)
{
    /// <summary>What the backend has turned down stands there again when the person tries once more.</summary>
    private static readonly PerLoop<RegisterView.Data?> Refused = new(() => null);

    /// <summary>Called when somebody else may sit at the device from now on.</summary>
    public static void ForgetRefused() => Refused.Current = null;

    public Task<Result> ExecuteRegular(CancellationToken ct) => ExecuteFriendReferral(null, ct);

    /// <summary>Whoever has played as a guest here is asked first whether that account should become the new one.</summary>
    /// <param name="referral">The friend who has brought the person here, if anybody did.</param>
    /// <param name="ct">Ends the journey.</param>
    public async Task<Result> ExecuteFriendReferral(UserProfilePublicData? referral, CancellationToken ct)
    {
        if (app.Users.GuestUserCredentials is null)
            return await RealAccountRegister(referral, ct);
        await using var curtain = await Curtain.Draw(app.Screens, ct);
        return await ConvertOrCreate(ct) switch
        {
            null => new Result { Cancelled = true },
            true => await ConvertAccountRegister(referral, ct),
            false => await RealAccountRegister(referral, ct),
        };
    }

    /// <summary>Makes a guest, who chooses a face. Answers whether there is one now.</summary>
    public async Task<bool> ExecuteGuest(CancellationToken ct)
    {
        try
        {
            if (!await SignUpGuest(ct))
                return false;
            await new SetAvatarController(app).Execute(ct);
            return true;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogException(error);
            Dialog.ShowException(error, ct).Forget();
            await app.Users.TryLogout();
            return false;
        }
    }

    /// <summary>For a guest in the lobby. Answers whether there is a new or a converted account.</summary>
    public async Task<bool> ConvertGuest(CancellationToken ct) =>
        await HandleGuestConversion(await ExecuteRegular(ct), "LandingController", ct);

    /// <summary>What follows a registration: whoever was a guest before and has turned back is one again. Answers whether they went on.</summary>
    public async Task<bool> HandleGuestConversion(Result registerResult, string view, CancellationToken ct)
    {
        ConvertGuestAnalytics(registerResult, view);
        if (registerResult.Cancelled && !app.Users.LoggedIn && app.Users.GuestUserCredentials is { } guest)
            await app.Users.Login(guest, ct);
        return !registerResult.Cancelled;
    }

    public static void ConvertGuestAnalytics(Result registerResult, string screenName)
    {
        ZORAnalytics.ConvertGuestInitiated(screenName);
        if (registerResult.Cancelled)
            ZORAnalytics.ConvertGuestCancelled(screenName);
        else if (registerResult.ConvertedFromGuest)
            ZORAnalytics.ConvertGuestFinished(screenName);
        else
            ZORAnalytics.ConvertGuestCancelledButFreshAccountCreated(screenName);
    }

    /// <summary>Whether the guest's account should become the new one; null if the person has turned back.</summary>
    private async Task<bool?> ConvertOrCreate(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new ConvertGuestView(), ct);
        bool? convert = null;
        await AsyncFlow.Branch()
            .AddBranch(page.SelectNext, chosen => convert = chosen)
            .AddBranch(page.Back.Select)
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return convert;
    }

    /// <summary>Makes a new account.</summary>
    private Task<Result> RealAccountRegister(UserProfilePublicData? referral, CancellationToken ct) =>
        Register(person => app.Users.Register(person with { Referral = referral }, CancellationToken.None), default, ct);

    /// <summary>Makes a full account of that of this device's guest.</summary>
    private Task<Result> ConvertAccountRegister(UserProfilePublicData? referral, CancellationToken ct) => Register(
        async person =>
        {
            await app.Users.UpgradeGuestUser(new(person.Email, person.Password, person.MarketingMails, referral), CancellationToken.None);
            // They have agreed on this page. Else the app would ask a guest who has refused new terms a second time.
            if (app.Users.UserProfile is { } user)
                await new LegalServices(app.Backend.Client).SignLegal(user.UserId);
            return null;
        },
        new Result { ConvertedFromGuest = true },
        ct);

    /// <param name="create">Makes the account. Its failure is thrown, or its result.</param>
    /// <param name="success">The answer if that works.</param>
    /// <param name="ct">Ends the journey. An account that is being made will be there all the same.</param>
    private async Task<Result> Register(Func<UserSignupData, Task<Exception?>> create, Result success, CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new RegisterView().Showing(Refused.Current ?? new RegisterView.Data(app.Host)), ct);
        UserSignupData? person = null;
        await AsyncFlow.Branch()
            .AddBranch(page.Register.Select, typed => person = typed)
            .AddBranch(page.Back.Select)
            .On(page.ShowLegal.Select, (document, end) => LegalFlow.ExecuteShow(app, document, end))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        ForgetRefused();
        if (person is null)
            return new Result { Cancelled = true };
        Exception? failure = null;
        if (await page.Do(SignUp, ct))
        {
            if (!app.Users.LoggedIn)
                await Dialog.Tell("view.register.not_signed_in", ct);
            return success;
        }
        Refused.Current = new(app.Host, person, failure is ApiException { ErrorContent: ServiceExceptionDTO { Error: "EMAIL_IN_USE" } });
        return new Result { Cancelled = true };

        async Task<Exception?> SignUp()
        {
            await app.Users.TryLogout();
            try
            {
                return failure = await create(person);
            }
            catch (Exception error)
            {
                return failure = error;
            }
        }
    }

    /// <summary>Says what a guest can do, and asks for their consent. Answers whether there is a guest now.</summary>
    private async Task<bool> SignUpGuest(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new GuestRegisterView().Showing(GuestRegisterView.Data.Of(app.Host)), ct);
        var goesOn = false;
        await AsyncFlow.Branch()
            .AddBranch(page.Back.Select)
            .AddBranch(page.Next.Select, () => goesOn = true)
            .On(page.ShowPrivacy.Select, (document, end) => LegalFlow.ExecuteShow(app, document, end))
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return goesOn && await page.Do(() => app.Users.GuestRegister(CancellationToken.None), ct);
    }

    /// <summary>What has become of a registration. A new full account is nothing of all this.</summary>
    /// <param name="ConvertedFromGuest">Whether the guest's account has become a full one.</param>
    /// <param name="Cancelled">Whether there is no new account: the person has turned back, or was told why it didn't work.</param>
    public readonly record struct Result(bool ConvertedFromGuest, bool Cancelled);
}
