using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>Makes accounts and changes them. Unless an operation says otherwise, its failure has been reported and is its result.</summary>
public sealed partial class UserManager
{
    private const int JpegQuality = 75;

    private Poller? ping;

    /// <summary>Agrees to the legal documents on behalf of a new user. It never fails.</summary>
    public Func<long, Task> SignLegal { private get; set; } = _ => Task.CompletedTask;

    public bool IsPingingServer => ping is { IsRunning: true };

    /// <summary>
    /// Makes an account and signs it in. Whether the latter worked is to be read from <see cref="UserProfile"/>: the account is there all the
    /// same. If somebody else has signed in or out meanwhile, that holds, and the result is a cancellation.
    /// </summary>
    public async Task<Exception?> Register(UserSignupData userSignupData, CancellationToken ct)
    {
        using var wish = WishToSignIn();
        var current = ++session;
        UserDTO? user = null;
        var person = userSignupData.Convert();
        var failure = await AppManager.Try(async () =>
        {
            user = await backend.Call(AuthApi.AuthSignup.With(person));
            ZORAnalytics.Signup(Method, "create_account");
            ZORAnalytics.SignupWithNewsletter(Method, person.MarketingEmails);
            CheckSession(current);
        });
        if (failure is not null)
            return failure;
        if (await LoginGetOAuth2Token(person.Email!, person.Password!, ct) is OperationCanceledException cancellation)
            return cancellation;
        if (LoggedIn)
            await SignLegal(user!.UserId);
        return null;
    }

    /// <summary>Signs in this device's guest. If there is none, or the backend doesn't know it any more, it gets a new one.</summary>
    /// <exception cref="HttpRequestException">The backend can't be reached.</exception>
    public async Task LoginGuest(CancellationToken ct)
    {
        try
        {
            if (Has(GuestUserCredentials))
            {
                await Login(GuestUserCredentials!, ct);
                return;
            }
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            Log.Warning("The backend doesn't know this device's guest any more, so it gets a new one.");
        }
        await GuestRegister(ct);
    }

    /// <summary>Makes a guest account, keeps it on this device and signs it in. A failure is thrown.</summary>
    public Task GuestRegister(CancellationToken ct) => Throwing(async () =>
    {
        using var wish = WishToSignIn();
        var current = ++session;
        var tokens = await backend.Call(AuthApi.AuthGuestSignup);
        ZORAnalytics.Signup(Method, "create_guest_account");
        // If nobody waits for this guest any more, the device may have got another one.
        if (session == current || !Has(GuestUserCredentials))
            SaveGuestCredentials(tokens.AccessToken, tokens.RefreshToken);
        CheckSession(current);
        var error = await SetUserOAuth2(tokens.AccessToken, tokens.RefreshToken, ct);
        await SignLegal(UserProfile?.UserId ?? throw error ?? new OperationCanceledException(ct));
    });

    /// <summary>Gives the guest an address and a password, by which the account can be opened from anywhere. A failure is thrown.</summary>
    public Task UpgradeGuestUser(GuestUpgradeData data, CancellationToken ct) => Throwing(async () =>
    {
        using var wish = WishToSignIn();
        if (!LoggedIn)
            await Login(GuestUserCredentials ?? throw new InvalidOperationException("This device has no guest."), ct);
        var (current, guest) = (session, UserProfile?.UserId);
        Oauth2TokensDTO tokens;
        try
        {
            tokens = await backend.Call(AuthApi.UpgradeGuestUser.With(data.Convert()));
        }
        catch (Exception)
        {
            // It may have worked all the same, this time or the last: then only the answer got lost.
            if (await Open(guest, data.Email, data.Password) is not { } opened)
                throw;
            tokens = opened;
        }
        // Whoever has signed out since stays so, but the guest is none any more.
        if (session == current)
        {
            SaveUserCredentials(tokens.AccessToken, tokens.RefreshToken);
            await SetUserOAuth2(tokens.AccessToken, tokens.RefreshToken, ct);
        }
        await ResetGuestData(ct);
    });

    /// <summary>Forgets the guest of this device.</summary>
    public Task ResetGuestData(CancellationToken ct)
    {
        ForgetGuest();
        return ct.IsCancellationRequested ? Task.FromCanceled(ct) : Task.CompletedTask;
    }

    public Task<Exception?> ChangePassword(string currentPassword, string newPassword, string newPasswordRepeated, CancellationToken ct) =>
        ChangePassword(
            new() { CurrentPassword = currentPassword, NewPassword = newPassword, NewPasswordRepeated = newPasswordRepeated }, ct);

    /// <summary>
    /// Also signs in anew, since a new password may end what the old one has opened. If somebody has signed in or out meanwhile, that
    /// holds, and the result is a cancellation: the password was changed all the same.
    /// </summary>
    public async Task<Exception?> ChangePassword(PasswordUpdateRequestDTO passwordUpdateDto, CancellationToken ct)
    {
        using var wish = WishToSignIn();
        var (current, email) = (session, UserProfile?.Email ?? "");
        var failure = await AppManager.Try(async () =>
        {
            await backend.Call(AuthApi.DoPasswordUpdate.With(passwordUpdateDto));
            CheckSession(current);
        });
        // The password is changed, whatever becomes of the sign-in.
        return failure ?? await LoginGetOAuth2Token(email, passwordUpdateDto.NewPassword!, ct) as OperationCanceledException;
    }

    public async Task<Exception?> ChangeProfilePicture(Picture texture2D)
    {
        Exception? unread = null;
        var failure = await AppManager.Try(async () =>
        {
            var file = new MemoryStream(await Task.Run(() => texture2D.EncodeJpeg(JpegQuality)));
            await backend.Call(UserApi.PutUserPicture.With(UserProfile!.UserId, new(file, """{"filename":"profile_picture.jpg"}""")));
            unread = await UpdateProfile();
            ZORAnalytics.AddProfilePicture();
        });
        return failure ?? unread;
    }

    public Task<Exception?> DeleteProfilePicture() => AppManager.Try(async () =>
    {
        await backend.Call(UserApi.DeleteUserPicture.With(UserProfile!.UserId));
        await UpdateProfile();
        ZORAnalytics.RemoveProfilePicture();
    });

    /// <summary>Asks the backend only if that changes anything.</summary>
    public async Task<Exception?> SubscribeToNewsletter(bool subscribe)
    {
        var channels = UserPreferences!.EnabledMarketing;
        if (channels.Contains(Marketing.Email) == subscribe)
            return null;
        Set(subscribe);
        var failure = await SaveUserPreferences();
        if (failure is not null)
            Set(!subscribe);
        return failure;

        void Set(bool on)
        {
            channels.Remove(Marketing.Email);
            if (on)
                channels.Add(Marketing.Email);
        }
    }

    public async Task<Exception?> SaveUserPreferences()
    {
        var (saved, change) = (UserPreferences!, preferences.Change());
        var failure = await AppManager.Try(() => backend.Call(UserApi.PutUserPreferences.With(UserProfile!.UserId, saved.Convert())));
        // Those that were read meanwhile, or still are, may be from before.
        if (failure is null && !preferences.HasChangedSince(change))
        {
            preferences.Change();
            UserPreferences = saved;
        }
        return failure;
    }

    /// <summary>Lets the backend know, again and again, that the user is still there.</summary>
    public void StartPingingServer()
    {
        if (IsPingingServer)
            Log.Warning("StartPingingServer called, but already pinging server.");
        else if (!LoggedIn)
            Log.Warning("StartPingingServer called, but no user is logged in.");
        else
            (ping ??= new Poller(AppConstants.PING_SERVER_DELAY, _ => PingServer())).Start();
    }

    public void StopPingingServer() => ping?.Stop();

    /// <summary>It never fails.</summary>
    public Task PingServer() => AppManager.Try(() => backend.Call(UserApi.UserPing));

    private void ForgetGuest()
    {
        GuestUserCredentials = null;
        guestFile.Delete();
    }

    /// <summary>What an address and a password open, if that is the account of a certain user. It never fails.</summary>
    private async Task<Oauth2TokensDTO?> Open(long? userId, string email, string password)
    {
        try
        {
            // The person may have another account of this address, which must not take the place of this one.
            var owner = await backend.Call(AuthApi.AuthLogin.With(new() { Username = email, Password = password }));
            return owner.UserId == userId
                ? await backend.Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = password }))
                : null;
        }
        catch (Exception error) when (error is ApiException or HttpRequestException)
        {
            return null;
        }
    }

    private static async Task Throwing(Func<Task> work)
    {
        if (await AppManager.Try(work) is { } error)
            ExceptionDispatchInfo.Throw(error);
    }
}
