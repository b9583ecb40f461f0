namespace Tavorin.Zorvik.Backend.Model;

/// <summary>A game that users can choose.</summary>
public sealed class GameDTO : TransferRecord
{
    public long GameId { get; init; }
    public bool Playable { get; set; }
    public string? Title { get; set; }

    /// <summary>The game's code, such as "SPADES".</summary>
    public string? GameCode { get; set; }
    public string? NumberOfPlayers { get; set; }
    public int PlayersMin { get; set; }
    public int PlayersMax { get; set; }
    public string? RecommendedAge { get; set; }
    public AssetDTO? CatalogImage { get; set; }
    public AssetDTO? GameInfoText { get; set; }
    public AssetDTO? GameInfoBannerImage { get; set; }
    public AssetDTO? GameInfoTitleImage { get; set; }
    public AssetDTO? GameInfoVideoPreviewImage { get; set; }
    public AssetDTO? GameInfoVideo { get; set; }
}

public sealed class CreateSoloGameResultParamsDTO : TransferRecord
{
    public long GameId { get; set; }
}

/// <summary>The result of a game played offline. The backend sets the ids and the start, the app adds the end.</summary>
public sealed class SoloGameResultDTO : TransferRecord
{
    public long Id { get; init; }
    public long UserId { get; init; }
    public long GameId { get; init; }
    public DateTime StartTime { get; init; }
    public DateTime EndTime { get; set; }
    public Dictionary<string, string>? Data { get; set; }
}

public sealed class GameScoreDTO : TransferRecord
{
    public UserProfilePublicDTO? UserProfilePublic { get; set; }
    public double Score { get; init; }
    public int Ranking { get; init; }
}

/// <summary>A player's rating and rank in a game.</summary>
public sealed class GameRatingDTO : TransferRecord
{
    public UserProfilePublicDTO? UserProfilePublic { get; set; }
    public int Rating { get; init; }

    /// <summary>The player's rank, of which 1 is the best; below 0 for none.</summary>
    public int Ranking { get; init; }

    /// <summary>Whether others may see the rating.</summary>
    public bool ShowRating { get; init; }
}

public sealed class UserGameRatingDTO : TransferRecord
{
    public string? GameCode { get; set; }
    public GameRatingDTO? Rating { get; set; }
}

/// <summary>The best players of a game.</summary>
public sealed class LeaderBoardDTO : TransferRecord
{
    public GameDTO? Game { get; set; }

    /// <summary>How many of the best players the list holds.</summary>
    public int Topx { get; init; }
    public List<GameRatingDTO>? Scores { get; init; }
    public string? SeasonName { get; init; }
}

/// <summary>The best players of a game, the user who asks, and the user's friends.</summary>
public sealed class MyLeaderBoardDTO : TransferRecord
{
    public GameDTO? Game { get; set; }
    public int Topx { get; init; }
    public List<GameRatingDTO>? Scores { get; init; }
    public string? SeasonName { get; init; }
    public GameRatingDTO? MyScore { get; set; }
    public List<GameRatingDTO>? FriendScores { get; init; }
}

public sealed class MyLeaderBoardAllOfDTO : TransferRecord
{
    public GameRatingDTO? MyScore { get; set; }
    public List<GameRatingDTO>? FriendScores { get; init; }
}
