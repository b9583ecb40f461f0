using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Asks for the name that others see.</summary>
public sealed class SetDisplayNameController(AppPass app)
{
    /// <summary>Answers whether the user has a name now. If not, the user went back.</summary>
    public async Task<bool> Execute(CancellationToken ct)
    {
        var me = app.Users.UserProfile!;
        await using var view = await app.Screens.Open(() => new SetDisplayNameView().Showing(me), ct);
        while (await view.SelectDisplayName(ct) is { } name)
        {
            if (await view.Do(() => AppManager.Try(() => Save(name)), ct))
                return true;
        }
        return false;

        async Task Save(string name)
        {
            await app.Backend.Client.Call(UserApi.SetUserDisplayName.With(me.UserId, new() { DisplayName = name }));
            await app.Users.UpdateProfile(CancellationToken.None);
            ZORAnalytics.Signup("proprietary", "select_display_name");
        }
    }
}
