using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>What the screens and the rules of a lobby ask about a room.</summary>
public static class RoomDataExtensions
{
    /// <summary>The person with an id, if they have a seat.</summary>
    public static RoomPlayerData? Find(this RoomData room, long userId) => room.Players.Joined.FirstOrDefault(player => player.UserId == userId);

    /// <summary>People and computer players.</summary>
    public static int CountTaken(this RoomData room) => room.Players.Joined.Count + room.Players.Bots.Count;

    public static bool IsFull(this RoomData room) => room.CountTaken() == room.Game.PlayersMax;

    /// <summary>Whether there is nobody left to wait for but one person.</summary>
    public static bool AreOthersReady(this RoomData room, long userId) =>
        room.IsFull() && room.Players.Joined.All(player => player.IsReadyToPlay || player.UserId == userId);

    /// <summary>Those who were invited and haven't come yet, in the order of the invitations.</summary>
    public static IReadOnlyList<UserProfilePublicData> FindInvited(this RoomData room, IEnumerable<RoomInviteData> outbox) =>
        [.. outbox.Where(invite => invite.Room.RoomId == room.RoomId).Select(invite => invite.ToUser).Where(user => room.Find(user.UserId) is null)];
}
