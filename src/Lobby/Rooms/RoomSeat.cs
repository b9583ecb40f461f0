using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A seat as one person in the room sees it: who has it, and what that person can do about it.</summary>
/// <param name="Number">From 1.</param>
public sealed record RoomSeat(int Number)
{
    /// <summary>With fewer seats left, a room would be for computer players and not for friends.</summary>
    private const int SeatsForPeople = 2;

    /// <summary>The number of this player's colour, which is the same as at the table. Partners have similar ones there.</summary>
    public int Colour { get; private init; }

    public RoomPlayerData? Player { get; private init; }

    /// <summary>Somebody who hasn't answered yet. The seat is theirs only on this screen.</summary>
    public UserProfilePublicData? Invited { get; private init; }

    public RoomBotData? Bot { get; private init; }

    /// <summary>Whether it is the seat of the person who looks.</summary>
    public bool IsMine { get; private init; }

    public bool IsHost { get; private init; }

    /// <summary>Strangers see no more of each other than a face, a name and a rating.</summary>
    public bool IsPublic { get; private init; }

    /// <summary>Whether it is free, and for the person who looks to give away.</summary>
    public bool CanInvite { get; private init; }

    /// <summary>Whether it is the first free seat.</summary>
    public bool IsNext { get; private init; }

    public bool CanAddBot { get; private init; }

    public bool CanRemove { get; private init; }

    public bool IsFree => Player is null && Bot is null && Invited is null;

    /// <summary>Whether somebody is still to come.</summary>
    public bool IsAwaited => Player is null && Bot is null;

    public bool CanTalk => Player is not null && !IsPublic;

    public bool CanGetReady => CanTalk && IsMine && !IsHost && !Player!.IsReadyToPlay;

    public bool IsReady => CanTalk && !IsHost && Player!.IsReadyToPlay;

    /// <summary>Empty if there is nothing to say.</summary>
    public string Status =>
        Invited is not null ? "Invited"
        : IsFree || IsPublic || CanGetReady ? ""
        : Bot is not null ? "Bot"
        : IsHost ? "Host"
        : IsReady ? "Ready"
        : "Not ready";

    /// <summary>Everybody sits where the backend has put them. Whoever is invited is shown on the seats that are left.</summary>
    /// <param name="room">Who is there.</param>
    /// <param name="myId">Who looks.</param>
    /// <param name="canChange">Whether they decide who plays.</param>
    /// <param name="invited">Who may still come.</param>
    /// <param name="unlimitedBots">Whether computer players may take all seats but one.</param>
    public static IReadOnlyList<RoomSeat> Of(
        RoomData room, long myId, bool canChange, IEnumerable<UserProfilePublicData> invited, bool unlimitedBots)
    {
        var (players, bots, waiting) = (room.Players.Joined, room.Players.Bots, new Queue<UserProfilePublicData>(invited));
        var canChangeSeats = canChange && room.IsPrivateGame;
        var mine = (int)(room.Find(myId)?.Position ?? 1);
        var allowsBots = unlimitedBots || room.Game.PlayersMax - bots.Count > SeatsForPeople;
        var hasFree = false;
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
            if (waiting.TryDequeue(out var guest))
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

        // Partners sit next to each other here, and opposite each other there.
        int PlaceAtTable(int number)
        {
            var (team, member) = Math.DivRem(number - 1, room.Game.PlayersMax / 2);
            return team + (2 * member);
        }
    }
}
