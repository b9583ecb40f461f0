using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Asks for the name that others see.</summary>
public sealed class SetDisplayNameController
{
    /// <summary>Answers whether the user has one now; otherwise they went back.</summary>
    public async Task<bool> Execute(CancellationToken ct)
    {
        var users = DI.Get<UserManager>();
        var me = users.UserProfile!;
        await using var view = await DI.Get<ViewController>().Open(() => new SetDisplayNameView().Showing(me), ct);
        while (await view.SelectDisplayName(ct) is { } name)
        {
            if (await view.Do(() => AppManager.Try(() => Save(name)), ct))
                return true;
        }
        return false;

        async Task Save(string name)
        {
            await DI.Get<ApiClient>().Call(UserApi.SetUserDisplayName.With(me.UserId, new() { DisplayName = name }));
            await users.UpdateProfile(CancellationToken.None);
            ZORAnalytics.Signup("proprietary", "select_display_name");
        }
    }
}
