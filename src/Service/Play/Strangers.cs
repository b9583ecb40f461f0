using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// How people find each other for a game. In their public rooms nobody has to press anything: once all seats are taken, each app says that its
/// user is ready, and they set out for the table.
/// </summary>
internal static class Strangers
{
    /// <summary>Whoever plays against the computer meanwhile is asked for 15 seconds whether to come.</summary>
    private const int SecondsToGetReady = 30;

    /// <summary>
    /// Of a room in which somebody can take a seat. Where all are ready they are on their way to the table, though somebody may have left since:
    /// if so, they will say that they wait again.
    /// </summary>
    private const string HasFreeSeat =
        """
        public AND state = 'Open'
            AND seats > (SELECT COUNT(*) FROM player WHERE room_id = room.id AND position IS NOT NULL)
            AND EXISTS (SELECT 1 FROM player WHERE room_id = room.id AND position IS NOT NULL AND NOT ready)
        """;

    /// <summary>Who stays together with a player. Whoever came alone is a party of one.</summary>
    private const string Party = "COALESCE(party, -user_id)";

    /// <summary>Gives a user a seat among strangers: in the room that has waited longest for one more player, or in a new one.</summary>
    public static void Enter(Call call, Game game, long userId)
    {
        if (game.Players > 1 && call.Absences.MustWait(userId))
            throw new Refusal("SEAT_MISSED", "Whoever lets others wait at a table waits for the next seat.");
        Rooms.Leave(call, userId);
        var room = call.Data.QueryFirstOrDefault<Room>(
            $"SELECT * FROM room WHERE game_id = @Id AND {HasFreeSeat} ORDER BY id", new { game.Id });
        Rooms.Sit(call, room ?? Rooms.Create(call, game, hostId: null), userId);
        Gather(call, game.Id);
    }

    /// <summary>Lets strangers in. The host and the guests stay together, wherever seats for all of them are found.</summary>
    public static void LetIn(Call call, Room room)
    {
        call.Data.Execute(
            """
            UPDATE room SET public = 1 WHERE id = @Id;
            UPDATE player SET party = @HostId, ready = bot_id IS NOT NULL, waits_since = @Now WHERE room_id = @Id AND position IS NOT NULL
            """,
            new { room.Id, room.HostId, call.Now });
        Rooms.TellOthers(call, room, EventMessageEnumDTO.EUpdateRoomPlayersReady, room.HostId);
        Gather(call, room.GameId);
    }

    /// <summary>
    /// Strangers can't begin, since somebody hasn't come to the table. The next who wait get the seats of the missing, and all others wait again.
    /// </summary>
    public static void GoOnWithout(Call call, Room room, IReadOnlyCollection<long> missing)
    {
        if (room is not { State: RoomState.Open, Public: true })
            return;
        // Whoever found out in time that somebody had left waits already.
        foreach (var player in Rooms.Players(call, room).Where(player => player.Ready && missing.Contains(player.UserId ?? 0)))
            Dismiss(call, room, player.UserId!.Value);
        call.Data.Execute(
            "UPDATE player SET ready = 0, waits_since = @Now WHERE room_id = @Id AND position IS NOT NULL AND bot_id IS NULL",
            new { room.Id, call.Now });
        Rooms.TellOthers(call, room, EventMessageEnumDTO.EUpdateRoomPlayersReady, userId: null);
        Gather(call, room.GameId);
    }

    /// <summary>
    /// Brings people together who wait for the same game in several rooms: to one full table if there are enough of them, or else into fewer
    /// rooms. Whoever came with a host stays with him and the other guests.
    /// </summary>
    public static void Gather(Call call, long gameId)
    {
        var parties = call.Data.Query<(long Room, int Free, long Id, int Size)>(
            $"""
            SELECT room_id, seats - (SELECT COUNT(*) FROM player WHERE room_id = room.id AND position IS NOT NULL), {Party}, COUNT(*)
            FROM room JOIN player ON room_id = room.id AND position IS NOT NULL AND user_id IS NOT NULL
            WHERE game_id = @gameId AND {HasFreeSeat}
            GROUP BY room_id, {Party} ORDER BY room_id, MIN(position)
            """,
            new { gameId }).AsList();
        foreach (var (seats, roomId) in parties.Select(party => (party.Free, party.Room)).Distinct().Order())
        {
            var (free, coming) = (seats, parties[..0]);
            // The largest first: smaller ones find a seat beside it.
            foreach (var party in parties.Where(party => party.Room != roomId).OrderByDescending(party => party.Size))
            {
                if (party.Size > free)
                    continue;
                coming.Add(party);
                free -= party.Size;
            }
            // When some seats stay free all the same, nobody leaves others behind for them.
            if (free > 0)
                coming = coming.FindAll(party => parties.All(other => other.Room != party.Room || coming.Contains(other)));
            if (coming.Count == 0)
                continue;
            foreach (var party in coming)
                Move(call, party.Room, party.Id, Rooms.Get(call, roomId));
            Gather(call, gameId);
            return;
        }
    }

    /// <summary>Where all seats are taken, strangers wait for nobody who doesn't get ready.</summary>
    public static void Sweep(Call call)
    {
        if (call.Presence.SecondsListening <= SecondsToGetReady)
            return;
        var idle = call.DataBefore.Query<(long Room, long User)>(
            """
            SELECT room.id, user_id FROM room CROSS JOIN player ON room_id = room.id AND position IS NOT NULL AND NOT ready
            WHERE public AND state = 'Open' AND seats > 1 AND (
                SELECT COUNT(*) = seats AND MAX(waits_since) < @Latest FROM player WHERE room_id = room.id AND position IS NOT NULL)
            """,
            new { Latest = call.Now - SecondsToGetReady }).AsList();
        foreach (var (roomId, userId) in idle)
            Dismiss(call, Rooms.Get(call, roomId), userId);
    }

    private static void Move(Call call, long from, long party, Room room)
    {
        foreach (var userId in call.Data.Query<long>(
            $"SELECT user_id FROM player WHERE room_id = @from AND position IS NOT NULL AND {Party} = @party ORDER BY position",
            new { from, party }).AsList())
        {
            Rooms.GiveUpSeat(call, Rooms.Get(call, from), userId);
            Rooms.Sit(call, room, userId);
            call.Data.Execute(
                """
                UPDATE player SET (device, seen_at, party) = (SELECT device, seen_at, party FROM player WHERE room_id = @from AND user_id = @userId)
                WHERE room_id = @Id AND user_id = @userId
                """,
                new { from, room.Id, userId });
            call.Tell(userId, EventMessageEnumDTO.ERoomOccupancyChanged);
        }
    }

    private static void Dismiss(Call call, Room room, long userId)
    {
        call.Absences.Add(userId);
        Rooms.GiveUpSeat(call, room, userId);
    }
}
