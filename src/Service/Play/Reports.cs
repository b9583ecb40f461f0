using System.Globalization;
using System.Text;
using Dapper;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// The reports of game servers about the games in their rooms. A room may have several games, such as one deal of Solitaire after the other.
/// </summary>
internal static class Reports
{
    public static void Begin(Call call, long roomId)
    {
        var room = Rooms.Get(call, roomId);
        Invitations.CancelAll(call, room);
        GoOn(call, room);
    }

    /// <summary>Marks a game as running, even if it was given up before.</summary>
    public static void GoOn(Call call, Room room)
    {
        call.Data.Execute("UPDATE room SET state = 'Playing', result = NULL WHERE id = @Id", new { room.Id });
        // The players are in the room again, except those who have joined another one.
        if (room.State is RoomState.Over or RoomState.Lost)
        {
            call.Data.Execute(
                """
                UPDATE player SET present = 1 WHERE room_id = @Id AND position IS NOT NULL
                    AND user_id NOT IN (SELECT user_id FROM player WHERE present AND user_id IS NOT NULL)
                """,
                new { room.Id });
        }
    }

    /// <summary>Rates each game once. A second report gets the same answer, because the first one may have been lost.</summary>
    public static NewHighScoresDTO End(Call call, long roomId, RoomEndDTO end)
    {
        var room = Rooms.Get(call, roomId);
        if (room.Result is not null)
            return RecordJson.Read<NewHighScoresDTO>(Encoding.UTF8.GetBytes(room.Result));
        // A finished game counts even if the report of its beginning got lost, or its server was given up meanwhile.
        if (room.State != RoomState.Playing && end.EndMethod != RoomEndMethodEnumDTO.Gamefinished)
        {
            if (room.State == RoomState.Lost)
                Close(call, room.Id, RoomState.Over);
            return new NewHighScoresDTO { UserNewHighScoreMap = [] };
        }

        var result = new NewHighScoresDTO
        {
            ShowRating = Ratings.AreShown(room.Game),
            UserNewHighScoreMap = Rate(call, room, end),
        };
        Close(call, room.Id, RoomState.Over, Encoding.UTF8.GetString(RecordJson.Write(result)));
        return result;
    }

    /// <summary>Gives a game up. No rating changes, unless the game is finished all the same.</summary>
    public static void BreakOff(Call call, Room room) =>
        Close(call, room.Id, room.State == RoomState.Playing ? RoomState.Lost : RoomState.Over);

    /// <summary>Friends stay in their private room, and can still talk there after the game.</summary>
    private static void Close(Call call, long roomId, RoomState state, string? result = null) => call.Data.Execute(
        """
        UPDATE room SET state = @State, result = @result, over_at = @Now WHERE id = @roomId;
        UPDATE player SET present = 0 WHERE room_id = (SELECT id FROM room WHERE id = @roomId AND public)
        """,
        new { roomId, State = $"{state}", result, call.Now });

    private static Dictionary<string, UserNewHighScoreDTO> Rate(Call call, Room room, RoomEndDTO end)
    {
        if (end.EndMethod == RoomEndMethodEnumDTO.Playerdisconnected)
            return IsDueToUpdate(call, end) ? [] : RateLeaver(call, room, end);
        var positions = end.PlayerPositions ?? [];
        // A player may have left the room before the backend heard of the game. The game counts all the same.
        var people = call.Data.Query<long>("SELECT user_id FROM player WHERE room_id = @Id AND user_id IS NOT NULL ORDER BY id", new { room.Id })
            .Where(userId => positions.ContainsKey(Key(userId))).ToDictionary(userId => userId, userId => positions[Key(userId)]);
        // A game that has failed is rated like a draw.
        if (end.EndMethod != RoomEndMethodEnumDTO.Gamefinished)
            return Ratings.Update(call, room.Game, people.ToDictionary(player => player.Key, _ => 0), givesPlaces: false);
        foreach (var (userId, position) in people)
            Goals.CountGame(call, userId, room.Game.Code, HasWon(position, positions.Values));
        // Friends who lose to the computer keep their rating, and would have a place above people who lose to people. After a draw between people,
        // all share a position, so that only the seats tell the sides.
        var sides = PeopleAtTable(call, room, end).Select(room.SideOf).Distinct();
        return Ratings.Update(call, room.Game, people, givesPlaces: sides.Count() > 1);
    }

    /// <summary>
    /// Whether the player had to leave because the service was being updated. Another game server can only report that when the service is back.
    /// </summary>
    private static bool IsDueToUpdate(Call call, RoomEndDTO end) =>
        end.EndedAt?.InUtc() < Call.Date(call.StartedAt) || call.Updates.HasOneBegun(call);

    /// <summary>A player who leaves has lost, as if the player's side had come last. The other ratings stay.</summary>
    private static Dictionary<string, UserNewHighScoreDTO> RateLeaver(Call call, Room room, RoomEndDTO end)
    {
        var people = PeopleAtTable(call, room, end);
        if (people.Find(player => player.UserId == end.DisconnectedUserId) is not { } leaver)
            return [];
        var positions = people.ToDictionary(player => player.UserId!.Value, player => room.SideOf(player) == room.SideOf(leaver) ? 1 : 0);
        return Ratings.Update(call, room.Game, positions, givesPlaces: false, only: leaver.UserId);
    }

    /// <summary>
    /// The users who have really played. A user may have left the room on the way to the game and play all the same: then the user gets a free
    /// seat here. A user who took that seat later, but didn't play, is left out.
    /// </summary>
    private static List<Player> PeopleAtTable(Call call, Room room, RoomEndDTO end)
    {
        var positions = end.PlayerPositions ?? [];
        var seated = Rooms.Players(call, room)
            .Where(player => player.UserId is not { } userId || positions.Count == 0 || positions.ContainsKey(Key(userId))).ToList();
        var standing = call.Data.Query<long>(
            "SELECT user_id FROM player WHERE room_id = @Id AND user_id IS NOT NULL AND position IS NULL ORDER BY id", new { room.Id })
            .Where(userId => userId == end.DisconnectedUserId || positions.ContainsKey(Key(userId)));
        var free = Enumerable.Range(1, room.Seats).Except(seated.Select(player => player.Position));
        return
        [
            .. seated.Where(player => player.UserId is not null),
            .. standing.Zip(free, (userId, seat) => new Player { UserId = userId, Position = seat }),
        ];
    }

    /// <summary>The lowest position is the best; on a draw, all have the same. In a game for one player, 0 wins.</summary>
    private static bool HasWon(int position, IReadOnlyCollection<int> all) =>
        all.Count == 1 ? position == 0 : position == all.Min() && position < all.Max();

    private static string Key(long userId) => userId.ToString(CultureInfo.InvariantCulture);
}
