using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>Makes accounts and changes them. Unless a method says otherwise, a failure was reported and is the result.</summary>
public sealed partial class UserManager
{
    private const int JpegQuality = 75;

    private Poller? ping;

    /// <summary>Called with the id of a new user, to agree to the legal documents. It never fails.</summary>
    public Func<long, Task> SignLegal { private get; set; } = _ => Task.CompletedTask;

    public bool IsPingingServer => ping is { IsRunning: true };

    /// <summary>
    /// Makes an account and signs it in. The result only tells whether the account was made;
    /// <see cref="UserProfile"/> tells whether the sign-in worked. A guest stays signed in until there is an account.
    /// If the user has signed in or out in another way meanwhile, that holds, and the result is a cancellation.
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
        await TryLogout();
        if (await LoginGetOAuth2Token(person.Email!, person.Password!, ct) is OperationCanceledException cancellation)
            return cancellation;
        if (LoggedIn)
            await SignLegal(user!.UserId);
        return null;
    }

    /// <summary>
    /// Whether this device has a guest. If it seems to have none, this reads the file once more: another program may have had it to itself.
    /// </summary>
    /// <exception cref="IOException">The file still can't be opened. A new guest would take the place of the old one.</exception>
    public async Task<bool> FindGuest()
    {
        if (GuestUserCredentials is null)
            await guests.Load();
        return HasGuest;
    }

    /// <summary>Signs in this device's guest. If there is none, or if the backend doesn't know it, a new guest account is made.</summary>
    /// <exception cref="HttpRequestException">The backend can't be reached.</exception>
    public async Task LoginGuest(CancellationToken ct)
    {
        if (!await LoginKnownGuest(ct))
            await GuestRegister(ct);
    }

    /// <summary>
    /// Signs in the guest whom the backend knows: this device's last one, or one of another server at the same address. If it knows none, the
    /// answer is false, and all are kept.
    /// </summary>
    /// <exception cref="HttpRequestException">The backend can't be reached.</exception>
    public async Task<bool> LoginKnownGuest(CancellationToken ct)
    {
        if (!await FindGuest())
            return false;
        if (await TryLoginGuest(ct))
            return true;
        using var wish = WishToSignIn();
        var current = session;
        var known = await FindKnownGuest();
        CheckSession(current);
        guests.Change(known);
        return await TryLoginGuest(ct);
    }

    /// <summary>Makes a guest account, saves its credentials on this device and signs it in. A failure is thrown.</summary>
    public Task GuestRegister(CancellationToken ct) => Throwing(async () =>
    {
        using var wish = WishToSignIn();
        var current = ++session;
        var tokens = await backend.Call(AuthApi.AuthGuestSignup);
        ZORAnalytics.Signup(Method, "create_guest_account");
        // If the user has signed in or out since, this device may have another guest by now, which it keeps.
        if (session == current || !Has(GuestUserCredentials))
            SaveGuestCredentials(tokens.AccessToken, tokens.RefreshToken);
        CheckSession(current);
        var error = await SetUserOAuth2(tokens.AccessToken, tokens.RefreshToken, ct);
        await SignLegal(UserProfile?.UserId ?? throw error ?? new OperationCanceledException(ct));
    });

    /// <summary>
    /// Turns the guest account into a full one, which can be opened on any
    /// device with an e-mail address and a password. A failure is thrown.
    /// </summary>
    public Task UpgradeGuestUser(GuestUpgradeData data, CancellationToken ct) => Throwing(async () =>
    {
        using var wish = WishToSignIn();
        if (!LoggedIn && !await LoginKnownGuest(ct))
            throw new InvalidOperationException("The backend knows no guest of this device.");
        var (current, guest) = (session, UserProfile?.UserId);
        Oauth2TokensDTO tokens;
        try
        {
            tokens = await backend.Call(AuthApi.UpgradeGuestUser.With(data.Convert()));
        }
        catch (Exception)
        {
            // This attempt or an earlier one may have worked, and only the answer got lost.
            if (await Open(guest, data.Email, data.Password) is not { } opened)
                throw;
            tokens = opened;
        }
        // A user who has signed out since stays signed out. The guest account is a full one now in any case.
        if (session == current)
        {
            ReplaceUserCredentials(tokens.AccessToken, tokens.RefreshToken);
            await SetUserOAuth2(tokens.AccessToken, tokens.RefreshToken, ct);
        }
        await ResetGuestData(ct);
    });

    /// <summary>Deletes the credentials of this device's guest.</summary>
    public Task ResetGuestData(CancellationToken ct)
    {
        guests.Replace(null);
        return ct.IsCancellationRequested ? Task.FromCanceled(ct) : Task.CompletedTask;
    }

    public Task<Exception?> ChangePassword(string currentPassword, string newPassword, string newPasswordRepeated, CancellationToken ct) =>
        ChangePassword(
            new() { CurrentPassword = currentPassword, NewPassword = newPassword, NewPasswordRepeated = newPasswordRepeated }, ct);

    /// <summary>
    /// Changes the password and signs in with it, since the backend may end sessions that the old one began. If the user has
    /// signed in or out meanwhile, that holds, and the result is a cancellation, although the password was changed.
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
        // The password was changed, so a failed sign-in is no failure of this method.
        return failure ?? await LoginGetOAuth2Token(email, passwordUpdateDto.NewPassword!, ct) as OperationCanceledException;
    }

    public async Task<Exception?> ChangeProfilePicture(Picture texture2D)
    {
        Exception? unread = null;
        var failure = await AppManager.Try(async () =>
        {
            var file = new MemoryStream(await Task.Run(() => texture2D.EncodeJpeg(JpegQuality)));
            await backend.Call(UserApi.PutUserPicture.With(UserProfile!.UserId, new(file, """{"filename":"profile_picture.jpg"}""")));
            // The last photo has to go, too.
            deletingMedia = DeleteMediaAssets();
            unread = await UpdateProfile();
            ZORAnalytics.AddProfilePicture();
        });
        return failure ?? unread;
    }

    public Task<Exception?> DeleteProfilePicture() => AppManager.Try(async () =>
    {
        await backend.Call(UserApi.DeleteUserPicture.With(UserProfile!.UserId));
        deletingMedia = DeleteMediaAssets();
        await UpdateProfile();
        ZORAnalytics.RemoveProfilePicture();
    });

    /// <summary>Starts or ends the user's newsletter. The backend is asked only if this changes anything.</summary>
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
        // Preferences that were read while these were saved may be outdated, so the saved ones replace them.
        if (failure is null && !preferences.HasChangedSince(change))
        {
            preferences.Change();
            UserPreferences = saved;
        }
        return failure;
    }

    /// <summary>Tells the backend at intervals that the user is still online.</summary>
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

    /// <summary>Tells the backend that the user is online. A failure is only reported.</summary>
    public Task PingServer() => AppManager.Try(() => backend.Call(UserApi.UserPing));

    /// <summary>Asks the backend for each of the other guests, until it knows one. Null if it knows none.</summary>
    private async Task<UserCredentialsData?> FindKnownGuest()
    {
        foreach (var guest in guests.Others)
        {
            try
            {
                await backend.Call(AuthApi.RefreshTokens.With(new() { RefreshToken = guest.RefreshToken }));
                return guest;
            }
            catch (ApiException error) when (error.ErrorCode == 401)
            {
                // This is the guest of another server.
            }
        }
        return null;
    }

    /// <summary>Signs in the guest. False if there is none, or if the backend doesn't know the guest.</summary>
    private async Task<bool> TryLoginGuest(CancellationToken ct)
    {
        try
        {
            if (!Has(GuestUserCredentials))
                return false;
            await Login(GuestUserCredentials!, ct);
            return true;
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            Log.Warning("The backend doesn't know this device's guest.");
            return false;
        }
    }

    /// <summary>Signs in with an address and a password. Null if that fails, or if the account is another user's.</summary>
    private async Task<Oauth2TokensDTO?> Open(long? userId, string email, string password)
    {
        try
        {
            // The address may belong to another account of the same person, which must not replace the guest's.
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
