using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// The game servers, on which rooms are played. Each reports again and again that it is running. When one falls silent or is started anew,
/// its rooms move to other servers, or their games are given up. If a silent one comes back, so do its games.
/// </summary>
internal static class GameServers
{
    /// <summary>Players at a table wait for as long, too: a server that stood still for a moment goes on with its games.</summary>
    private const int SecondsToGone = 20;

    /// <summary>The address of rooms until a game server has reported its own: a port of the backend's machine.</summary>
    private const string UsualAddress = ":7777";

    public static void Hear(Call call, GameServerDTO server)
    {
        if (server.IsClosing)
        {
            Drop(call, "id = @Id", new { Id = $"{server.Id}" }, "has left");
            return;
        }
        if (call.Data.Execute("UPDATE game_server SET heard_at = @Now WHERE id = @Id", new { call.Now, Id = $"{server.Id}" }) > 0)
            return;
        call.Data.Execute(
            """
            DELETE FROM game_server WHERE address = @Address;
            INSERT INTO game_server (id, address, voice_port, heard_at) VALUES (@Id, @Address, @VoicePort, @Now)
            """,
            new { Id = $"{server.Id}", Address = server.Address ?? throw Refusal.Invalid("address"), server.VoicePort, call.Now });
        Note(call, server.Address, "has joined");
        RescueRooms(call);
        RestoreGames(call, server.Id);
    }

    /// <summary>Gives up the game servers that have been silent for too long.</summary>
    public static void Sweep(Call call)
    {
        // A time after now was stored before the clock was set back. Such a server counts as silent, too.
        const string Silent = "heard_at NOT BETWEEN @Oldest AND @Now";
        var times = new { Oldest = call.Now - SecondsToGone, call.Now };
        if (call.Presence.SecondsListening <= SecondsToGone
            || !call.DataBefore.ExecuteScalar<bool>($"SELECT EXISTS (SELECT 1 FROM game_server WHERE {Silent})", times))
            return;
        Drop(call, Silent, times, "has fallen silent");
    }

    public static bool IsAnyRunning(DbConnection data, long now) => data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM game_server WHERE heard_at BETWEEN @Oldest AND @now)", new { Oldest = now - SecondsToGone, now });

    /// <summary>The game server with the fewest rooms, preferably one that has reported lately; null if there is none.</summary>
    public static string? ForNewRoom(Call call) => call.Data.QueryFirstOrDefault<string>(
        """
        SELECT id FROM game_server
        ORDER BY heard_at < @Lately, (SELECT COUNT(*) FROM room WHERE server = game_server.id AND state IN ('Open', 'Playing')), address
        """,
        new { Lately = call.Now - GameServerDTO.SecondsBetweenSigns - 1 });

    /// <summary>The host of a room's game server as the app knows it, and its ports for games and for voices.</summary>
    public static (string Host, string Port, int? VoicePort) Of(Call call, Room room)
    {
        var (address, voicePort) = call.Data.QueryFirstOrDefault<(string?, int?)>(
            "SELECT address, voice_port FROM game_server WHERE id = @Server", new { room.Server });
        address ??= UsualAddress;
        var colon = address.LastIndexOf(':');
        return (colon > 0 ? address[..colon] : new Uri(call.Request.Server).Host, address[(colon + 1)..], voicePort);
    }

    private static void Drop(Call call, string condition, object arguments, string why)
    {
        foreach (var address in call.Data.Query<string>($"DELETE FROM game_server WHERE {condition} RETURNING address", arguments).AsList())
            Note(call, address, why);
        RescueRooms(call);
    }

    /// <summary>Logs what has become of a game server, for the operator. Without a host, its address is a port of this machine.</summary>
    private static void Note(Call call, string address, string what) =>
        call.Afterwards(() => Log.Info($"The game server at {(address.StartsWith(':') ? $"port {address[1..]}" : address)} {what}."));

    /// <summary>Rooms without a server get another one if they still wait for players. In the others, the game has broken off.</summary>
    private static void RescueRooms(Call call)
    {
        foreach (var room in call.Data.Query<Room>(
            """
            SELECT * FROM room WHERE state IN ('Open', 'Playing') AND (server IS NULL OR server NOT IN (SELECT id FROM game_server))
            """).AsList())
        {
            Rooms.TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, userId: null);
            if (Rooms.IsWaiting(call, room) || (room.Server is null && room.State == RoomState.Open))
                call.Data.Execute("UPDATE room SET server = @Server WHERE id = @Id", new { room.Id, Server = ForNewRoom(call) });
            else
                Reports.BreakOff(call, room);
        }
    }

    /// <summary>The games of a server that is back go on, unless a player has joined another room meanwhile.</summary>
    private static void RestoreGames(Call call, Guid server)
    {
        foreach (var room in call.Data.Query<Room>(
            """
            SELECT * FROM room WHERE server = @Server AND state = 'Lost' AND NOT EXISTS (
                SELECT 1 FROM player JOIN player AS elsewhere USING (user_id)
                WHERE player.room_id = room.id AND player.position IS NOT NULL AND elsewhere.present AND elsewhere.room_id <> room.id)
            """,
            new { Server = $"{server}" }).AsList())
        {
            Reports.GoOn(call, room);
            Rooms.TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, userId: null);
        }
    }
}
