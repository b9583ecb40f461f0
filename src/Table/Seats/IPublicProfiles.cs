using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The app's access to the ratings and the friendship of the players at an online table.</summary>
public interface IPublicProfiles
{
    Task<UserRatingData> GetUserRating(long userId, CancellationToken ct);

    /// <summary>Whether the hash is that of a user, but not of this device's user.</summary>
    bool IsValidOtherHash(string? userHash);

    bool IsInFriendsList(string userHash);

    /// <summary>Whether the user has been asked to be a friend, but hasn't answered yet.</summary>
    bool IsInvitePending(long userId);

    /// <summary>Asks a user to be friends. After that, the user is in the list of friends or in that of the requests.</summary>
    Task InviteFriend(long userId);
}
