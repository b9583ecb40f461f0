using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>A player as the game server knows him: somebody behind a connection, or a computer player.</summary>
public sealed class MatchClient(uint id, string userId, string teamId, MessageConnection? connection = null)
{
    /// <summary>An app lets its player say a phrase and an emote every five seconds.</summary>
    private const double SecondsForWord = 2, MostSecondsAhead = 10;

    private double isHeardUntil;

    /// <summary>The player's id in every game and in every message.</summary>
    public uint ID => id;

    public string UserID => userId;

    public string TeamID { get; internal set; } = teamId;

    /// <summary>None for a computer player.</summary>
    public MessageConnection? Connection { get; internal set; } = connection;

    public bool IsBot => Connection is null;

    /// <summary>None for somebody who was not let in, or has left.</summary>
    public MatchRoomData? Room { get; internal set; }

    internal bool IsInitialized { get; set; }

    /// <summary>Until when it is nobody's fault that the player leaves: it was the server that couldn't be reached.</summary>
    internal double ExcusedUntil { get; set; }

    internal bool IsExcused => Clock.Time < ExcusedUntil;

    /// <summary>Whether the others hear what the player says now. Whoever floods the table has to be silent for a while first.</summary>
    internal bool MaySpeak()
    {
        var until = Math.Max(isHeardUntil, Clock.Time) + SecondsForWord;
        if (until > Clock.Time + MostSecondsAhead)
            return false;
        isHeardUntil = until;
        return true;
    }

    /// <summary>What shows this player to a device.</summary>
    internal SpawnMessage ShownTo(MatchClient viewer) => new(
        id, viewer == this, new MatchPlayerData(IsInitialized, userId, TeamID, $"{Room?.MatchID ?? Guid.Empty}").Write());
}
