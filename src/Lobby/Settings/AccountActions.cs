using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Changes to an account that nobody makes but its user, here. The failure of each has been reported, and is its result.</summary>
internal sealed class AccountActions(AppPass app)
{

    public Task<Exception?> ChangeName(string newDisplayName) => AppManager.Try(async () =>
    {
        await app.Backend.Client.Call(UserApi.SetUserDisplayName.With(app.Users.UserProfile!.UserId, new() { DisplayName = newDisplayName }));
        await app.Users.UpdateProfile();
        ZORAnalytics.ChangeDisplayName();
    });

    /// <summary>Has a letter sent by which the user gets a new password.</summary>
    public Task<Exception?> ResetPassword() =>
        AppManager.Try(() => app.Backend.Client.Call(AuthApi.RequestPasswordResetEmail.With(app.Users.UserProfile!.Email!)));

    /// <summary>Closes the account for good and signs its user out, all in one: nobody stays signed in to an account that is closed.</summary>
    public Task<Exception?> Deactivate(string password) => AppManager.Try(async () =>
    {
        var (user, email) = (app.Users.UserProfile!.UserId, app.Users.UserProfile.Email);
        await SignIn();
        try
        {
            await app.Backend.Client.Call(AuthApi.DisableAccount.With(user));
        }
        catch (HttpRequestException)
        {
            // It may have worked all the same, and only the answer got lost.
            if (await CanSignIn())
                throw;
        }
        ZORAnalytics.Deactivate();
        await app.Users.Logout();

        Task SignIn() => app.Backend.Client.Call(AuthApi.AuthLogin.With(new() { Username = email, Password = password }));

        async Task<bool> CanSignIn()
        {
            try
            {
                await SignIn();
                return true;
            }
            catch (ApiException)
            {
                return false;
            }
        }
    });
}
