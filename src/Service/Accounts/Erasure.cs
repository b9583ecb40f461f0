using Dapper;
using Tavorin.Zorvik.Service.Play;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// Erases users with every row that refers to them, in all tables. If a user still plays a game, it has to count for the other players:
/// until it is over, the seat and the rating stay, without a name.
/// </summary>
internal static class Erasure
{
    /// <summary>As many users as fit into one statement.</summary>
    private const int MostAtOnce = 1000;

    private const string Plays =
        "EXISTS (SELECT 1 FROM player JOIN room ON room.id = room_id WHERE user_id = user.id AND state = 'Playing')";

    /// <summary>Erases users who may still be here: they leave their rooms, so that the others don't wait, and their friends hear of it.</summary>
    public static void Close(Call call, IReadOnlyCollection<long> users)
    {
        foreach (var userId in users)
        {
            Rooms.Leave(call, userId);
            Friends.TellOfErasure(call, userId);
        }
        Erase(call, users);
    }

    public static void Erase(Call call, IReadOnlyCollection<long> users)
    {
        // The four tables that are left out here follow below.
        var tables = call.Data.Query<(string Name, string Column)>(
            """
            SELECT name, "from" FROM sqlite_schema JOIN pragma_foreign_key_list(name) AS key
            WHERE type = 'table' AND key."table" = 'user' AND name NOT IN ('player', 'rating', 'room', 'user')
            """).AsList();
        foreach (var (table, column) in tables)
            call.Data.Execute($"DELETE FROM {table} WHERE {column} IN @users", new { users });

        // All other columns get their defaults.
        call.Data.Execute(
            $$"""
            REPLACE INTO user (id, hash, preferences, hard_coins, created_at, enabled)
            SELECT id, '-' || id, '{}', 0, 0, 0 FROM user WHERE id IN @users AND {{Plays}}
            """,
            new { users });
        Ratings.GivePlaces(call, users);
        var gone = call.Data.Query<long>($"SELECT id FROM user WHERE id IN @users AND NOT {Plays}", new { users }).AsList();
        // The results of games name their players. A host's guests stay together in public rooms, under the number of one of them.
        call.Data.Execute(
            """
            UPDATE room SET result = json_set(result, '$.userNewHighScoreMap', json((
                SELECT json_group_object(key, json(value)) FROM json_each(result, '$.userNewHighScoreMap') WHERE CAST(key AS INTEGER) NOT IN @gone)))
            WHERE id IN (SELECT room_id FROM player WHERE user_id IN @gone);
            DELETE FROM player WHERE user_id IN @gone;
            UPDATE player SET party = heir FROM (
                SELECT room_id AS room, party AS host, MIN(user_id) AS heir FROM player WHERE party IN @gone GROUP BY room_id, party)
            WHERE room_id = room AND party = host;
            DELETE FROM rating WHERE user_id IN @gone;
            UPDATE room SET host_id = NULL WHERE host_id IN @gone;
            DELETE FROM user WHERE id IN @gone
            """,
            new { gone });
        call.MustEmptyLog = true;
        foreach (var userId in users)
            call.Presence.Left(userId, token: null);
    }

    /// <summary>
    /// Erases users whose account the host has closed in the database, and the rest of those who have closed it during a game that is over now.
    /// </summary>
    public static void Sweep(Call call)
    {
        // The index of closed accounts may be damaged. With the plus, SQLite also looks into each account that it names.
        var closed = call.DataBefore.Query<long>($"SELECT id FROM user WHERE NOT enabled AND NOT +enabled AND (created_at > 0 OR NOT {Plays})");
        foreach (var some in closed.Chunk(MostAtOnce))
            Close(call, some);
    }
}
