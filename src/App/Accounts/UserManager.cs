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

/// <summary>Knows who is signed in, signs people in and out, and keeps on the device what signs them in again at the next start.</summary>
/// <param name="backend">Speaks for whoever is signed in.</param>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="server">The address of a server, which knows its own users; null for the backend within the app.</param>
public sealed partial class UserManager(ApiClient backend, string folder, string? server = null)
{
    /// <summary>The only way to sign in is the app's own.</summary>
    private const string Method = "proprietary";

    private readonly UserPersistence userFile = new(folder, UserPersistence.UserFile, server);
    private readonly UserPersistence guestFile = new(folder, UserPersistence.GuestUserFile, server);

    private UserCredentialsData? userCredentials;

    /// <summary>Counts those who wanted to sign in or out. The last one gets it; what comes in for the others is of no use any more.</summary>
    private int session;

    private readonly AnswerOrder profiles = new(), preferences = new();

    /// <summary>How many people's wishes to sign in are under way.</summary>
    private int wishes;

    /// <summary>Whether the last sign-in is complete: the backend knows where to find the user, and everybody here has been told.</summary>
    private bool isSettled;

    /// <summary>Whether somebody has signed out, here or elsewhere, since the app was started.</summary>
    private bool hasSignedOut;

    /// <summary>What gets the next access token for whoever signed in last.</summary>
    private string? renewing;

    /// <summary>Raised after each reading of the profile.</summary>
    public event Action? OnProfileUpdated;

    /// <summary>Raised after each sign-in, which waits for the handler that came last.</summary>
    public event Func<CancellationToken, Task>? OnUserUpdated;

    /// <summary>Raised when somebody else is signed in than before, or nobody: what was kept for the last one is of no use any more.</summary>
    public event Action? OnUserChanged;

    /// <summary>Null while nobody is signed in.</summary>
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

    /// <summary>Makes whoever follows it a friend.</summary>
    public string? LoggedInUserFriendReferralLink { get; private set; }

    public bool LoggedIn => UserProfile is not null;

    /// <summary>What opens the guest account of this device, if it has one.</summary>
    public UserCredentialsData? GuestUserCredentials { get; private set; }

    /// <summary>Tells the backend of each sign-in.</summary>
    public AppServices? Reports { private get; set; }

    /// <summary>Tells it where to find the user.</summary>
    public PushTokenService? PushTokens { private get; set; }

    /// <summary>Fetches the user's picture, so that no screen has to wait for it.</summary>
    public Func<AssetData, Task> CacheMediaAsset { private get; set; } = _ => Task.CompletedTask;

    private Configuration Settings => backend.Configuration;

    /// <summary>Whether whoever signed in last did so as the guest of this device.</summary>
    private bool IsGuestOfDevice => GuestUserCredentials is { RefreshToken.Length: > 0 } guest && guest.RefreshToken == renewing;

    /// <summary>Signs in whoever was signed in when the app ended.</summary>
    public async Task Initialize(CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        backend.OnJwtTokensRefreshed += KeepTokens;
        backend.OnSessionEnded += () =>
        {
            // Somebody who is only just signing in hears of it from there.
            if (LoggedIn && wishes == 0)
                EndSession();
        };
        userCredentials = await Load(userFile);
        GuestUserCredentials = await Load(guestFile);
        await LoginAgain();
    }

    /// <summary>Signs in whom this device remembers. Without anybody there is nothing to do, and no failure.</summary>
    public async Task<Exception?> LoginAgain() => Has(userCredentials) ? await SetUser(userCredentials!)
        : FeatureFlags.Enabled(FeatureFlagsConstants.GuestAutoLogin) && Has(GuestUserCredentials) ? await SetUser(GuestUserCredentials!)
        : null;

    /// <summary>
    /// What the app does again and again, by itself: it signs in whom this device remembers, if a lost connection has kept them out since
    /// the start, and makes up for what else one has left undone. Whoever is signing in goes first, and whoever has signed out stays so.
    /// </summary>
    public async Task KeepSignedIn(CancellationToken ct)
    {
        await Clock.NextFrameWhen(() => wishes == 0, ct);
        if (LoggedIn && !isSettled)
            await Settle(session, await UpdateProfile(ct), ct);
        if (!LoggedIn && !hasSignedOut)
            await LoginAgain();
    }

    /// <summary>Whether it worked is to be read from <see cref="UserProfile"/>: a wrong password is no failure.</summary>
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
    /// Reads anew who is signed in. A failure has been reported; what was read before it holds, and so does what was asked for later.
    /// </summary>
    public async Task<Exception?> UpdateProfile(CancellationToken ct)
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
                // The answer to an upgrade got lost. Whoever signs out now must not come back as the guest.
                SaveUserCredentials(Settings.AccessToken, Settings.RefreshToken);
                ForgetGuest();
            }
            var picture = profile.ProfileImage is { } image ? CacheMediaAsset(image) : Task.CompletedTask;
            await Task.WhenAll(ReadPreferences(), MakeReferralLink(), picture);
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

    /// <summary>Ends the session on this device at once, whatever the backend says.</summary>
    public Task<Exception?> Logout()
    {
        Log.Info("[UserManager] Logout");
        // The request has the token by the time that this one loses it.
        AppManager.Try(() => backend.Call(AuthApi.AuthLogout)).Forget();
        EndSession();
        return Task.FromResult<Exception?>(null);
    }

    public Task TryLogout() => LoggedIn ? Logout() : Task.CompletedTask;

    public static bool IsWrongPassword(Exception? error) =>
        error is ApiException { ErrorContent: ServiceExceptionDTO { Error: "WRONG_CREDENTIALS" } };

    private static bool Has(UserCredentialsData? credentials) =>
        credentials is { AccessToken.Length: > 0 } or { UserName.Length: > 0, Password.Length: > 0 };

    /// <summary>What can't be read is reported, and counts as nothing.</summary>
    private static async Task<UserCredentialsData?> Load(UserPersistence file)
    {
        UserCredentialsData? credentials = null;
        await AppManager.Try(() =>
        {
            credentials = file.Load();
            return Task.CompletedTask;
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
        UserProfile = null;
        ZORAnalytics.Logout();
    }

    private Task<Exception?> SetUser(UserCredentialsData credentials, CancellationToken ct = default) =>
        credentials is { AccessToken.Length: > 0 }
            ? SetUserOAuth2(credentials.AccessToken, credentials.RefreshToken, ct)
            : LoginGetOAuth2Token(credentials.UserName!, credentials.Password!, ct);

    /// <summary>Its failure was reported, unless name and password don't belong together.</summary>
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
        SaveUserCredentials(tokens.AccessToken, tokens.RefreshToken);
        return await SetUserOAuth2(tokens.AccessToken, tokens.RefreshToken, ct);
    }

    /// <summary>From now on the tokens speak for the user, who is signed in once the profile was read.</summary>
    private async Task<Exception?> SetUserOAuth2(string? accessToken, string? refreshToken, CancellationToken ct)
    {
        var current = ++session;
        var before = UserProfile;
        isSettled = false;
        Settings.SignOut();
        (Settings.AccessToken, Settings.RefreshToken) = (accessToken, renewing = refreshToken);
        var error = await UpdateProfile(ct);
        // The tokens of whoever was signed in before have gone.
        if (session == current && ReferenceEquals(UserProfile, before))
            UserProfile = null;
        return await Settle(current, error, ct);
    }

    /// <summary>The second half of a sign-in, for which the profile must have been read.</summary>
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

    /// <summary>All handlers begin together. What becomes of all but the last is their own business, and the log's.</summary>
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

    /// <summary>The backend has renewed the tokens. Of a guest these are the only key, so they are kept in the guest's own file, too.</summary>
    private void KeepTokens(string accessToken, string? refreshToken)
    {
        Log.Info("[UserManager] JWT tokens were refreshed.");
        if (IsGuestOfDevice)
            SaveGuestCredentials(accessToken, refreshToken);
        renewing = refreshToken;
        SaveUserCredentials(accessToken, refreshToken);
    }

    private void SaveUserCredentials(string? accessToken, string? refreshToken) =>
        userFile.Save(userCredentials = new(null, null, accessToken, refreshToken));

    private void SaveGuestCredentials(string? accessToken, string? refreshToken) =>
        guestFile.Save(GuestUserCredentials = new(null, null, accessToken, refreshToken));

    private void CheckSession(int expected)
    {
        if (session != expected)
            throw new OperationCanceledException("Somebody has signed in or out in the meantime.");
    }
}
