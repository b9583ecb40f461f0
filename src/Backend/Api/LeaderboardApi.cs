using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>How good people are at a game.</summary>
public static class LeaderboardApi
{
    private static readonly Routes Routes = new(nameof(LeaderboardApi));

    public static readonly Operation<long, LeaderBoardDTO> GetLeaderboardTopX = Routes.Get("/leaderboard/{gameId}/top", None);

    /// <summary>By the game and the user. Nothing if the user has never played it.</summary>
    public static readonly Operation<long, long, GameRatingDTO?> GetLeaderboardUserGameRating =
        Routes.Get("/leaderboard/{gameId}/user/{userId}/rating", None) with { ResultIsOptional = true };
    public static readonly Operation<long, List<UserGameRatingDTO>> GetLeaderboardUserRating =
        Routes.Get("/leaderboard/user/{userId}/ratings", None);
    public static readonly Operation<long, List<MyLeaderBoardDTO>> GetUserLeaderboards = Routes.Get("/leaderboard/{userId}/all");
}
