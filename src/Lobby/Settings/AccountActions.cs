using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Changes to an account that nobody makes but its user, here. The failure of each has been reported, and is its result.</summary>
internal sealed class AccountActions
{
    private readonly ApiClient backend = DI.Get<ApiClient>();
    private readonly UserManager users = DI.Get<UserManager>();

    public Task<Exception?> ChangeName(string newDisplayName) => AppManager.Try(async () =>
    {
        await backend.Call(UserApi.SetUserDisplayName.With(users.UserProfile!.UserId, new() { DisplayName = newDisplayName }));
        await users.UpdateProfile();
        ZORAnalytics.ChangeDisplayName();
    });

    /// <summary>Has a letter sent by which the user gets a new password.</summary>
    public Task<Exception?> ResetPassword() =>
        AppManager.Try(() => backend.Call(AuthApi.RequestPasswordResetEmail.With(users.UserProfile!.Email!)));

    /// <summary>Closes the account for good and signs its user out, all in one: nobody stays signed in to an account that is closed.</summary>
    public Task<Exception?> Deactivate(string password) => AppManager.Try(async () =>
    {
        var (user, email) = (users.UserProfile!.UserId, users.UserProfile.Email);
        await SignIn();
        try
        {
            await backend.Call(AuthApi.DisableAccount.With(user));
        }
        catch (HttpRequestException)
        {
            // It may have worked all the same, and only the answer got lost.
            if (await CanSignIn())
                throw;
        }
        ZORAnalytics.Deactivate();
        await users.Logout();

        Task SignIn() => backend.Call(AuthApi.AuthLogin.With(new() { Username = email, Password = password }));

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
