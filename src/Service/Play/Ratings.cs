using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The ratings of users in each game that they have played online.</summary>
internal static class Ratings
{
    private const int Places = 50;
    private const string SeasonName = "Opening Season";

    /// <summary>An SQL query for ratings and places. A user without a place has -1.</summary>
    private static readonly string Ranked =
        $"""
        SELECT user_id, rating, CASE WHEN {HasPlace("rating")} THEN
            1 + (SELECT COUNT(*) FROM rating better WHERE better.game_id = @Id AND better.rating > rating.rating AND {HasPlace("better")})
            ELSE -1 END
        FROM rating WHERE game_id = @Id
        """;

    /// <summary>Rates the players of a game, or only one of them, and yields the changes.</summary>
    /// <param name="call">The request that reports the end of the game.</param>
    /// <param name="game">The game that was played.</param>
    /// <param name="positions">The positions, by user; the lowest is the best.</param>
    /// <param name="isFinished">Whether it was played to its end.</param>
    /// <param name="only">The only user whose rating changes; null for all.</param>
    public static Dictionary<string, UserNewHighScoreDTO> Update(
        Call call, Game game, IReadOnlyDictionary<long, int> positions, bool isFinished, long? only = null)
    {
        var rated = positions.Keys.Where(userId => userId == (only ?? userId)).ToList();
        foreach (var userId in rated)
        {
            call.Data.Execute(
                """
                INSERT INTO rating (game_id, user_id, rating, finished) VALUES (@Id, @userId, @FirstRating, @isFinished)
                ON CONFLICT DO UPDATE SET finished = finished OR @isFinished
                """,
                new { game.Id, userId, EloCalculator.FirstRating, isFinished });
        }
        var before = Of(call, game, positions.Keys);
        var ratings = EloCalculator.CalculateNewRatings(positions, positions.Keys.ToDictionary(
            userId => userId, userId => before.TryGetValue(userId, out var known) ? known.Rating : EloCalculator.FirstRating));
        foreach (var userId in rated)
        {
            call.Data.Execute(
                "UPDATE rating SET rating = @Rating WHERE game_id = @Id AND user_id = @userId", new { game.Id, userId, Rating = ratings[userId] });
        }
        var after = Of(call, game, rated);
        return rated.ToDictionary(userId => $"{userId}", userId => new UserNewHighScoreDTO
        {
            OldRating = before[userId].Rating,
            NewRating = after[userId].Rating,
            OldRank = before[userId].Rank,
            NewRank = after[userId].Rank,
        });
    }

    /// <summary>A game for one player has no ranking.</summary>
    public static bool AreShown(Game game) => game.Players > 1;

    public static LeaderBoardDTO Top(Call call, Game game) =>
        new() { Game = game.Record(call), Topx = Places, Scores = Best(call, game), SeasonName = SeasonName };

    public static GameRatingDTO? Of(Call call, Game game, long userId) => Scores(call, game, "user_id = @userId", userId).FirstOrDefault();

    public static List<UserGameRatingDTO> Of(Call call, long userId) =>
    [
        .. from game in Game.All
           let rating = Of(call, game, userId)
           where rating is not null
           select new UserGameRatingDTO { GameCode = game.Code, Rating = rating },
    ];

    /// <summary>A ranking for each game that the user has played.</summary>
    public static List<MyLeaderBoardDTO> Boards(Call call, long userId) =>
    [
        .. from game in Game.All
           let mine = Of(call, game, userId)
           where mine is not null
           select new MyLeaderBoardDTO
           {
               Game = game.Record(call),
               Topx = Places,
               // Apps expect at least one line. If no user has a place, it is the user's own.
               Scores = Best(call, game) is { Count: > 0 } best ? best : [mine],
               SeasonName = SeasonName,
               MyScore = mine,
               FriendScores = Scores(call, game, "user_id IN (SELECT friend_id FROM friend WHERE friend.user_id = @userId)", userId),
           },
    ];

    private static Dictionary<long, (int Rating, int Rank)> Of(Call call, Game game, IEnumerable<long> users) =>
        call.Data.Query<(long User, int Rating, int Rank)>(
            $"{Ranked} AND user_id IN @users", new { game.Id, AreShown = AreShown(game), users })
            .ToDictionary(one => one.User, one => (one.Rating, one.Rank));

    private static List<GameRatingDTO> Best(Call call, Game game) => Scores(call, game, HasPlace("rating"), 0);

    /// <summary>
    /// An SQL condition for users with a place: they have finished a game, and are no guests. A game for one player has no places.
    /// </summary>
    private static string HasPlace(string rating) =>
        $"(@AreShown AND {rating}.finished AND EXISTS (SELECT 1 FROM user WHERE id = {rating}.user_id AND email IS NOT NULL))";

    private static List<GameRatingDTO> Scores(Call call, Game game, string which, long userId) =>
    [
        .. call.Data.Query<(long User, int Rating, int Rank)>(
            $"{Ranked} AND {which} ORDER BY rating DESC, user_id LIMIT @Places",
            new { game.Id, AreShown = AreShown(game), userId, Places })
            .AsList().Select(one => new GameRatingDTO
            {
                UserProfilePublic = Users.PublicProfile(call, Users.Get(call, one.User)),
                Rating = one.Rating,
                Ranking = one.Rank,
                ShowRating = AreShown(game),
            }),
    ];
}
