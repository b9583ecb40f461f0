using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>The events for devices. They are stored, so that a device that isn't connected receives them later, even after a restart.</summary>
internal static class Events
{
    /// <summary>Stores an event for each device of a user. Yields the events to send after the changes are saved.</summary>
    public static IEnumerable<(string Device, ServiceEvent Event)> Add(Call call, long userId, string name)
    {
        var (uuid, timestamp) = ($"{Guid.NewGuid()}", $"{call.Settings.Time.GetUtcNow().UtcDateTime:O}");
        return call.Data.Query<(byte[] Device, long Id)>(
            $"""
            INSERT OR REPLACE INTO event (device, name, uuid, timestamp) SELECT token, @name, @uuid, @timestamp FROM ({Devices.OfUser})
            RETURNING device, id
            """,
            new { userId, name, uuid, timestamp })
            .Select(one => (Convert.ToHexString(one.Device), new ServiceEvent(one.Id, uuid, name, timestamp)));
    }

    /// <summary>Deletes stored events, so that the user's devices that have missed them never receive them.</summary>
    public static void Forget(Call call, long userId, IEnumerable<string> names) =>
        call.Data.Execute($"DELETE FROM event WHERE name IN @names AND device IN ({Devices.OfUser})", new { userId, names });

    /// <summary>The number of the newest event.</summary>
    public static long Last(DbConnection data) => data.ExecuteScalar<long>("SELECT COALESCE(MAX(id), 0) FROM event");

    /// <summary>
    /// The events that a device has missed since the last one that it knows of. If that one is from a replaced database, these are all.
    /// </summary>
    public static IEnumerable<ServiceEvent> After(DbConnection data, string pushToken, long last) => data.Query<ServiceEvent>(
        """
        SELECT id, uuid, name AS event, timestamp FROM event
        WHERE device = @Device AND (id > @last OR @last > (SELECT MAX(id) FROM event)) ORDER BY id
        """,
        new { Device = Sessions.Digest(pushToken), last });
}
