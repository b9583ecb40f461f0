using Dapper;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>Invitations to private rooms. Each is for one user.</summary>
internal static class Invitations
{
    public static UserRoomInviteListDTO To(Call call, long userId) => List(call, "to_id = @userId", userId);

    public static UserRoomInviteListDTO From(Call call, long userId) => List(call, "from_id = @userId", userId);

    /// <param name="call">The request of the host.</param>
    /// <param name="room">The host's room.</param>
    /// <param name="userId">The friend.</param>
    /// <param name="wish">The seat that the host has chosen for the friend.</param>
    public static void Send(Call call, Room room, long userId, long? wish)
    {
        // An invitation interrupts the invited user, so only friends may send one.
        if (!Friends.AreFriends(call, call.UserId, userId))
            throw new Refusal("NOT_FRIENDS", "Only friends can be invited.");
        call.Data.Execute(
            """
            INSERT OR IGNORE INTO room_invite (room_id, from_id, to_id, token, created_at, position)
            VALUES (@Id, @HostId, @userId, @Token, @Now, @Seat)
            """,
            new { room.Id, room.HostId, userId, Token = $"{Guid.NewGuid()}", call.Now, Seat = Rooms.ChooseSeat(call, room, wish) });
        call.Tell(userId, EventMessageEnumDTO.ENewRoomInvites);
    }

    public static void Cancel(Call call, Room room, long userId)
    {
        if (Remove(call, room.Id, userId) is not null)
            call.Tell(userId, EventMessageEnumDTO.ERoomInviteCancelled);
    }

    public static void CancelAll(Call call, Room room)
    {
        foreach (var userId in call.Data.Query<long>("SELECT to_id FROM room_invite WHERE room_id = @Id", new { room.Id }).AsList())
            Cancel(call, room, userId);
    }

    public static void Decline(Call call, long roomId, long userId)
    {
        if (Remove(call, roomId, userId) is { } host)
            call.Tell(host, EventMessageEnumDTO.ERoomInviteDeclined);
    }

    public static void Accept(Call call, Room room, string? token)
    {
        // It ends before the user enters the room, because the host may move to strangers then, which would cancel it.
        var (host, seat) = call.Data.QuerySingleOrDefault<(long, long)>(
            "DELETE FROM room_invite WHERE room_id = @Id AND to_id = @UserId AND token = @token RETURNING from_id, position",
            new { room.Id, call.UserId, token });
        if (host == 0)
            throw Refusal.NotInvited;
        Rooms.Enter(call, room, call.UserId, seat);
        call.Tell(host, EventMessageEnumDTO.ERefreshRoomInviteOutbox);
    }

    public static bool Has(Call call, long roomId, long userId) => call.Data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM room_invite WHERE room_id = @roomId AND to_id = @userId)", new { roomId, userId });

    /// <summary>The seats of users who are invited to a room and haven't answered yet.</summary>
    public static IEnumerable<long> Seats(Call call, Room room) => call.Data.Query<long>(
        "SELECT position FROM room_invite WHERE room_id = @Id", new { room.Id });

    /// <summary>Deletes an invitation, and yields its sender.</summary>
    private static long? Remove(Call call, long roomId, long userId) => call.Data.ExecuteScalar<long?>(
        "DELETE FROM room_invite WHERE room_id = @roomId AND to_id = @userId RETURNING from_id", new { roomId, userId });

    private static UserRoomInviteListDTO List(Call call, string which, long userId) => new()
    {
        Invite =
        [
            .. call.Data.Query<(long Room, long From, long To, string Token, long CreatedAt, long Seat)>(
                $"""
                SELECT room_id, from_id, to_id, token, created_at, position FROM room_invite JOIN room ON room.id = room_id
                WHERE {which} AND state = 'Open' ORDER BY created_at, position
                """,
                new { userId })
                .AsList().Select(invite => new RoomInviteDTO
                {
                    FromUser = Users.PublicProfile(call, invite.From),
                    ToUser = Users.PublicProfile(call, invite.To),
                    DateCreated = Call.Date(invite.CreatedAt),
                    Room = RoomRecords.Of(call, Rooms.Get(call, invite.Room)),
                    Position = invite.Seat,
                    // The host doesn't need the token.
                    AccessToken = invite.To == userId ? invite.Token : null,
                }),
        ],
    };
}
