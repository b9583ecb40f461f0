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

    /// <summary>
    /// Closes the account, which erases its user, and signs out, all in one: nobody stays signed in to an account that is gone.
    /// </summary>
    /// <param name="password">Null for a guest.</param>
    public Task<Exception?> Deactivate(string? password) => AppManager.Try(async () =>
    {
        var user = users.UserProfile!;
        if (password is not null)
            await backend.Call(AuthApi.AuthLogin.With(new() { Username = user.Email, Password = password }));
        try
        {
            await backend.Call(AuthApi.DisableAccount.With(user.UserId));
        }
        catch (HttpRequestException)
        {
            // It may have worked all the same, and only the answer got lost.
            if (await IsKnown())
                throw;
        }
        ZORAnalytics.Deactivate();
        if (user.IsGuest)
            await users.ResetGuestData(CancellationToken.None);
        await users.TryLogout();
    });

    /// <summary>Whether the backend knows who is signed in here.</summary>
    private async Task<bool> IsKnown()
    {
        try
        {
            await backend.Call(UserApi.UserPing);
            return true;
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            return false;
        }
    }
}
