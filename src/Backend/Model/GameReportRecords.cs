namespace Tavorin.Zorvik.Backend.Model;

/// <summary>How the game of a room ended.</summary>
public sealed class RoomEndDTO : TransferRecord
{
    /// <summary>By user id; 0 is the best.</summary>
    public Dictionary<string, int>? PlayerPositions { get; set; }
    public RoomEndMethodEnumDTO EndMethod { get; set; }

    /// <summary>Who ended the game by leaving; 0 for nobody.</summary>
    public long DisconnectedUserId { get; set; }
}

/// <summary>Who hasn't come to a table where others wait.</summary>
public sealed class MissingPlayersDTO : TransferRecord
{
    public List<long>? UserIds { get; set; }
}

public sealed class GamePointsDTO : TransferRecord
{
    public long RoomId { get; init; }
    public Dictionary<string, int>? Points { get; set; }
}

/// <summary>A game server that is there and plays.</summary>
public sealed class GameServerDTO : TransferRecord
{
    /// <summary>How often it says so.</summary>
    public const int SecondsBetweenSigns = 3;

    /// <summary>New at each start: whatever was played before is gone.</summary>
    public Guid Id { get; init; }

    /// <summary>Where apps find it: host and port, or ":7777" for a port of the backend's own machine.</summary>
    public string? Address { get; init; }

    /// <summary>Where people in private rooms hear each other, on the same machine.</summary>
    public int VoicePort { get; init; }

    /// <summary>It is about to end.</summary>
    public bool IsClosing { get; init; }
}

/// <summary>What a game did to the ranks of its players.</summary>
public sealed class NewHighScoresDTO : TransferRecord
{
    /// <summary>Whether the players may see their ratings.</summary>
    public bool ShowRating { get; init; }

    /// <summary>By user id.</summary>
    public Dictionary<string, UserNewHighScoreDTO>? UserNewHighScoreMap { get; set; }
}

public sealed class UserNewHighScoreDTO : TransferRecord
{
    public double OldRating { get; set; }
    public double NewRating { get; set; }
    public int OldRank { get; set; }
    public int NewRank { get; set; }
}
