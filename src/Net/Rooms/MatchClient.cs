using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>A player on the game server: a person with a connection, or a computer player.</summary>
public sealed class MatchClient(uint id, string userId, string teamId, MessageConnection? connection = null)
{
    /// <summary>
    /// A player may say one thing every two seconds, or up to five at once. Whatever else the server passes on, such as a pause or a slow
    /// connection, counts, too, but no moves. An app sends less.
    /// </summary>
    private const double SecondsForWord = 2, MostSecondsAhead = 10;

    private double isHeardUntil;

    /// <summary>The player's id in every game and in every message.</summary>
    public uint ID => id;

    public string UserID => userId;

    public string TeamID { get; internal set; } = teamId;

    /// <summary>Null for a computer player.</summary>
    public MessageConnection? Connection { get; internal set; } = connection;

    public bool IsBot => Connection is null;

    /// <summary>Null if the player was not let in, or has left.</summary>
    public MatchRoomData? Room { get; internal set; }

    internal bool IsInitialized { get; set; }

    /// <summary>Whether the player's device has said that its table is built.</summary>
    internal bool HasTable { get; set; }

    /// <summary>Up to this time, leaving doesn't count against the player, because the server could not be reached.</summary>
    internal double ExcusedUntil { get; set; }

    internal bool IsExcused => Clock.Time < ExcusedUntil;

    /// <summary>Whether the player's next words are passed on. After too many at once, the player has to wait.</summary>
    internal bool MaySpeak()
    {
        var until = Math.Max(isHeardUntil, Clock.Time) + SecondsForWord;
        if (until > Clock.Time + MostSecondsAhead)
            return false;
        isHeardUntil = until;
        return true;
    }

    /// <summary>The message that tells a device of this player.</summary>
    internal SpawnMessage ShownTo(MatchClient viewer) => new(
        id, viewer == this, new MatchPlayerData(IsInitialized, userId, TeamID, $"{Room?.MatchID ?? Guid.Empty}").Write());
}
