using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Friends;

public enum InviteOutcome
{
    Sent,

    /// <summary>No user has this id, or it is the user's own.</summary>
    NotFound,
    AlreadyFriends,
    AlreadyInvited,

    /// <summary>The request failed, with an error to show.</summary>
    Failed,
}

public static class FriendInvitation
{
    /// <summary>Sends a friend request to the user with this id.</summary>
    public static async Task<(InviteOutcome Outcome, Exception? Error)> Invite(this FriendManager friends, string userId)
    {
        var (user, error) = await friends.FindOtherUserNotSelf(userId);
        if (error is not null)
            return (InviteOutcome.Failed, error);
        if (user is null)
            return (InviteOutcome.NotFound, null);
        if (friends.IsFriend(user))
            return (InviteOutcome.AlreadyFriends, null);
        if (friends.IsInvitePending(user.UserId))
            return (InviteOutcome.AlreadyInvited, null);
        error = await friends.InviteFriend(user);
        // If the other user has sent a request, too, both are friends now.
        return (error is not null ? InviteOutcome.Failed : friends.IsFriend(user) ? InviteOutcome.AlreadyFriends : InviteOutcome.Sent, error);
    }

    /// <summary>Tells the user why no friend request was sent.</summary>
    public static Task Tell(this InviteOutcome outcome, CancellationToken ct) => Dialog.Tell(
        "view.friends.friends.message." + outcome switch
        {
            InviteOutcome.AlreadyFriends => "already_friends",
            InviteOutcome.AlreadyInvited => "already_invited",
            _ => "friend_not_found",
        },
        ct);
}
