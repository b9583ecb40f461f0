using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.People;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>A visit to the side menu.</summary>
public sealed class SideBarFlow(AppPass app)
{
    public enum Result
    {
        /// <summary>The user has only closed the menu.</summary>
        None,
        OpenSettings,
        Logout,

        /// <summary>A guest has made an account, and the app begins anew with it.</summary>
        CloseLanding,
    }

    public async Task<Result> Execute(CancellationToken ct)
    {
        var result = Result.None;
        await using (var menu = await app.Screens.Open(() => new SideMenuView(), ct, menu => menu.SetData(new(app.Users.UserProfile!, app.Host))))
        {
            await AsyncFlow.Branch()
                .AddBranch(menu.SelectGone)
                .AddBranch(menu.Settings.Select, () => result = Result.OpenSettings)
                .AddBranch(menu.Logout.Select, () => result = Result.Logout)
                .AddBranch(menu.Register.Select, () => result = Result.CloseLanding)
                .On(menu.UserId.Select, token => UserIdVisualViewHelper.ShareSocial(app.Users, menu.UserId, token))
                .Await(ct);
        }
        if (result == Result.CloseLanding && !await new RegisterFlow(app).ConvertGuest(ct))
            result = Result.None;
        return result;
    }
}
