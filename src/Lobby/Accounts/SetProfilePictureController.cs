using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Lets the user add a photo, or skip that.</summary>
/// <param name="hasSetAvatar">Whether the user chose an avatar just before, and can go back to that.</param>
public sealed class SetProfilePictureController(AppPass app, bool hasSetAvatar)
{
    public enum Selection
    {
        /// <summary>The user went back, which leaves the wizard.</summary>
        Cancel,
        Back,

        /// <summary>The step is done, and the user has a name already.</summary>
        Complete,
        Next,
    }

    public async Task<Selection> Execute(CancellationToken ct)
    {
        await using var view = await app.Screens.Open(() => new SetProfilePictureView(), ct);
        while (true)
        {
            var turnedBack = false;
            Picture? picture = null;
            await AsyncFlow.Branch()
                .AddBranch(view.Back.Select, () => turnedBack = true)
                .AddBranch(view.Skip.Select)
                .AddBranch(view.SelectConfirmed, confirmed => picture = confirmed)
                .Await(ct);
            ct.ThrowIfCancellationRequested();
            if (turnedBack)
                return hasSetAvatar ? Selection.Back : Selection.Cancel;
            if (picture is not null && !await view.Do(() => app.Users.ChangeProfilePicture(picture), ct))
                continue;
            ZORAnalytics.Signup("proprietary", "select_profile_picture");
            return string.IsNullOrEmpty(app.Users.UserProfile?.DisplayName) ? Selection.Next : Selection.Complete;
        }
    }
}
