using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// Brings users together who look for other players. In a public room they need not press anything: once all seats are taken, each app
/// reports that its user is ready, and the game begins.
/// </summary>
internal static class Strangers
{
    /// <summary>A user who plays against the computer meanwhile has 15 seconds to decide whether to come.</summary>
    private const int SecondsToGetReady = 30;

    /// <summary>
    /// An SQL condition for public rooms with a free seat. If all players are ready, they are on their way to the table, and no one else may
    /// join. If a player leaves even then, the apps of the others report that they wait again.
    /// </summary>
    private const string CanBeJoined =
        """
        public AND state = 'Open'
            AND seats > (SELECT COUNT(*) FROM player WHERE room_id = room.id AND position IS NOT NULL)
            AND EXISTS (SELECT 1 FROM player WHERE room_id = room.id AND position IS NOT NULL AND NOT ready)
        """;

    /// <summary>An SQL expression for a player's party: the users who have come together. A user who came alone is a party of one.</summary>
    private const string Party = "COALESCE(party, -user_id)";

    /// <summary>Gives a user a seat in a public room: the oldest one with a free seat, or a new one.</summary>
    public static void Enter(Call call, Game game, long userId)
    {
        call.CountGame();
        if (game.Players > 1)
            RefuseWhoWasMissing(call, userId);
        Rooms.Leave(call, userId);
        var room = call.Data.QueryFirstOrDefault<Room>(
            $"SELECT * FROM room WHERE game_id = @Id AND {CanBeJoined} ORDER BY id", new { game.Id });
        Rooms.Sit(call, room ?? Rooms.Create(call, game, hostId: null), userId);
        Gather(call, game.Id);
    }

    /// <summary>
    /// Notes that a user didn't come to the table. If the user is new, that counts for the network address, too: one person could be another new
    /// guest each time, and so keep all others from playing. Users who sat down before the service was away may have given up the table meanwhile.
    /// </summary>
    public static void NoteAbsence(Call call, long userId, bool hasLeft = false)
    {
        if (call.Data.ExecuteScalar<long>("SELECT MIN(waits_since, seen_at) FROM player WHERE user_id = @userId AND present", new { userId })
            < call.Now - call.Presence.SecondsListening)
            return;
        call.Absences.Add(userId, hasLeft);
        if (IsNew(call, userId))
            call.Usage.TryTake(MissedSeat(call, userId));
    }

    /// <summary>Makes a private room public. The host and the guests stay together, even if they move to another room.</summary>
    public static void LetIn(Call call, Room room)
    {
        // Strangers who have come meanwhile are not the host's guests.
        if (room.Public)
            return;
        RefuseWhoWasMissing(call, call.UserId);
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
    /// A public game can't begin, because players haven't come to the table. They lose their seats to the next users, and all others wait again.
    /// </summary>
    public static void GoOnWithout(Call call, Room room, IReadOnlyCollection<long> missing)
    {
        if (room is not { State: RoomState.Open, Public: true })
            return;
        // A player who is no longer ready has only gone back to waiting, because another one had left.
        foreach (var player in Rooms.Players(call, room).Where(player => player.Ready && missing.Contains(player.UserId ?? 0)))
            Dismiss(call, room, player.UserId!.Value);
        call.Data.Execute(
            "UPDATE player SET ready = 0, waits_since = @Now WHERE room_id = @Id AND position IS NOT NULL AND bot_id IS NULL",
            new { room.Id, call.Now });
        Rooms.TellOthers(call, room, EventMessageEnumDTO.EUpdateRoomPlayersReady, userId: null);
        Gather(call, room.GameId);
    }

    /// <summary>
    /// Moves users together who wait for the same game in several rooms: into one full room if there are enough of them, or else into fewer
    /// rooms. A host and the guests stay together.
    /// </summary>
    public static void Gather(Call call, long gameId)
    {
        var parties = call.Data.Query<(long Room, int Free, long Id, int Size)>(
            $"""
            SELECT room_id, seats - (SELECT COUNT(*) FROM player WHERE room_id = room.id AND position IS NOT NULL), {Party}, COUNT(*)
            FROM room JOIN player ON room_id = room.id AND position IS NOT NULL AND user_id IS NOT NULL
            WHERE game_id = @gameId AND {CanBeJoined}
            GROUP BY room_id, {Party} ORDER BY room_id, MIN(position)
            """,
            new { gameId }).AsList();
        // The largest parties come first, because smaller ones find a seat beside them.
        var bySize = parties.OrderByDescending(party => party.Size).ToList();
        foreach (var (seats, roomId) in parties.Select(party => (party.Free, party.Room)).Distinct().Order())
        {
            var (free, coming) = (seats, parties[..0]);
            foreach (var party in bySize)
            {
                if (party.Room == roomId || party.Size > free)
                    continue;
                coming.Add(party);
                free -= party.Size;
            }
            // If some seats stay free all the same, a party moves only if all others in its room do so, too.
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

    /// <summary>In full public rooms, users who don't get ready in time lose their seats. Yields the games of these rooms.</summary>
    public static IEnumerable<long> Sweep(Call call)
    {
        if (call.Presence.SecondsListening <= SecondsToGetReady)
            return [];
        var idle = call.DataBefore.Query<(long Game, long Room, long User)>(
            """
            SELECT game_id, room.id, user_id FROM room CROSS JOIN player ON room_id = room.id AND position IS NOT NULL AND NOT ready
            WHERE public AND state = 'Open' AND seats > 1 AND (
                SELECT COUNT(*) = seats AND MAX(waits_since) < @Latest FROM player WHERE room_id = room.id AND position IS NOT NULL)
            """,
            new { Latest = call.Now - SecondsToGetReady }).AsList();
        foreach (var (_, roomId, userId) in idle)
            Dismiss(call, Rooms.Get(call, roomId), userId);
        return idle.Select(one => one.Game);
    }

    private static void Move(Call call, long from, long party, Room room)
    {
        foreach (var userId in call.Data.Query<long>(
            $"""
            SELECT user_id FROM player WHERE room_id = @from AND position IS NOT NULL AND bot_id IS NULL AND {Party} = @party
            ORDER BY position
            """,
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

    private static void RefuseWhoWasMissing(Call call, long userId)
    {
        if (call.Absences.MustWait(userId))
            throw new Refusal("SEAT_MISSED", "You left your last table, or didn't come to it, so you have to wait for the next seat.");
        if (IsNew(call, userId) && call.Usage.IsUsedUp(MissedSeat(call, userId)))
            throw Refusal.TooMuch;
    }

    /// <summary>Whether a user has never played with others.</summary>
    private static bool IsNew(Call call, long userId) =>
        !call.Data.ExecuteScalar<bool>("SELECT EXISTS (SELECT 1 FROM rating WHERE user_id = @userId)", new { userId });

    private static Use MissedSeat(Call call, long userId) => new(Limit.MissedSeats, Sessions.LastAddress(call, userId));

    private static void Dismiss(Call call, Room room, long userId)
    {
        NoteAbsence(call, userId);
        Rooms.GiveUpSeat(call, room, userId);
    }
}
