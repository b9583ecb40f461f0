using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.App.Friends;

/// <summary>Gives an online table the user's friends and the ratings of the players.</summary>
public sealed class PeopleAtTable(FriendManager friends, LeaderboardRankingHelper rankings) : ISeatFriends, IPublicProfiles
{
    public Task<bool> CanInvite(string userHash, CancellationToken ct) => Task.FromResult(friends.IsNotInFriendsList(userHash));

    public Task<bool> IsInvitePending(string userHash, CancellationToken ct) => friends.IsInvitePending(userHash);

    /// <summary>
    /// Sends a friend request to the player on a seat, unless they are friends. The dialog with the result comes last: the
    /// table may close while it is open.
    /// </summary>
    public async Task Invite(PlayerInviteUI seat, CancellationToken ct)
    {
        ZORAnalytics.InviteFriendMidGame();
        if (!friends.IsNotInFriendsList(seat.UserHash))
            return;
        seat.SetPendingInvite(true);
        var (outcome, error) = await friends.Invite(seat.UserHash);
        seat.SetPendingInvite(outcome is InviteOutcome.Sent or InviteOutcome.AlreadyInvited);
        if (error is not null)
            await Dialog.ShowException(error, ct);
        else if (outcome != InviteOutcome.Sent)
            await outcome.Tell(ct);
    }

    public Task<UserRatingData> GetUserRating(long userId, CancellationToken ct) => rankings.GetUserRating(userId, ct);

    public bool IsValidOtherHash(string? userHash) => friends.IsValidOtherHash(userHash);

    public bool IsInFriendsList(string userHash) => friends.IsInFriendsList(userHash);

    public bool IsInvitePending(long userId) => friends.IsInvitePending(userId);

    public Task InviteFriend(long userId) => friends.InviteFriend(userId);
}
