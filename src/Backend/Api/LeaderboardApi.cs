using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The ratings of players, and the best players of each game.</summary>
public static class LeaderboardApi
{
    private static readonly Routes Routes = new(nameof(LeaderboardApi));

    public static readonly Operation<long, LeaderBoardDTO> GetLeaderboardTopX = Routes.Get("/leaderboard/{gameId}/top", None);

    /// <summary>A user's rating in a game; null if the user has never played it.</summary>
    public static readonly Operation<long, long, GameRatingDTO?> GetLeaderboardUserGameRating =
        Routes.Get("/leaderboard/{gameId}/user/{userId}/rating", None) with { ResultIsOptional = true };
    public static readonly Operation<long, List<UserGameRatingDTO>> GetLeaderboardUserRating =
        Routes.Get("/leaderboard/user/{userId}/ratings", None);
    public static readonly Operation<long, List<MyLeaderBoardDTO>> GetUserLeaderboards = Routes.Get("/leaderboard/{userId}/all");
}
