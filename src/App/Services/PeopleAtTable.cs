/*
 * Passes an online table's questions about people on to the friend manager or the ranking helper;
 * only an invitation from a seat has steps of its own.
 */
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.App.Services;

/// <summary>The friends and the ratings, as an online table asks for them.</summary>
public sealed class PeopleAtTable(FriendManager friends, LeaderboardRankingHelper rankings) : ISeatFriends, IPublicProfiles
{
    public Task<bool> CanInvite(string userHash, CancellationToken ct) => Task.FromResult(friends.IsNotInFriendsList(userHash));

    public Task<bool> IsInvitePending(string userHash, CancellationToken ct) => friends.IsInvitePending(userHash);

    /// <summary>Whoever was asked is not asked again, unless it went wrong.</summary>
    public async Task Invite(PlayerInviteUI seat, CancellationToken ct)
    {
        // Set before the first await, so the seat counts as pending while the lookup and the
        // request run.
        seat.SetPendingInvite(true);
        var (user, error) = await friends.FindOtherUserNotSelf(seat.UserHash);
        // With a user, the outcome of the invitation replaces the lookup's error; without one,
        // that error stays.
        if (user is not null)
            error = await friends.InviteFriend(user);
        if (error is null)
            return;
        // Taken back before the dialog is awaited, so the seat isn't pending while the error is
        // read.
        seat.SetPendingInvite(false);
        await Dialog.ShowException(error, ct);
    }

    public Task<UserRatingData> GetUserRating(long userId, CancellationToken ct) => rankings.GetUserRating(userId, ct);

    public bool IsValidOtherHash(string? userHash) => friends.IsValidOtherHash(userHash);

    public bool IsInFriendsList(string userHash) => friends.IsInFriendsList(userHash);

    public bool IsInvitePending(long userId) => friends.IsInvitePending(userId);

    public Task InviteFriend(long userId) => friends.InviteFriend(userId);
}
