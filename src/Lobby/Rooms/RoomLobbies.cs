using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>Where people wait for each other before a game, by the type of their room. Only what stands here can be chosen.</summary>
public static class RoomLobbies
{
    private static readonly Dictionary<GameRoomType, Func<RoomData, IGameRoom>> All = [];

    /// <summary>Whether several people can play in such a room.</summary>
    public static bool Has(GameRoomType type) => All.ContainsKey(type);

    /// <param name="type">How the user came into the room.</param>
    /// <param name="room">As the backend has just told it.</param>
    public static IGameRoom Open(GameRoomType type, RoomData room) => All[type](room);
}
