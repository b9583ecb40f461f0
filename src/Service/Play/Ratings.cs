using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The ratings of users in each game that they have played online.</summary>
internal static class Ratings
{
    private const int Places = 50;
    private const string SeasonName = "Opening Season";

    /// <summary>Rates the players of a game, or only one of them, and yields the changes.</summary>
    /// <param name="call">The request that reports the end of the game.</param>
    /// <param name="game">The game that was played.</param>
    /// <param name="positions">The positions, by user; the lowest is the best.</param>
    /// <param name="givesPlaces">Whether they get a place in the ranking: the game was played to its end, by people on several sides.</param>
    /// <param name="only">The only user whose rating changes; null for all.</param>
    public static Dictionary<string, UserNewHighScoreDTO> Update(
        Call call, Game game, IReadOnlyDictionary<long, int> positions, bool givesPlaces, long? only = null)
    {
        var rated = positions.Keys.Where(userId => userId == (only ?? userId)).ToList();
        foreach (var userId in rated)
        {
            call.Data.Execute(
                """
                INSERT INTO rating (game_id, user_id, rating, finished) VALUES (@Id, @userId, @FirstRating, @givesPlaces)
                ON CONFLICT DO UPDATE SET finished = finished OR @givesPlaces
                """,
                new { game.Id, userId, EloCalculator.FirstRating, givesPlaces });
        }
        GivePlaces(call, rated);
        var before = Of(call, game, positions.Keys);
        var ratings = EloCalculator.CalculateNewRatings(
            positions,
            positions.Keys.ToDictionary(
                userId => userId, userId => before.TryGetValue(userId, out var known) ? known.Rating : EloCalculator.FirstRating),
            game.TeamSize);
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

    /// <summary>
    /// Gives users a place in the ranking of each game that they have finished against other people, and takes it from guests. To be called after a
    /// change of either.
    /// </summary>
    public static void GivePlaces(Call call, IEnumerable<long> users) => call.Data.Execute(
        """
        UPDATE rating SET ranked = finished AND EXISTS (SELECT 1 FROM user WHERE id = rating.user_id AND email IS NOT NULL)
        WHERE user_id IN @users
        """,
        new { users });

    /// <summary>A game for one player has no ranking.</summary>
    public static bool AreShown(Game game) => game.Players > 1;

    public static LeaderBoardDTO Top(Call call, Game game) =>
        new() { Game = game.Record(call), Topx = Places, Scores = Best(call, game), SeasonName = SeasonName };

    public static GameRatingDTO? Of(Call call, Game game, long userId) => Scores(call, game, "user_id IN @users", userId).FirstOrDefault();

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
               FriendScores = Scores(call, game, "user_id IN (SELECT friend_id FROM friend WHERE friend.user_id IN @users)", userId),
           },
    ];

    private static Dictionary<long, (long User, int Rating, int Rank)> Of(Call call, Game game, IEnumerable<long> users) =>
        Lines(call, game, "user_id IN @users", users).ToDictionary(line => line.User);

    private static List<GameRatingDTO> Best(Call call, Game game) => AreShown(game) ? Scores(call, game, "ranked = 1") : [];

    private static List<GameRatingDTO> Scores(Call call, Game game, string which, params long[] users) =>
    [
        .. Lines(call, game, which, users).Select(line => new GameRatingDTO
        {
            UserProfilePublic = Users.PublicProfile(call, line.User),
            Rating = line.Rating,
            Ranking = line.Rank,
            ShowRating = AreShown(game),
        }),
    ];

    /// <summary>
    /// The lines of a ranking that an SQL condition chooses, from the best down. A rank is a place, from 1; it is -1 if the user has none.
    /// </summary>
    private static IEnumerable<(long User, int Rating, int Rank)> Lines(Call call, Game game, string which, IEnumerable<long> users) =>
        call.Data.Query<(long, int, int)>(
            $"""
            WITH line AS MATERIALIZED (
                SELECT user_id, rating, ranked FROM rating WHERE game_id = @Id AND {which} ORDER BY rating DESC, user_id LIMIT @Places)
            SELECT user_id, rating, CASE WHEN @AreShown AND ranked
                THEN 1 + (SELECT COALESCE(SUM(users), 0) FROM rating_step AS step WHERE game_id = @Id AND step.rating > line.rating)
                ELSE -1 END
            FROM line ORDER BY rating DESC, user_id
            """,
            new { game.Id, AreShown = AreShown(game), users, Places });
}
