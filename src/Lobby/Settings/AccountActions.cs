using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Services;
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

    /// <summary>
    /// Closes the account, which erases its user, and signs out, all in one: nobody stays signed in to an account that is gone.
    /// </summary>
    /// <param name="password">Null for a guest.</param>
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
            // It may have worked all the same, and only the answer got lost.
            if (await IsKnown())
                throw;
        }
        ZORAnalytics.Deactivate();
        if (user.IsGuest)
            await app.Users.ResetGuestData(CancellationToken.None);
        await app.Users.TryLogout();
    });

    /// <summary>Whether the backend knows who is signed in here.</summary>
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
