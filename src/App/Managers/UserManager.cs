using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>Knows who is signed in, signs people in and out, and keeps on the device what signs them in again at the next start.</summary>
/// <param name="backend">Speaks for whoever is signed in.</param>
/// <param name="folder">Where the app keeps its files.</param>
public sealed class UserManager(ApiClient backend, string folder)
{
    private readonly UserPersistence userFile = new(folder, UserPersistence.UserFile);
    private readonly UserPersistence guestFile = new(folder, UserPersistence.GuestUserFile);

    private UserCredentialsData? userCredentials, guestUserCredentials;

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
            if (changed)
                OnUserChanged?.Invoke();
        }
    }

    public UserPreferencesData? UserPreferences { get; private set; }

    public bool LoggedIn => UserProfile is not null;

    /// <summary>Tells the backend of each sign-in.</summary>
    public AppServices? Reports { private get; set; }

    private Configuration Settings => backend.Configuration;

    /// <summary>Signs in whoever was signed in when the app ended.</summary>
    public async Task Initialize(CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        await AppManager.Try(() =>
        {
            userCredentials = userFile.Load();
            guestUserCredentials = guestFile.Load();
            return Task.CompletedTask;
        });
        var credentials = userCredentials is { AccessToken.Length: > 0 } ? userCredentials
            : FeatureFlags.Enabled(FeatureFlagsConstants.GuestAutoLogin) ? guestUserCredentials
            : null;
        if (credentials is { AccessToken.Length: > 0 })
            await SetUserOAuth2(credentials.AccessToken, credentials.RefreshToken, ct);
    }

    /// <summary>Whether it worked is to be read from <see cref="LoggedIn"/>: a wrong password is no failure.</summary>
    public async Task Login(UserCredentialsData credentials, CancellationToken ct)
    {
        if (credentials is not { AccessToken.Length: > 0 })
            throw new ArgumentException("Credentials invalid");
        if (await SetUserOAuth2(credentials.AccessToken, credentials.RefreshToken, ct) is { } error)
            throw error;
    }

    public Task<Exception?> UpdateProfile() => UpdateProfile(CancellationToken.None);

    /// <summary>Reads anew who is signed in. A failure has been reported.</summary>
    public async Task<Exception?> UpdateProfile(CancellationToken ct)
    {
        try
        {
            var profile = await backend.Call(UserApi.GetCurrentUser);
            ct.ThrowIfCancellationRequested();
            UserProfile = profile.Convert();
            UserPreferences = (await backend.Call(UserApi.GetUserPreferences.With(UserProfile.UserId))).Convert();
            ct.ThrowIfCancellationRequested();
            OnProfileUpdated?.Invoke();
            return null;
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
    }

    /// <summary>Ends the session on this device, whatever the backend says.</summary>
    public async Task<Exception?> Logout()
    {
        Log.Info("[UserManager] Logout");
        var goodbye = backend.Call(AuthApi.AuthLogout);
        Settings.SignOut();
        UserPreferences = null;
        UserProfile = null;
        userCredentials = null;
        userFile.Delete();
        try
        {
            await goodbye;
        }
        catch (Exception error)
        {
            Log.Exception(error);
        }
        return null;
    }

    private async Task<Exception?> SetUserOAuth2(string? accessToken, string? refreshToken, CancellationToken ct)
    {
        Settings.SignOut();
        (Settings.AccessToken, Settings.RefreshToken) = (accessToken, refreshToken);
        if (await UpdateProfile(ct) is { } error)
            return error;
        Reports?.SendStartedEvent();
        try
        {
            await (OnUserUpdated?.Invoke(ct) ?? Task.CompletedTask);
            return null;
        }
        catch (Exception failure)
        {
            return failure;
        }
    }
}
