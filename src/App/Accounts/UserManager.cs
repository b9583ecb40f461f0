using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>
/// Signs users in and out, and knows who is signed in. Saves the credentials
/// on this device, so that the next start signs the user in again.
/// </summary>
/// <param name="backend">Sends requests as the signed-in user.</param>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="server">The address of a server, which knows its own users; null for the backend within the app.</param>
public sealed partial class UserManager(ApiClient backend, string folder, string? server = null)
{
    /// <summary>The app's only way to sign in, as analytics events call it.</summary>
    private const string Method = "proprietary";

    private readonly UserPersistence userFile = new(folder, UserPersistence.UserFile, server);
    private readonly DeviceGuests guests = new(folder, server);

    private UserCredentialsData? userCredentials;

    /// <summary>Increased by each sign-in and sign-out. The last one counts: answers to earlier ones are ignored.</summary>
    private int session;

    private readonly AnswerOrder profiles = new(), preferences = new();

    /// <summary>The number of sign-ins under way that the user has asked for.</summary>
    private int wishes;

    /// <summary>Whether the last sign-in is complete, and the backend knows this device's push token.</summary>
    private bool isSettled;

    /// <summary>Whether the last session has ended, because the user signed out or the backend ended it, and no sign-in has followed.</summary>
    private bool hasSignedOut;

    /// <summary>The refresh token of the last sign-in.</summary>
    private string? renewing;

    private Task deletingMedia = Task.CompletedTask;

    /// <summary>Raised each time the profile was read.</summary>
    public event Action? OnProfileUpdated;

    /// <summary>Raised at the end of each sign-in, which waits for the last handler only.</summary>
    public event Func<CancellationToken, Task>? OnUserUpdated;

    /// <summary>Raised when another user is signed in than before, or none. The last user's data is no longer valid.</summary>
    public event Action? OnUserChanged;

    /// <summary>Null while no user is signed in.</summary>
    public UserProfileData? UserProfile
    {
        get;
        private set
        {
            var changed = field?.UserId != value?.UserId;
            field = value;
            if (!changed)
                return;
            (UserPreferences, LoggedInUserFriendReferralLink) = (null, null);
            preferences.Change();
            OnUserChanged?.Invoke();
        }
    }

    public UserPreferencesData? UserPreferences { get; private set; }

    /// <summary>A link that makes each person who follows it a friend of the user.</summary>
    public string? LoggedInUserFriendReferralLink { get; private set; }

    public bool LoggedIn => UserProfile is not null;

    /// <summary>Whether the backend has ended the last session, such as after a new password on another device.</summary>
    public bool MustSignInAgain { get; private set; }

    /// <summary>The credentials of this device's guest; null if it has none.</summary>
    public UserCredentialsData? GuestUserCredentials => guests.Current;

    /// <summary>Whether this device has a guest whom the backend may know.</summary>
    public bool HasGuest => guests.Current is not null || guests.Others.Count > 0;

    /// <summary>Ends when the credentials are on the disk, and photos that have to go no longer are.</summary>
    public Task Saved => Task.WhenAll(userFile.Saved, guests.Saved, deletingMedia);

    /// <summary>Reports each sign-in to the backend.</summary>
    public AppServices? Reports { private get; set; }

    /// <summary>Sends this device's push token to the backend with each sign-in.</summary>
    public PushTokenService? PushTokens { private get; set; }

    /// <summary>Fetches the user's picture, so that no screen has to wait for it.</summary>
    public Func<AssetData, Task> CacheMediaAsset { private get; set; } = _ => Task.CompletedTask;

    /// <summary>Deletes the pictures that this device has fetched, among them the photos of the user and of friends.</summary>
    public Func<Task> DeleteMediaAssets { private get; set; } = () => Task.CompletedTask;

    private Configuration Settings => backend.Configuration;

    /// <summary>Whether the last sign-in was that of this device's guest.</summary>
    private bool IsGuestOfDevice => GuestUserCredentials is { RefreshToken.Length: > 0 } guest && guest.RefreshToken == renewing;

    /// <summary>Signs in the user who was signed in when the app ended.</summary>
    public async Task Initialize(CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        backend.OnJwtTokensRefreshed += KeepTokens;
        backend.OnSessionEnded += () =>
        {
            // While the user is signing in, the sign-in itself fails, and tells the user.
            if (wishes > 0)
                return;
            MustSignInAgain = true;
            EndSession();
        };
        userCredentials = await Load(userFile);
        await AppManager.Try(guests.Load);
        await LoginAgain();
    }

    /// <summary>
    /// Signs in with the credentials that are saved on this device. Without any, it does nothing, and that is no failure. The guest takes no
    /// user's place whose file can't be opened yet.
    /// </summary>
    public async Task<Exception?> LoginAgain() => Has(userCredentials) ? await SetUser(userCredentials!)
        : FeatureFlags.Enabled(FeatureFlagsConstants.GuestAutoLogin) && userFile.IsKnown && Has(GuestUserCredentials)
            ? await SetUser(GuestUserCredentials!)
            : null;

    /// <summary>
    /// Called at intervals. It signs in the last user if a lost connection or another program has prevented that since the start, and
    /// completes a sign-in that broke off. It waits while a user signs in, and does nothing after a user has signed out.
    /// </summary>
    public async Task KeepSignedIn(CancellationToken ct)
    {
        if (!LoggedIn && !userFile.IsKnown)
            userCredentials ??= await Load(userFile);
        await Clock.NextFrameWhen(() => wishes == 0, ct);
        if (LoggedIn && !isSettled)
            await Settle(session, await UpdateProfile(ct), ct);
        if (!LoggedIn && !hasSignedOut)
            await LoginAgain();
    }

    /// <summary>Signs in. A wrong password is no failure: <see cref="UserProfile"/> tells whether the sign-in worked.</summary>
    public async Task Login(UserCredentialsData credentials, CancellationToken ct)
    {
        using var wish = WishToSignIn();
        if (!Has(credentials))
            throw new ArgumentException("Credentials invalid");
        var byToken = credentials is { AccessToken.Length: > 0 };
        if (byToken)
            ZORAnalytics.Login(Method);
        if (await SetUser(credentials, ct) is { } error && (byToken || !IsWrongPassword(error)))
            ExceptionDispatchInfo.Throw(error);
    }

    public Task<Exception?> UpdateProfile() => UpdateProfile(CancellationToken.None);

    /// <summary>
    /// Reads the signed-in user's profile and preferences again. A failure is reported, and what was read before it is kept.
    /// A late answer never replaces that to a later request.
    /// </summary>
    public Task<Exception?> UpdateProfile(CancellationToken ct) => ReadProfile(withPreferences: true, ct);

    /// <summary>As <see cref="UpdateProfile(CancellationToken)"/>, but sends one request only, for the profile with the coins.</summary>
    public Task<Exception?> UpdateCoins(CancellationToken ct) => ReadProfile(withPreferences: false, ct);

    private async Task<Exception?> ReadProfile(bool withPreferences, CancellationToken ct)
    {
        var current = session;
        try
        {
            var question = profiles.Ask();
            var profile = (await backend.Call(UserApi.GetCurrentUser)).Convert();
            Check();
            if (profiles.IsNews(question))
                UserProfile = profile;
            if (!profile.IsGuest && IsGuestOfDevice)
            {
                // The guest's upgrade has worked, but its answer got lost. If the guest file stayed, this device could still
                // open the account after a sign-out.
                SaveUserCredentials(Settings.AccessToken, Settings.RefreshToken);
                guests.Replace(null);
            }
            var picture = profile.ProfileImage is { } image ? CacheMediaAsset(image) : Task.CompletedTask;
            await Task.WhenAll(withPreferences ? Task.WhenAll(ReadPreferences(), MakeReferralLink()) : Task.CompletedTask, picture);
            Check();
            OnProfileUpdated?.Invoke();
            return null;

            async Task ReadPreferences()
            {
                var question = preferences.Ask();
                var read = (await backend.Call(UserApi.GetUserPreferences.With(profile.UserId))).Convert();
                Check();
                if (preferences.IsNews(question))
                    UserPreferences = read;
            }

            async Task MakeReferralLink()
            {
                var link = await DeepLinkingManager.ConstructDeepLink(
                    backend, ct, (LinkingConstants.AppLinkId, new Link.Referral(profile.UserHash).Text));
                Check();
                LoggedInUserFriendReferralLink = link;
            }
        }
        catch (OperationCanceledException)
        {
            return null;
        }
        catch (Exception error)
        {
            AppManager.LogException(error);
            return error;
        }

        void Check()
        {
            ct.ThrowIfCancellationRequested();
            CheckSession(current);
        }
    }

    /// <summary>Ends the session on this device at once, without waiting for the backend.</summary>
    public Task<Exception?> Logout()
    {
        Log.Info("[UserManager] Logout");
        // The request is made before the session ends, so it still carries the user's token.
        AppManager.Try(() => backend.Call(AuthApi.AuthLogout)).Forget();
        EndSession();
        return Task.FromResult<Exception?>(null);
    }

    public Task TryLogout() => LoggedIn ? Logout() : Task.CompletedTask;

    public static bool IsWrongPassword(Exception? error) => error is ApiException { Error: "WRONG_CREDENTIALS" };

    private static bool Has(UserCredentialsData? credentials) =>
        credentials is { AccessToken.Length: > 0 } or { UserName.Length: > 0, Password.Length: > 0 };

    /// <summary>Loads saved credentials. Null if there are none, or if the file can't be read, which is reported.</summary>
    private static async Task<UserCredentialsData?> Load(UserPersistence file)
    {
        UserCredentialsData? credentials = null;
        await AppManager.Try(async () =>
        {
            await file.WhenFree();
            credentials = file.Load();
        });
        return credentials;
    }

    private Subscription WishToSignIn()
    {
        wishes++;
        return new Subscription(() => wishes--);
    }

    private void EndSession()
    {
        session++;
        hasSignedOut = true;
        StopPingingServer();
        Settings.SignOut();
        (userCredentials, renewing) = (null, null);
        userFile.Delete();
        // Guests have no photos, and no friends. They may be signed out at each start, and the app would fetch all of its art again.
        if (UserProfile is not { IsGuest: true })
            deletingMedia = DeleteMediaAssets();
        UserProfile = null;
        ZORAnalytics.Logout();
    }

    private Task<Exception?> SetUser(UserCredentialsData credentials, CancellationToken ct = default) =>
        credentials is { AccessToken.Length: > 0 }
            ? SetUserOAuth2(credentials.AccessToken, credentials.RefreshToken, ct)
            : LoginGetOAuth2Token(credentials.UserName!, credentials.Password!, ct);

    /// <summary>Signs in with a name and a password. A failure is reported, unless the password is wrong.</summary>
    private async Task<Exception?> LoginGetOAuth2Token(string userName, string password, CancellationToken ct)
    {
        var current = ++session;
        Oauth2TokensDTO tokens;
        try
        {
            tokens = await backend.Call(AuthApi.AuthLoginOAuth2.With(new() { Username = userName, Password = password }));
            CheckSession(current);
        }
        catch (Exception error)
        {
            if (!IsWrongPassword(error))
                AppManager.LogException(error);
            return error;
        }
        ZORAnalytics.Login(Method);
        ReplaceUserCredentials(tokens.AccessToken, tokens.RefreshToken);
        return await SetUserOAuth2(tokens.AccessToken, tokens.RefreshToken, ct);
    }

    /// <summary>Signs in with tokens: all requests use them from now on, and the profile tells whose they are.</summary>
    private async Task<Exception?> SetUserOAuth2(string? accessToken, string? refreshToken, CancellationToken ct)
    {
        var current = ++session;
        var before = UserProfile;
        (isSettled, hasSignedOut, MustSignInAgain) = (false, false, false);
        Settings.SignOut();
        (Settings.AccessToken, Settings.RefreshToken) = (accessToken, renewing = refreshToken);
        var error = await UpdateProfile(ct);
        // The new user's profile couldn't be read, and the last user's tokens are gone. So no user is signed in.
        if (session == current && ReferenceEquals(UserProfile, before))
            UserProfile = null;
        return await Settle(current, error, ct);
    }

    /// <summary>The second half of a sign-in, after the profile was read.</summary>
    private async Task<Exception?> Settle(int current, Exception? error, CancellationToken ct)
    {
        try
        {
            CheckSession(current);
            ct.ThrowIfCancellationRequested();
            if (error is not null)
                return error;
            if (PushTokens is not null && await PushTokens.SaveClientDeviceToken() is { } refusal)
                return refusal;
            CheckSession(current);
            isSettled = true;
            Reports?.SendStartedEvent();
            await TellUserUpdated(ct);
            return null;
        }
        catch (Exception failure)
        {
            return failure;
        }
    }

    /// <summary>Starts all handlers at once, and waits for the last one. Failures of the others are only logged.</summary>
    private Task TellUserUpdated(CancellationToken ct)
    {
        var last = Task.CompletedTask;
        foreach (var handler in Delegate.EnumerateInvocationList(OnUserUpdated))
        {
            last.Forget();
            last = Started(handler);
        }
        return last;

        async Task Started(Func<CancellationToken, Task> handler) => await handler(ct);
    }

    /// <summary>
    /// Saves the tokens that the backend has renewed. A guest account can
    /// only be opened with them, so the guest's own file gets them, too.
    /// </summary>
    private void KeepTokens(string accessToken, string? refreshToken)
    {
        Log.Info("[UserManager] JWT tokens were refreshed.");
        if (IsGuestOfDevice)
            SaveGuestCredentials(accessToken, refreshToken);
        renewing = refreshToken;
        SaveUserCredentials(accessToken, refreshToken);
    }

    /// <summary>Saves the credentials of a new sign-in. Those of the last one count no longer, even if their file couldn't be read.</summary>
    private void ReplaceUserCredentials(string? accessToken, string? refreshToken)
    {
        userFile.Delete();
        SaveUserCredentials(accessToken, refreshToken);
    }

    private void SaveUserCredentials(string? accessToken, string? refreshToken) =>
        userFile.Save(userCredentials = new(null, null, accessToken, refreshToken));

    private void SaveGuestCredentials(string? accessToken, string? refreshToken) =>
        guests.Replace(new(null, null, accessToken, refreshToken));

    private void CheckSession(int expected)
    {
        if (session != expected)
            throw new OperationCanceledException("The user has signed in or out in the meantime.");
    }
}
