using Tavorin.Nimbrel.Views.Dialogs;

namespace Tavorin.Zorvik.App.Friends;

public enum InviteOutcome
{
    Sent,

    /// <summary>Nobody has this id, or it is one's own.</summary>
    NotFound,
    AlreadyFriends,
    AlreadyInvited,

    /// <summary>There is an error to be told.</summary>
    Failed,
}

public static class FriendInvitation
{
    /// <summary>Asks whoever has an id to be friends.</summary>
    public static async Task<(InviteOutcome Outcome, Exception? Error)> Invite(this FriendManager friends, string userId)
    {
        var (user, error) = await friends.FindOtherUserNotSelf(userId);
        if (error is not null)
            return (InviteOutcome.Failed, error);
        if (user is null)
            return (InviteOutcome.NotFound, null);
        if (friends.IsFriend(user))
            return (InviteOutcome.AlreadyFriends, null);
        if (friends.FriendInviteList.Any(request => request.ToUser.UserId == user.UserId))
            return (InviteOutcome.AlreadyInvited, null);
        error = await friends.InviteFriend(user);
        return (error is null ? InviteOutcome.Sent : InviteOutcome.Failed, error);
    }

    /// <summary>Says why nobody was asked.</summary>
    public static Task Tell(this InviteOutcome outcome, CancellationToken ct) => Dialog.Tell(
        "view.friends.friends.message." + outcome switch
        {
            InviteOutcome.AlreadyFriends => "already_friends",
            InviteOutcome.AlreadyInvited => "already_invited",
            _ => "friend_not_found",
        },
        ct);
}
