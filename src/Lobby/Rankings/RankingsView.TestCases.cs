/*
 * Sample data for looking at the rankings page without a backend. Each case is a complete `Data`
 * value, built by the small helpers below from numbered sample persons, so the same number means
 * the same person on each board and in `Friends`.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Lobby.Gallery.Samples;

namespace Tavorin.Zorvik.Lobby.Rankings;

public sealed partial class RankingsView : ITestCases
{
    private const string Season = "Opening Season";

    /// <summary>
    /// Person 1 is also in `Best(3)`, so the first board has a friend among its top scores, while
    /// persons 4 to 6 are beyond them.
    /// </summary>
    private static readonly HashSet<long> Friends = [Person(1).UserId, Person(4).UserId, Person(5).UserId, Person(6).UserId];

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("played", new(
            [
                new()
                {
                    // Person 1 has place 2 and rating 1430 here because `Best(3)` gives the same:
                    // 1500 - 2 * 35. Change both together, or the board contradicts itself.
                    Game = Game("SPADES", "Spades"), SeasonName = Season, Scores = Best(3), MyScore = Score(MeAsOthersSee, 12480, 1180),
                    FriendScores = [Score(Person(1), 2, 1430), Score(Person(4), 4, 1350), Score(Person(5), 9, 1210), Score(Person(6), -1, 1000)],
                },
                new() { Game = Game("GIN_RUMMY", "Gin Rummy"), SeasonName = Season, Scores = Best(12), MyScore = Score(MeAsOthersSee, 1, 1500) },
            ],
            [
                new() { Game = Game("HEARTS", "Hearts"), SeasonName = Season },
                new() { Game = Game("EUCHRE", "Euchre"), Scores = Best(20) },
            ],
            Friends)),
        new TestCase<Data>("only against the computer", new(
            [
                new()
                {
                    Game = Game("EUCHRE", "Euchre"), SeasonName = Season, Scores = [Score(MeAsOthersSee, -1, 400)],
                    MyScore = Score(MeAsOthersSee, -1, 400), FriendScores = [Score(Person(1), -1, 400)],
                },
            ],
            [new() { Game = Game("SPADES", "Spades"), SeasonName = Season }],
            Friends)),
        new TestCase<Data>("new", new([], [new() { Game = Game("SPADES", "Spades"), SeasonName = Season }], Friends)),
    ];

    private static GameDTO Game(string code, string title) => new() { GameCode = code, Title = title };

    /// <summary>
    /// Ranks start at 1 but persons at 0: `Best(3)` gives persons 0, 1 and 2 the ratings 1465, 1430
    /// and 1395.
    /// </summary>
    private static List<GameRatingDTO> Best(int count) =>
        [.. Enumerable.Range(1, count).Select(rank => Score(Person(rank - 1), rank, 1500 - (rank * 35)))];

    /// <summary>
    /// Place 2 has `ShowRating` off, so a board with a second place covers that case too.
    /// </summary>
    private static GameRatingDTO Score(UserProfilePublicDTO user, int ranking, int rating) =>
        new() { UserProfilePublic = user, Ranking = ranking, Rating = rating, ShowRating = ranking != 2 };
}
