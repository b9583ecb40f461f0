using Dapper;

namespace Tavorin.Zorvik.Service.Social;

internal static class Friends
{
    /// <summary>The most friends of a user, and the most requests in a list: when an app asks for them, each profile is looked up.</summary>
    private const int MostFriends = 1000;

    /// <summary>How many requests of one user can wait for an answer.</summary>
    private const int MostOpen = 100;

    private const string Delete = "DELETE FROM friend_request WHERE from_id = @from AND to_id = @to";

    public static List<UserProfilePublicDTO> Of(Call call, long userId) =>
    [
        .. call.Data.Query<User>(
            "SELECT user.* FROM friend JOIN user ON id = friend_id WHERE user_id = @userId ORDER BY display_name", new { userId })
            .AsList().Select(friend => Users.PublicProfile(call, friend)),
    ];

    public static FriendInviteListDTO RequestsTo(Call call, long userId) => Requests(call, "to_id = @userId", userId);

    public static FriendInviteListDTO RequestsFrom(Call call, long userId) => Requests(call, "from_id = @userId", userId);

    public static void Ask(Call call, long from, long to)
    {
        CheckAccounts(call, from, to, needConfirmed: [from, to]);
        if (AreFriends(call, from, to))
            return;
        // If two users ask each other, both have agreed.
        if (Accept(call, asked: from, from: to))
        {
            // This user's app has only sent a request, and doesn't expect a friend yet.
            call.Tell(from, EventMessageEnumDTO.EFriendInviteAccepted);
            return;
        }
        CheckRoom(call, from);
        if (call.Data.ExecuteScalar<int>("SELECT COUNT(*) FROM friend_request WHERE from_id = @from AND to_id <> @to", new { from, to }) >= MostOpen)
            throw new Refusal("TOO_MANY_REQUESTS", "Too many people have not answered yet.");
        if (call.Data.Execute(
            "INSERT OR IGNORE INTO friend_request (from_id, to_id, created_at) VALUES (@from, @to, @Now)", new { from, to, call.Now }) == 0)
            return;
        call.CountForUser(Limit.FriendRequests);
        call.Tell(to, EventMessageEnumDTO.ENewFriendInvites);
        call.Tell(from, EventMessageEnumDTO.ERefreshFriendInviteOutbox);
    }

    public static void Cancel(Call call, long from, long to)
    {
        if (call.Data.Execute(Delete, new { from, to }) > 0)
            call.Tell(to, EventMessageEnumDTO.EFriendInviteCancelled);
    }

    public static void Answer(Call call, long asked, long from, bool yes)
    {
        if (yes)
        {
            if (!Accept(call, asked, from) && !AreFriends(call, asked, from))
                throw Refusal.NotAsked;
        }
        else if (call.Data.Execute(Delete, new { from, to = asked }) > 0)
            call.Tell(from, EventMessageEnumDTO.EFriendInviteDeclined);
    }

    /// <summary>Makes two users friends at once. That needs the friend's link: a user who gives it away has agreed.</summary>
    public static void Add(Call call, long userId, long friendId)
    {
        CheckAccounts(call, userId, friendId, needConfirmed: [userId]);
        if (AreFriends(call, userId, friendId))
            return;
        if (!HasAgreed(call, userId, friendId))
            throw Refusal.NotInvited;
        Join(call, userId, friendId);
    }

    /// <summary>Whether the request contains the friend's link, and the friend has not removed the user from the friends before.</summary>
    public static bool HasAgreed(Call call, long userId, long friendId) => call.Data.ExecuteScalar<bool>(
        """
        SELECT EXISTS (SELECT 1 FROM user WHERE id = @friendId AND email IS NOT NULL AND @FriendLink = hash || '-' || link_secret COLLATE NOCASE)
            AND NOT EXISTS (SELECT 1 FROM parted WHERE user_id = @friendId AND friend_id = @userId)
        """,
        new { userId, friendId, call.Request.FriendLink });

    /// <summary>If a link ends in the user's hash, adds the user's secret to it.</summary>
    public static string? Sign(Call call, string? link) => call.Data.ExecuteScalar<string?>(
        "SELECT @link || '-' || link_secret FROM user WHERE id = @UserId AND @link LIKE '%=' || hash", new { call.UserId, link }) ?? link;

    public static void Part(Call call, long userId, long friendId)
    {
        if (call.Data.Execute(
            "DELETE FROM friend WHERE (user_id, friend_id) IN (VALUES (@userId, @friendId), (@friendId, @userId))", new { userId, friendId }) == 0)
            return;
        call.Data.Execute("INSERT OR IGNORE INTO parted (user_id, friend_id) VALUES (@userId, @friendId)", new { userId, friendId });
        // There is no event for the end of a friendship. After this one, too, the friend's app reads the list of friends.
        call.Tell(friendId, EventMessageEnumDTO.EFriendInviteAccepted);
    }

    /// <summary>A user is about to be erased: friends, and all with an open request from or to this user, read their lists again.</summary>
    public static void TellOfErasure(Call call, long userId)
    {
        foreach (var other in call.Data.Query<long>(
            """
            SELECT friend_id FROM friend WHERE user_id = @userId
            UNION SELECT to_id FROM friend_request WHERE from_id = @userId
            UNION SELECT from_id FROM friend_request WHERE to_id = @userId
            """,
            new { userId }).AsList())
            call.Tell(other, EventMessageEnumDTO.EFriendInviteAccepted);
    }

    public static bool AreFriends(Call call, long userId, long friendId) => call.Data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM friend WHERE user_id = @userId AND friend_id = @friendId)", new { userId, friendId });

    /// <summary>
    /// Refuses guests, and the given users if they have not confirmed their address: one person could have any number of such accounts. This
    /// happens before the transaction, so that other requests don't wait.
    /// </summary>
    private static void CheckAccounts(Call call, long userId, long friendId, long[] needConfirmed)
    {
        var users = call.DataBefore.Query<User>("SELECT * FROM user WHERE id IN (@userId, @friendId)", new { userId, friendId }).AsList();
        if (userId == friendId)
            throw Refusal.Invalid("friend");
        if (users.Count < 2)
            throw Refusal.NotFound;
        if (users.Exists(user => user.IsGuest))
            throw new Refusal("GUEST", "Only people with an account can be friends.");
        if (users.Exists(user => needConfirmed.Contains(user.Id) && !Users.IsConfirmed(call, user)))
            throw new Refusal("EMAIL_NOT_CONFIRMED", "Only people with a confirmed address can be friends.");
    }

    /// <summary>Accepts a friend request; false if there was none.</summary>
    private static bool Accept(Call call, long asked, long from)
    {
        if (call.Data.Execute(Delete, new { from, to = asked }) == 0)
            return false;
        Join(call, asked, from);
        return true;
    }

    /// <summary>Makes two users friends, and tells the friend, who has asked or invited the user before.</summary>
    public static void Join(Call call, long userId, long friendId)
    {
        CheckRoom(call, userId);
        if (!HasRoom(call, friendId))
            throw new Refusal("FRIEND_HAS_TOO_MANY", "The friend can't have more than 1,000 friends.");
        call.Data.Execute(
            """
            INSERT OR IGNORE INTO friend (user_id, friend_id) VALUES (@userId, @friendId), (@friendId, @userId);
            DELETE FROM friend_request WHERE (from_id, to_id) IN (VALUES (@userId, @friendId), (@friendId, @userId));
            DELETE FROM parted WHERE (user_id, friend_id) IN (VALUES (@userId, @friendId), (@friendId, @userId))
            """,
            new { userId, friendId });
        call.Tell(friendId, EventMessageEnumDTO.EFriendInviteAccepted);
    }

    /// <summary>Whether a user can have one more friend.</summary>
    public static bool HasRoom(Call call, long userId) =>
        call.Data.ExecuteScalar<int>("SELECT COUNT(*) FROM friend WHERE user_id = @userId", new { userId }) < MostFriends;

    private static void CheckRoom(Call call, long userId)
    {
        if (!HasRoom(call, userId))
            throw new Refusal("TOO_MANY_FRIENDS", "A user can't have more than 1,000 friends.");
    }

    private static FriendInviteListDTO Requests(Call call, string which, long userId)
    {
        var me = Users.PublicProfile(call, userId);
        return new()
        {
            Invites =
            [
                .. call.Data.Query<(long From, long To, long CreatedAt)>(
                    $"SELECT from_id, to_id, created_at FROM friend_request WHERE {which} ORDER BY created_at LIMIT {MostFriends}",
                    new { userId })
                    .AsList().Select(request => new FriendInviteDTO
                    {
                        FromUser = request.From == userId ? me : Users.PublicProfile(call, request.From),
                        ToUser = request.To == userId ? me : Users.PublicProfile(call, request.To),
                        DateCreated = Call.Date(request.CreatedAt),
                    }),
            ],
        };
    }
}
