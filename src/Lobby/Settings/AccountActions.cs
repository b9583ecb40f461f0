using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Lobby.Accounts;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Changes that users make to their account in the settings. Each one reports its failure, and returns it.</summary>
internal sealed class AccountActions(AppPass app)
{
    public Task<Exception?> ChangeName(string newDisplayName) => AppManager.Try(async () =>
    {
        await app.Backend.Client.Call(UserApi.SetUserDisplayName.With(app.Users.UserProfile!.UserId, new() { DisplayName = newDisplayName }));
        await app.Users.UpdateProfile();
        ZORAnalytics.ChangeDisplayName();
    });

    /// <summary>Sends the user a letter with a link, behind which they choose a new password.</summary>
    public Task<Exception?> ResetPassword() =>
        AppManager.Try(() => app.Backend.Client.Call(AuthApi.RequestPasswordResetEmail.With(app.Users.UserProfile!.Email!)));

    /// <summary>Erases the account, and signs the user out.</summary>
    /// <param name="password">The user's password; null for a guest.</param>
    public Task<Exception?> Deactivate(string? password) => AppManager.Try(async () =>
    {
        var user = app.Users.UserProfile!;
        if (password is not null)
            await app.Backend.Client.Call(AuthApi.AuthLogin.With(new() { Username = user.Email, Password = password }));
        try
        {
            await app.Backend.Client.Call(AuthApi.DisableAccount.With(user.UserId));
        }
        catch (HttpRequestException)
        {
            // The account may be erased already, and only the answer be lost.
            if (await IsKnown())
                throw;
        }
        ZORAnalytics.Deactivate();
        if (user.IsGuest)
            await app.Users.ResetGuestData(CancellationToken.None);
        await app.Users.TryLogout();
        // The erased user must not be welcomed back.
        app.Preferences.Remove(OnboardingController.HasSignedIn(app));
    });

    /// <summary>Whether the backend still knows the signed-in user.</summary>
    private async Task<bool> IsKnown()
    {
        try
        {
            await app.Backend.Client.Call(UserApi.UserPing);
            return true;
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            return false;
        }
    }
}
