using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>What the lobby's screens need to know about a room.</summary>
public static class RoomDataExtensions
{
    /// <summary>The player with this user id; null if the user has no seat.</summary>
    public static RoomPlayerData? Find(this RoomData room, long userId) => room.Players.Joined.FirstOrDefault(player => player.UserId == userId);

    /// <summary>The number of taken seats, with those of computer players.</summary>
    public static int CountTaken(this RoomData room) => room.Players.Joined.Count + room.Players.Bots.Count;

    public static bool IsFull(this RoomData room) => room.CountTaken() == room.Game.PlayersMax;

    /// <summary>Whether the room is full, and all players but this user are ready.</summary>
    public static bool AreOthersReady(this RoomData room, long userId) =>
        room.IsFull() && room.Players.Joined.All(player => player.IsReadyToPlay || player.UserId == userId);

    /// <summary>The invitations of friends who haven't come yet, the oldest first.</summary>
    public static IReadOnlyList<RoomInviteData> FindInvited(this RoomData room, IEnumerable<RoomInviteData> outbox) =>
        [.. outbox.Where(invite => invite.Room.RoomId == room.RoomId && room.Find(invite.ToUser.UserId) is null)];
}
