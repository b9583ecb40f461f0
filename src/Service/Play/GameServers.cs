using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// Where rooms are played. Game servers come and go: each tells again and again that it is there, and of one that was started anew, or is
/// no longer heard of, nothing is left but its rooms. If it can be heard again, so can its games.
/// </summary>
internal static class GameServers
{
    /// <summary>People at a table wait for as long, too: a server that stood still for a moment goes on with its games.</summary>
    private const int SecondsToGone = 20;

    /// <summary>Where games are played as long as no game server has told of itself: on the backend's own machine.</summary>
    private const string UsualAddress = ":7777";

    public static void Hear(Call call, GameServerDTO server)
    {
        if (server.IsClosing)
        {
            call.Data.Execute("DELETE FROM game_server WHERE id = @Id", new { Id = $"{server.Id}" });
            RescueRooms(call);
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
        RescueRooms(call);
        RestoreGames(call, server.Id);
    }

    /// <summary>Gives up those that have been silent for too long.</summary>
    public static void Sweep(Call call)
    {
        // Later than now is what was noted before the clock was set back.
        const string Silent = "FROM game_server WHERE heard_at NOT BETWEEN @Oldest AND @Now";
        var times = new { Oldest = call.Now - SecondsToGone, call.Now };
        if (call.Presence.SecondsListening <= SecondsToGone || !call.DataBefore.ExecuteScalar<bool>($"SELECT EXISTS (SELECT 1 {Silent})", times))
            return;
        call.Data.Execute($"DELETE {Silent}", times);
        RescueRooms(call);
    }

    /// <summary>The one that has the fewest rooms, and rather one that has just been heard of; null if there is none.</summary>
    public static string? ForNewRoom(Call call) => call.Data.QueryFirstOrDefault<string>(
        """
        SELECT id FROM game_server
        ORDER BY heard_at < @Lately, (SELECT COUNT(*) FROM room WHERE server = game_server.id AND state IN ('Open', 'Playing')), address
        """,
        new { Lately = call.Now - GameServerDTO.SecondsBetweenSigns - 1 });

    /// <summary>The host by the name that the app knows, and the ports for games and for voices, if anybody can talk there.</summary>
    public static (string Host, string Port, int? VoicePort) Of(Call call, Room room)
    {
        var (address, voicePort) = call.Data.QueryFirstOrDefault<(string?, int?)>(
            "SELECT address, voice_port FROM game_server WHERE id = @Server", new { room.Server });
        address ??= UsualAddress;
        var colon = address.LastIndexOf(':');
        return (colon > 0 ? address[..colon] : new Uri(call.Request.Server).Host, address[(colon + 1)..], voicePort);
    }

    /// <summary>Rooms that still wait for players get another server. Elsewhere a game has broken off, and its players are free to go.</summary>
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

    /// <summary>A server was out of reach, and its games have gone on. One that somebody has left for another room can't.</summary>
    private static void RestoreGames(Call call, Guid server)
    {
        foreach (var room in call.Data.Query<Room>(
            """
            SELECT * FROM room WHERE server = @Server AND state = 'Lost' AND NOT EXISTS (
                SELECT 1 FROM player JOIN player AS elsewhere USING (user_id)
                WHERE player.room_id = room.id AND player.position IS NOT NULL AND elsewhere.present)
            """,
            new { Server = $"{server}" }).AsList())
        {
            Reports.GoOn(call, room);
            Rooms.TellOthers(call, room, EventMessageEnumDTO.ERoomOccupancyChanged, userId: null);
        }
    }
}
