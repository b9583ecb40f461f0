using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A seat of a room as the signed-in user sees it: who has it, and what the user can do about it.</summary>
/// <param name="Number">The seat's number, from 1.</param>
public sealed record RoomSeat(int Number)
{
    /// <summary>Computer players must leave at least this many seats to people.</summary>
    private const int SeatsForPeople = 2;

    /// <summary>The number of this player's colour, which is the same as at the table. Partners have similar colours there.</summary>
    public int Colour { get; private init; }

    public RoomPlayerData? Player { get; private init; }

    /// <summary>A friend who was invited and hasn't answered yet. Only the host's screen shows the friend on this seat.</summary>
    public UserProfilePublicData? Invited { get; private init; }

    public RoomBotData? Bot { get; private init; }

    /// <summary>Whether it is the signed-in user's seat.</summary>
    public bool IsMine { get; private init; }

    public bool IsHost { get; private init; }

    /// <summary>Whether the room is open to strangers. They see only each other's avatar, name and rating.</summary>
    public bool IsPublic { get; private init; }

    /// <summary>Whether the seat is free, and the user can invite a friend to it.</summary>
    public bool CanInvite { get; private init; }

    /// <summary>Whether it is the first free seat.</summary>
    public bool IsNext { get; private init; }

    public bool CanAddBot { get; private init; }

    public bool CanRemove { get; private init; }

    public bool IsFree => Player is null && Bot is null && Invited is null;

    /// <summary>Whether the seat still waits for a player.</summary>
    public bool IsAwaited => Player is null && Bot is null;

    public bool CanTalk => Player is not null && !IsPublic;

    public bool CanGetReady => CanTalk && IsMine && !IsHost && !Player!.IsReadyToPlay;

    public bool IsReady => CanTalk && !IsHost && Player!.IsReadyToPlay;

    /// <summary>A word about the player, such as "Ready"; empty for none.</summary>
    public string Status =>
        Invited is not null ? "Invited"
        : IsFree || IsPublic || CanGetReady ? ""
        : Bot is not null ? "Bot"
        : IsHost ? "Host"
        : IsReady ? "Ready"
        : "Not ready";

    /// <summary>The seats of a room. Players have those that the backend gave them, and invited friends are shown on theirs.</summary>
    /// <param name="room">The room with its players.</param>
    /// <param name="myId">The signed-in user's id.</param>
    /// <param name="canChange">Whether the user decides who plays.</param>
    /// <param name="invited">The invitations of friends who haven't come yet.</param>
    /// <param name="unlimitedBots">Whether computer players may take all seats but one.</param>
    public static IReadOnlyList<RoomSeat> Of(
        RoomData room, long myId, bool canChange, IEnumerable<RoomInviteData> invited, bool unlimitedBots)
    {
        var (players, bots) = (room.Players.Joined, room.Players.Bots);
        var canChangeSeats = canChange && room.IsPrivateGame;
        var mine = (int)(room.Find(myId)?.Position ?? 1);
        var allowsBots = unlimitedBots || room.Game.PlayersMax - bots.Count > SeatsForPeople;
        var hasFree = false;
        var guests = Place(invited, room);
        return [.. Enumerable.Range(1, room.Game.PlayersMax).Select(Find)];

        RoomSeat Find(int number)
        {
            var seat = new RoomSeat(number) { IsPublic = !room.IsPrivateGame, Colour = ColourOf(number) };
            if (players.FirstOrDefault(player => player.Position == number) is { } player)
            {
                var isMine = player.UserId == myId;
                return seat with { Player = player, IsMine = isMine, IsHost = player.UserId == room.UserId, CanRemove = canChangeSeats && !isMine };
            }
            if (bots.FirstOrDefault(bot => bot.Position == number) is { } bot)
                return seat with { Bot = bot, CanRemove = canChangeSeats };
            if (guests.TryGetValue(number, out var guest))
                return seat with { Invited = guest, CanRemove = canChange };
            (var isNext, hasFree) = (!hasFree, true);
            return seat with { CanInvite = canChangeSeats, CanAddBot = canChangeSeats && allowsBots, IsNext = isNext };
        }

        int ColourOf(int number)
        {
            var seats = room.Game.PlayersMax;
            return room.Players.Teams.TeamPlayersMap is not { Count: > 0 } ? number <= 4 ? number : 1
                : 1 + ((PlaceAtTable(number) - PlaceAtTable(mine) + seats) % seats);
        }

        // Partners sit next to each other in the room, and opposite each other at the table.
        int PlaceAtTable(int number)
        {
            var (team, member) = Math.DivRem(number - 1, room.Game.PlayersMax / 2);
            return team + (2 * member);
        }
    }

    /// <summary>
    /// Finds the seats of invited friends. If a seat is taken, or an older server names none, the friend gets the first that is left.
    /// </summary>
    private static Dictionary<long, UserProfilePublicData> Place(IEnumerable<RoomInviteData> invited, RoomData room)
    {
        var taken = room.Players.Joined.Select(player => player.Position).Concat(room.Players.Bots.Select(bot => bot.Position));
        var free = Enumerable.Range(1, room.Game.PlayersMax).Select(number => (long)number).Except(taken).ToList();
        var guests = new Dictionary<long, UserProfilePublicData>();
        foreach (var invite in invited.OrderByDescending(invite => free.Contains(invite.Position)).Take(free.Count).ToList())
        {
            var seat = free.Contains(invite.Position) ? invite.Position : free[0];
            free.Remove(seat);
            guests.Add(seat, invite.ToUser);
        }
        return guests;
    }
}
