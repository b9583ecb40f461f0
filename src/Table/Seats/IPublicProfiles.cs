using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>What the app knows of the people at an online table, and can do about them.</summary>
public interface IPublicProfiles
{
    Task<UserRatingData> GetUserRating(long userId, CancellationToken ct);

    /// <summary>Whether it is somebody else's.</summary>
    bool IsValidOtherHash(string? userHash);

    bool IsInFriendsList(string userHash);

    /// <summary>Whether somebody was asked, and hasn't answered yet.</summary>
    bool IsInvitePending(long userId);

    /// <summary>Asks somebody to be friends. Once that has worked, the list of friends or the requests tell of it.</summary>
    Task InviteFriend(long userId);
}
