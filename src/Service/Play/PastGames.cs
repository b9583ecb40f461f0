using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// Deletes rooms and the records of offline games a month after their end, a few at a time. A later report about such a room is refused. What
/// they still prove is noted with their users: guests who have played keep their accounts.
/// </summary>
internal static class PastGames
{
    private const int SecondsToKeep = 30 * 24 * 3600;

    /// <summary>Few, because no other request can write while they are deleted.</summary>
    private const int MostAtOnce = 200;

    public static void Sweep(Call call)
    {
        var times = new { Oldest = call.Now - SecondsToKeep };
        const string OldRooms = "FROM room WHERE state IN ('Over', 'Closed', 'Lost') AND over_at < @Oldest";
        const string OldRecords = "FROM solo_result WHERE ended_at < @Oldest";
        if (!call.DataBefore.ExecuteScalar<bool>($"SELECT EXISTS (SELECT 1 {OldRooms}) OR EXISTS (SELECT 1 {OldRecords})", times))
            return;
        var rooms = call.Data.Query<long>($"SELECT id {OldRooms} LIMIT {MostAtOnce}", times).AsList();
        var records = call.Data.Query<long>($"SELECT id {OldRecords} LIMIT {MostAtOnce}", times).AsList();
        call.Data.Execute(
            """
            UPDATE user SET has_played = 1 WHERE NOT has_played AND id IN (
                SELECT user_id FROM player JOIN room ON room.id = room_id WHERE room_id IN @rooms AND state <> 'Closed'
                UNION SELECT user_id FROM solo_result WHERE id IN @records);
            DELETE FROM room_invite WHERE room_id IN @rooms;
            DELETE FROM player WHERE room_id IN @rooms;
            DELETE FROM room WHERE id IN @rooms;
            DELETE FROM solo_result WHERE id IN @records
            """,
            new { rooms, records });
    }
}
