using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Makes accounts: new ones, guests' accounts, and full accounts out of guests' accounts.</summary>
public sealed class RegisterFlow(AppPass app)
{
    /// <summary>What the user has typed when the backend refused it. The form begins with it at the next try.</summary>
    private static readonly PerLoop<RegisterView.Data?> Refused = new(() => null);

    /// <summary>Called when another user may use the device from now on.</summary>
    public static void ForgetRefused() => Refused.Current = null;

    public Task<Result> ExecuteRegular(CancellationToken ct) => ExecuteFriendReferral(null, ct);

    /// <summary>If the device has a guest, it asks first whether the guest's account should become the new one.</summary>
    /// <param name="referral">The friend whose link the user has followed, if any.</param>
    /// <param name="ct">Ends the journey.</param>
    public async Task<Result> ExecuteFriendReferral(UserProfilePublicData? referral, CancellationToken ct)
    {
        if (!app.Users.HasGuest)
            return await RealAccountRegister(referral, ct);
        await using var curtain = await Curtain.Draw(app.Screens, ct);
        return await ConvertOrCreate(ct) switch
        {
            null => new Result { Cancelled = true },
            true => await ConvertAccountRegister(referral, ct),
            false => await RealAccountRegister(referral, ct),
        };
    }

    /// <summary>Makes a guest's account, and lets the guest choose an avatar. Answers whether that worked.</summary>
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
    public async Task<bool> ConvertGuest(CancellationToken ct) => HandleGuestConversion(await ExecuteRegular(ct), "LandingController");

    /// <summary>Reports how a guest's registration has ended. Answers whether there is a new account.</summary>
    public static bool HandleGuestConversion(Result registerResult, string view)
    {
        ConvertGuestAnalytics(registerResult, view);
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

    /// <summary>Asks whether the guest's account should become the new one. Null if the user has turned back.</summary>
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

    private Task<Result> RealAccountRegister(UserProfilePublicData? referral, CancellationToken ct) => Register(
        person => app.Users.Register(person with { Referral = referral }, CancellationToken.None), default, ct);

    /// <summary>
    /// Turns the account of this device's guest into a full one. If that fails, the guest stays signed in. If the backend doesn't know the guest,
    /// such as another server at the same address, the account is a new one.
    /// </summary>
    private async Task<Result> ConvertAccountRegister(UserProfilePublicData? referral, CancellationToken ct)
    {
        var isKnown = true;
        var result = await Register(
            async person =>
            {
                if (!app.Users.LoggedIn && !(isKnown = await app.Users.LoginKnownGuest(CancellationToken.None)))
                    return await app.Users.Register(person with { Referral = referral }, CancellationToken.None);
                await app.Users.UpgradeGuestUser(new(person.Email, person.Password, person.MarketingMails, referral), CancellationToken.None);
                // They have agreed on this page. Else the app would ask a guest who has refused new terms a second time.
                if (app.Users.UserProfile is { } user)
                    await new LegalServices(app.Backend.Client).SignLegal(user.UserId);
                return null;
            },
            new Result { ConvertedFromGuest = true },
            ct);
        if (isKnown || result.Cancelled)
            return result;
        await Dialog.Tell("view.register.guest_unknown", ct);
        return default;
    }

    /// <param name="create">Makes the account. It throws or returns its failure.</param>
    /// <param name="success">The result if the account was made.</param>
    /// <param name="ct">Closes the form. A request that was sent already goes on.</param>
    private async Task<Result> Register(Func<UserSignupData, Task<Exception?>> create, Result success, CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new RegisterView().Showing(Refused.Current ?? new RegisterView.Data(app.Host)), ct);
        var wasSignedIn = app.Users.LoggedIn;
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
        // The attempt may have signed in this device's guest, who wasn't signed in before.
        if (!wasSignedIn)
            await app.Users.TryLogout();
        Refused.Current = new(app.Host, person, failure is ApiException { Error: "EMAIL_IN_USE" });
        return new Result { Cancelled = true };

        async Task<Exception?> SignUp()
        {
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

    /// <summary>The result of a registration. After a plain new account, both values are false.</summary>
    /// <param name="ConvertedFromGuest">Whether the guest's account has become a full one.</param>
    /// <param name="Cancelled">Whether there is no new account: the user has turned back, or was told why it didn't work.</param>
    public readonly record struct Result(bool ConvertedFromGuest, bool Cancelled);
}
