using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// The rooms and their seats, until a game begins. A user is in one room at a time. A private room ends when its host leaves, and guests
/// need an invitation. In a public room, <see cref="Strangers"/> gives users the free seats.
/// </summary>
internal static class Rooms
{
    /// <summary>Other processes learn only from the database that a user is still there. It is updated this often.</summary>
    private const int SecondsToNote = 10;

    public static Room Get(Call call, long id) =>
        call.Data.QuerySingleOrDefault<Room>("SELECT * FROM room WHERE id = @id", new { id }) ?? throw Refusal.NotFound;

    /// <summary>
    /// The room that an app asks for. If its user was moved to another room meanwhile, it is that one, and so the app learns of the move.
    /// </summary>
    public static Room Follow(Call call, long id) => Get(call, call.Data.ExecuteScalar<long?>(
        """
        SELECT now.room_id FROM player AS before JOIN player AS now USING (user_id)
        WHERE before.room_id = @id AND user_id = @UserId AND before.position IS NULL AND now.present AND now.device IS before.device
        """,
        new { id, call.UserId }) ?? id);

    /// <summary>The room that a user is in. Its game may be over.</summary>
    public static Room? Of(Call call, long userId) => call.Data.QuerySingleOrDefault<Room>(
        "SELECT room.* FROM player JOIN room ON room.id = room_id WHERE user_id = @userId AND present", new { userId });

    /// <summary>The room in which a user plays, or waits for the game.</summary>
    public static Room? WithGameOf(Call call, long userId) => Of(call, userId) is { State: RoomState.Open or RoomState.Playing } room ? room : null;

    public static Room Create(Call call, Game game, long? hostId)
    {
        var id = call.Data.ExecuteScalar<long>(
            """
            INSERT INTO room (game_id, host_id, public, seats, match_id, server)
            VALUES (@GameId, @hostId, @Public, @Players, @MatchId, @Server) RETURNING id
            """,
            new
            {
                GameId = game.Id,
                hostId,
                Public = hostId is null,
                game.Players,
                MatchId = $"{Guid.NewGuid()}",
                Server = GameServers.ForNewRoom(call),
            });
        return Get(call, id);
    }

    /// <summary>Gives a user a free seat. The user leaves any other room.</summary>
    /// <param name="call">The request.</param>
    /// <param name="room">A room with a free seat.</param>
    /// <param name="userId">The user.</param>
    /// <param name="wish">See <see cref="ChooseSeat"/>.</param>
    public static void Enter(Call call, Room room, long userId, long? wish = null)
    {
        call.CountGame();
        var left = Vacate(call, userId);
        Sit(call, room, userId, wish);
        if (room.Public)
            call.Data.Execute("UPDATE player SET party = @HostId WHERE room_id = @Id AND user_id = @userId", new { room.Id, room.HostId, userId });
        // Not before: strangers who move to the seat that is free now would perhaps leave an empty room behind, and the user would enter that.
        if (left is { } gameId)
            Strangers.Gather(call, gameId);
    }

    /// <summary>Notes with which device the user has joined the room.</summary>
    public static void NoteDevice(Call call, string? pushToken) => call.Data.Execute(
        "UPDATE player SET device = @Device WHERE user_id = @UserId AND present",
        new { call.UserId, Device = string.IsNullOrEmpty(pushToken) ? null : Sessions.Digest(pushToken) });

    /// <summary>Leaves the room on one device. If the user has joined with another one, such as an app that still runs, nothing changes.</summary>
    public static void LeaveOn(Call call, string? pushToken)
    {
        var isElsewhere = !string.IsNullOrEmpty(pushToken) && call.Data.ExecuteScalar<bool>(
            "SELECT EXISTS (SELECT 1 FROM player WHERE user_id = @UserId AND present AND device <> @Device)",
            new { call.UserId, Device = Sessions.Digest(pushToken) });
        if (!isElsewhere)
            Leave(call, call.UserId);
    }

    /// <summary>Takes a user out of the room, if there is one. A game that has begun still counts for the user.</summary>
    public static void Leave(Call call, long userId)
    {
        if (Vacate(call, userId) is { } gameId)
            Strangers.Gather(call, gameId);
    }

    public static void Kick(Call call, Room room, long userId)
    {
        if (userId == room.HostId)
            throw Refusal.NotFound;
        // The user has left already, and the host's app doesn't know it yet.
        if (Of(call, userId)?.Id != room.Id)
            return;
        // The removed user knows the id of the match, and could still join it. So the match gets a new one.
        call.Data.Execute("UPDATE room SET match_id = @Match WHERE id = @Id", new { room.Id, Match = $"{Guid.NewGuid()}" });
        GiveUpSeat(call, room, userId);
        call.Tell(userId, EventMessageEnumDTO.EKickedFromRoom);
    }

    public static void SetReady(Call call, Room room, long userId, bool ready)
    {
        // All were ready, so the others are on their way to the table.
        if (!ready && room.Public && !IsWaiting(call, room))
            return;
        if (WithGameOf(call, userId)?.Id != room.Id)
            throw new Refusal("NOT_IN_ROOM", "Only players in a room can be ready.");
        call.Data.Execute("UPDATE player SET ready = @ready WHERE room_id = @Id AND user_id = @userId", new { room.Id, userId, ready });
        TellOthers(call, room, EventMessageEnumDTO.EUpdateRoomPlayersReady, userId);
        Strangers.Gather(call, room.GameId);
    }

    /// <summary>A computer player has an avatar from the store, and its name.</summary>
    /// <param name="call">The request.</param>
    /// <param name="room">A room with a free seat.</param>
    /// <param name="wish">See <see cref="ChooseSeat"/>.</param>
    public static void AddBot(Call call, Room room, long? wish = null)
    {
        var taken = call.Data.Query<long>(
            """
            SELECT bot_id FROM player WHERE room_id = @Id AND bot_id IS NOT NULL
            UNION SELECT item_id FROM player JOIN user_item USING (user_id) WHERE room_id = @Id AND active
            UNION SELECT item_id FROM room_invite JOIN user_item ON user_id = to_id WHERE room_id = @Id AND active
            """,
            new { room.Id });
        var faces = Stock.Packaged.Items.Where(item => item.Type == InventoryItemTypeDTO.Avatar && !taken.Contains(item.Id)).ToList();
        call.Data.Execute(
            "INSERT INTO player (room_id, bot_id, position, ready, present) VALUES (@Id, @Face, @Seat, 1, 0)",
            new { room.Id, Face = faces[Random.Shared.Next(faces.Count)].Id, Seat = ChooseSeat(call, room, wish) });
        TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, room.HostId);
    }

    public static void RemoveBot(Call call, Room room, long botId)
    {
        call.Data.Execute("DELETE FROM player WHERE room_id = @Id AND bot_id = @botId", new { room.Id, botId });
        TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, room.HostId);
    }

    public static bool HasFreeSeat(Call call, Room room) => Players(call, room).Count < room.Seats;

    /// <summary>Whether the room waits for players. Once all are ready, they are on their way to the game, even if it is not reported yet.</summary>
    public static bool IsWaiting(Call call, Room room) =>
        room.State == RoomState.Open && (HasFreeSeat(call, room) || Players(call, room).Exists(player => !player.Ready));

    /// <summary>Whether the players are on their way to the game, but no game server is running.</summary>
    public static bool LacksTable(Call call, Room room) =>
        room is { State: RoomState.Open, Server: null } && (room.Seats == 1 || !IsWaiting(call, room));

    /// <summary>The players with a seat, in the order of the seats. After the start, this includes players who have left.</summary>
    public static List<Player> Players(Call call, Room room) => call.Data.Query<Player>(
        "SELECT * FROM player WHERE room_id = @Id AND position IS NOT NULL ORDER BY position", new { room.Id }).AsList();

    /// <summary>
    /// Takes users whose apps have fallen silent out of their rooms, unless these have a game. Only requests count, because a sleeping device still
    /// seems to be connected. Yields the games whose rooms have free seats now.
    /// </summary>
    public static HashSet<long> Sweep(Call call)
    {
        var games = new HashSet<long>();
        var waiting = call.DataBefore.Query<(long User, long SeenAt)>(
            "SELECT user_id, seen_at FROM player CROSS JOIN room ON room.id = room_id WHERE present AND state <> 'Playing'").AsList();
        foreach (var (userId, seenAt) in waiting)
        {
            // A time after now was stored before the clock was set back, and says nothing.
            var (silent, noted) = (call.Presence.SecondsSilent(userId), seenAt > call.Now ? long.MaxValue : call.Now - seenAt);
            if (Math.Min(call.Presence.SecondsListening, Math.Min(silent, noted)) > Presence.SecondsToOffline)
            {
                if (Vacate(call, userId) is { } gameId)
                    games.Add(gameId);
            }
            else if (noted - silent > SecondsToNote)
            {
                call.Data.Execute(
                    "UPDATE player SET seen_at = @Seen WHERE user_id = @userId AND present", new { userId, Seen = call.Now - silent });
            }
        }
        return games;
    }

    public static void TellOthers(Call call, Room room, EventMessageEnumDTO what, long? userId)
    {
        foreach (var other in call.Data.Query<long>(
            "SELECT user_id FROM player WHERE room_id = @Id AND present AND user_id IS NOT @userId", new { room.Id, userId }).AsList())
            call.Tell(other, what);
    }

    /// <summary>Gives a free seat to a user who is in no room.</summary>
    public static void Sit(Call call, Room room, long userId, long? wish = null)
    {
        // These events name no room. An app that received an old one now would think that this room is over.
        call.Forget(userId, EventMessageEnumDTO.EKickedFromRoom, EventMessageEnumDTO.EHostLeftRoom);
        call.Data.Execute(
            """
            INSERT INTO player (room_id, user_id, position, seen_at, waits_since) VALUES (@Id, @userId, @Position, @Now, @Now)
            ON CONFLICT (room_id, user_id) DO UPDATE
                SET position = @Position, ready = 0, seen_at = @Now, present = 1, party = NULL, waits_since = @Now
            """,
            new { room.Id, userId, Position = ChooseSeat(call, room, wish), call.Now });
        TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, userId);
    }

    /// <summary>Takes a user out of the room. If others may still join it, yields its game.</summary>
    private static long? Vacate(Call call, long userId)
    {
        if (Of(call, userId) is not { } room)
            return null;
        if (room.State != RoomState.Open)
        {
            call.Data.Execute("UPDATE player SET present = 0 WHERE user_id = @userId AND present", new { userId });
            return null;
        }
        if (room.HostId == userId && !room.Public)
        {
            Close(call, room);
            return null;
        }
        // In a full room, the others were getting ready, or are on their way to the table.
        if (room.Public && room.Seats > 1 && !HasFreeSeat(call, room) && !LacksTable(call, room))
            Strangers.NoteAbsence(call, userId, hasLeft: IsWaiting(call, room));
        GiveUpSeat(call, room, userId);
        return room.GameId;
    }

    /// <summary>
    /// The number of a free seat: the one that the host has chosen, if it is still free, or else the first. The seats at which the host sees invited
    /// friends are left to them as long as there are others.
    /// </summary>
    public static long ChooseSeat(Call call, Room room, long? wish)
    {
        var taken = Players(call, room).Select(player => (long)player.Position);
        var free = Enumerable.Range(1, room.Seats).Select(seat => (long)seat).Except(taken).ToList();
        if (free.Count == 0)
            throw new Refusal("ROOM_FULL", "All seats are taken.");
        return wish is { } seat && free.Contains(seat) ? seat : free.Except(Invitations.Seats(call, room)).FirstOrDefault(free[0]);
    }

    public static void GiveUpSeat(Call call, Room room, long userId)
    {
        call.Data.Execute(
            "UPDATE player SET position = NULL, ready = 0, present = 0 WHERE room_id = @Id AND user_id = @userId", new { room.Id, userId });
        if (room.HostId == userId)
        {
            // The computer players and the invitations belong to the host.
            call.Data.Execute(
                "UPDATE room SET host_id = NULL WHERE id = @Id; DELETE FROM player WHERE room_id = @Id AND bot_id IS NOT NULL", new { room.Id });
            Invitations.CancelAll(call, room);
        }
        else if (!room.Public)
        {
            // The host was ready for a game with this guest.
            call.Data.Execute("UPDATE player SET ready = 0 WHERE room_id = @Id AND user_id = @HostId", new { room.Id, room.HostId });
        }
        TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, userId);
        // An empty room is closed. Otherwise a user could wait there alone, while others wait elsewhere.
        if (Players(call, room).Count == 0)
            Close(call, room);
    }

    private static void Close(Call call, Room room)
    {
        TellOthers(call, room, EventMessageEnumDTO.EHostLeftRoom, room.HostId);
        Invitations.CancelAll(call, room);
        call.Data.Execute(
            """
            UPDATE room SET state = 'Closed', over_at = @Now WHERE id = @Id;
            UPDATE player SET position = NULL, present = 0 WHERE room_id = @Id
            """,
            new { room.Id, call.Now });
    }
}
