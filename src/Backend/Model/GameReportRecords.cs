namespace Tavorin.Zorvik.Backend.Model;

/// <summary>How the game of a room ended.</summary>
public sealed class RoomEndDTO : TransferRecord
{
    /// <summary>When the game ended, by the game server's clock: the report may come much later. Older game servers don't tell.</summary>
    public DateTime? EndedAt { get; set; }

    /// <summary>Each player's position by user id; 0 is the best.</summary>
    public Dictionary<string, int>? PlayerPositions { get; set; }
    public RoomEndMethodEnumDTO EndMethod { get; set; }

    /// <summary>The user who ended the game by leaving it; 0 if there is none.</summary>
    public long DisconnectedUserId { get; set; }
}

/// <summary>The players who haven't come to a table where others wait for them.</summary>
public sealed class MissingPlayersDTO : TransferRecord
{
    public List<long>? UserIds { get; set; }
}

public sealed class GamePointsDTO : TransferRecord
{
    public long RoomId { get; init; }
    public Dictionary<string, int>? Points { get; set; }
}

/// <summary>A game server's sign of life.</summary>
public sealed class GameServerDTO : TransferRecord
{
    /// <summary>The seconds between two signs of life.</summary>
    public const int SecondsBetweenSigns = 3;

    /// <summary>Each start of a game server has a new id, by which the backend knows that its earlier games are lost.</summary>
    public Guid Id { get; init; }

    /// <summary>The address for the apps: host and port, or ":7777" for a port of the backend's own machine.</summary>
    public string? Address { get; init; }

    /// <summary>The port for voice chat, on the same machine.</summary>
    public int VoicePort { get; init; }

    /// <summary>Whether the game server is about to close.</summary>
    public bool IsClosing { get; init; }
}

/// <summary>How a game has changed the ranks of its players.</summary>
public sealed class NewHighScoresDTO : TransferRecord
{
    /// <summary>Whether the players may see their ratings.</summary>
    public bool ShowRating { get; init; }

    /// <summary>The new ranks by user id.</summary>
    public Dictionary<string, UserNewHighScoreDTO>? UserNewHighScoreMap { get; set; }
}

public sealed class UserNewHighScoreDTO : TransferRecord
{
    public double OldRating { get; set; }
    public double NewRating { get; set; }
    public int OldRank { get; set; }
    public int NewRank { get; set; }
}
