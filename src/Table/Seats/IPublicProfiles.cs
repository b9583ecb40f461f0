using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>What the app knows of the people at an online table, and can do about them.</summary>
public interface IPublicProfiles
{
    Task<UserRatingData> GetUserRating(long userId, CancellationToken ct);

    /// <summary>Whether it is somebody else's.</summary>
    bool IsValidOtherHash(string? userHash);

    bool IsInFriendsList(string userHash);

    bool IsInvitePending(long userId);

    /// <summary>Asks somebody to be friends.</summary>
    Task InviteFriend(long userId);
}
