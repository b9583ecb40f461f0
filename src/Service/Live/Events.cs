using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Live;

/// <summary>What devices are told of. It is kept for those that don't listen at the moment, whatever becomes of the service meanwhile.</summary>
internal static class Events
{
    /// <summary>Keeps an event for each device of a user. These can be told as soon as it is true.</summary>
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

    /// <summary>Whichever device of the user has missed these so far will not hear of them any more.</summary>
    public static void Forget(Call call, long userId, IEnumerable<string> names) =>
        call.Data.Execute($"DELETE FROM event WHERE name IN @names AND device IN ({Devices.OfUser})", new { userId, names });

    /// <summary>The newest of all.</summary>
    public static long Last(DbConnection data) => data.ExecuteScalar<long>("SELECT COALESCE(MAX(id), 0) FROM event");

    /// <summary>
    /// What a device has missed since the last event that it knows of: anything, if that is from a database that has been replaced.
    /// </summary>
    public static IEnumerable<ServiceEvent> After(DbConnection data, string pushToken, long last) => data.Query<ServiceEvent>(
        """
        SELECT id, uuid, name AS event, timestamp FROM event
        WHERE device = @Device AND (id > @last OR @last > (SELECT MAX(id) FROM event)) ORDER BY id
        """,
        new { Device = Sessions.Digest(pushToken), last });
}
