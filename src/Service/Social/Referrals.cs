using Dapper;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Social;

/// <summary>
/// What a friend's link promises to those who register by it: both are rewarded and become friends, as soon as the new user's address is
/// confirmed. Otherwise a friend who mistypes the address and registers once more would count twice.
/// </summary>
internal static class Referrals
{
    public static void Note(Call call, long userId, long friendId) => call.Data.Execute(
        "INSERT INTO referral (user_id, friend_id, agreed) SELECT @userId, id, @Agreed FROM user WHERE id = @friendId AND id <> @userId",
        new { userId, friendId, Agreed = Friends.HasAgreed(call, userId, friendId) });

    /// <summary>Keeps the promise, unless the address is still to be confirmed.</summary>
    public static void Keep(Call call, long userId)
    {
        if (!Users.IsConfirmed(call, Users.Get(call, userId)))
            return;
        var (friend, agreed) = call.Data.QuerySingleOrDefault<(long, bool)>(
            "DELETE FROM referral WHERE user_id = @userId RETURNING friend_id, agreed", new { userId });
        if (friend == 0)
            return;
        Goals.Count(call, userId, GoalEvent.ReferredByFriend);
        Goals.Count(call, friend, GoalEvent.ReferredFriend);
        if (!agreed || !Friends.HasRoom(call, friend))
            return;
        Friends.Join(call, userId, friend);
        // The user's app doesn't expect a friend now.
        call.Tell(userId, EventMessageEnumDTO.EFriendInviteAccepted);
    }
}
