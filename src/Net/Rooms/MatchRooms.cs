using System.Diagnostics.CodeAnalysis;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>All rooms of the game server, by match.</summary>
public sealed class MatchRooms
{
    private readonly Dictionary<Guid, MatchRoomData> rooms = [];

    public int Count => rooms.Count;

    public IReadOnlyCollection<MatchRoomData> All => rooms.Values;

    public void AddRoom(MatchRoomData room) => rooms.Add(room.MatchID, room);

    public bool RemoveRoom(Guid matchId) => rooms.Remove(matchId);

    public bool TryGetRoom(Guid matchId, [NotNullWhen(true)] out MatchRoomData? room) => rooms.TryGetValue(matchId, out room);

    /// <summary>Finds a room, and throws if it doesn't exist.</summary>
    public MatchRoomData Room(Guid matchId, string operation) => rooms.GetValueOrDefault(matchId)
        ?? throw new KeyNotFoundException($"{operation} No room with matchID {matchId} exists.");
}
