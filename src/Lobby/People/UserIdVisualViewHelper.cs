using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>Copies the user's link for friends after a press on the user's id.</summary>
public static class UserIdVisualViewHelper
{
    public static Task ShareSocial(UserManager user, CopyUserIdVisual userId, CancellationToken ct)
    {
        if (FeatureFlags.Enabled(FeatureFlagsConstants.CopyUserIdToClipboard))
            return CopyToClipboardAndAnimate(user, userId, ct);
        SocialFlow.Share(user);
        return Task.CompletedTask;
    }

    /// <summary>Copies an invitation, and says so in place of the id.</summary>
    public static Task CopyToClipboardAndAnimate(UserManager user, CopyUserIdVisual userId, CancellationToken ct)
    {
        GameLoop.Current.Machine.Clipboard =
            $"""
            Come play with me!
            Use {user.LoggedInUserFriendReferralLink} to add me as your friend.
            Alternatively use my user id {user.UserProfile?.UserHash} to add me as your friend through the app.

            """;
        return userId.AnimateCopied(ct);
    }
}
