using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

/// <summary>A player's rating in one game.</summary>
public sealed record GameRatingData(UserProfilePublicData UserProfilePublic, int Rating, int Ranking, bool ShowRating)
{
    public GameRatingData(GameRatingDTO rating)
        : this(new UserProfilePublicData(rating.UserProfilePublic!), rating.Rating, rating.Ranking, rating.ShowRating)
    {
    }
}

/// <summary>A player's ratings in all games. A game may be listed without a rating.</summary>
public sealed record UserRatingData(IReadOnlyDictionary<GameMode, GameRatingData?> Ratings)
{
    /// <summary>Takes the first entry for each game that this version of the app knows.</summary>
    public UserRatingData(IEnumerable<UserGameRatingDTO?> entries)
        : this(ByGame(entries))
    {
    }

    private static Dictionary<GameMode, GameRatingData?> ByGame(IEnumerable<UserGameRatingDTO?> entries)
    {
        var ratings = new Dictionary<GameMode, GameRatingData?>();
        foreach (var entry in entries.OfType<UserGameRatingDTO>())
        {
            if (GameModeExtensions.FindGameMode(entry.GameCode) is { } game
                && !ratings.TryAdd(game, entry.Rating is { } rating ? new GameRatingData(rating) : null))
                Log.Exception(new ArgumentException("UserGameRatingDTO array contains same gameCode multiple times!"));
        }
        return ratings;
    }
}
