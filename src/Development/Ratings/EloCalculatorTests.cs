/*
 * Holds twenty fixed tables of four players and reports what both methods of EloMockCalculator
 * make of them. GetRankingData turns a table's number into players, RunTest formats their old and
 * new ratings, and RunAllTests and RunAndLogTest write such reports to the log. RunTeamTest stands
 * apart: it gives ratings of its own to EloCalculator. Nothing is asserted, so the results have to
 * be judged by reading. Sections points into Tables by index, so a table inserted in the middle
 * shifts the numbers there.
 */
using System.Text;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Development.Ratings;

/// <summary>Calculates ratings for the players of built-in tables, and writes them to the log.</summary>
internal static class EloCalculatorTests
{
    /// <summary>
    /// RatingsPage picks log lines by "[ELO]". RunTeamTest writes without this tag, and its lines
    /// are found by their first word, "Ratings ".
    /// </summary>
    private const string Tag = "[ELO] ";

    /// <summary>The headings of the built-in tables, each with the number of the first table below it.</summary>
    public static readonly IReadOnlyList<(int First, string Title)> Sections =
        [(0, "Equal match"), (1, "Highest elo wins"), (4, "Lowest elo wins"), (7, "Ties"), (18, "Teams")];

    /// <summary>Positions and ratings of the four players.</summary>
    private static readonly (int[] Positions, float[] Ratings)[] Tables =
    [
        ([1, 2, 3, 4], [100, 100, 100, 100]),
        ([1, 2, 3, 4], [400, 300, 200, 100]),
        ([1, 2, 3, 4], [400, 100, 300, 200]),
        ([1, 2, 3, 4], [400, 300, 100, 200]),
        ([1, 2, 3, 4], [100, 200, 300, 400]),
        ([1, 2, 3, 4], [100, 400, 200, 300]),
        ([1, 2, 3, 4], [100, 300, 200, 400]),
        ([1, 1, 1, 1], [100, 100, 100, 100]),
        ([1, 1, 1, 1], [100, 300, 200, 400]),
        ([1, 2, 2, 2], [100, 100, 100, 100]),
        ([1, 2, 2, 2], [100, 300, 200, 400]),
        ([1, 2, 2, 3], [100, 100, 100, 100]),
        ([1, 2, 2, 3], [100, 300, 200, 400]),
        ([1, 2, 3, 3], [100, 100, 100, 100]),
        ([1, 2, 3, 3], [100, 300, 200, 400]),
        ([1, 1, 2, 3], [100, 100, 100, 100]),
        ([1, 1, 2, 3], [100, 300, 200, 400]),
        ([4, 4, 4, 4], [100, 300, 200, 400]),
        ([1, 1, 2, 2], [100, 100, 100, 100]),
        ([1, 1, 2, 2], [100, 300, 200, 400]),
    ];

    public static int Count => Tables.Length;

    /// <summary>The players of a built-in table, in their order. For an unknown number, it is the first table.</summary>
    public static IReadOnlyDictionary<string, EloRankingDto> GetRankingData(int idx)
    {
        var (positions, ratings) = Tables[idx >= 0 && idx < Count ? idx : 0];
        // Pairs positions with ratings by index and numbers the users from 1: table 2 gives User2
        // position 2 and rating 100. The ordered dictionary keeps the players in that order for
        // the report and the page.
        return new OrderedDictionary<string, EloRankingDto>(
            positions.Zip(ratings).Select((player, i) => KeyValuePair.Create($"User{i + 1}", new EloRankingDto(player.First, player.Second))));
    }

    /// <summary>
    /// Joins the reports into a single log entry. Heading adds text only where a section begins.
    /// </summary>
    public static void RunAllTests() => Log.Info(Tag + string.Concat(Enumerable.Range(0, Count).Select(idx => Heading(idx) + RunTest(idx))));

    public static void RunAndLogTest(int idx) => Log.Info(Tag + RunTest(idx));

    public static string RunTest(int idx)
    {
        var table = GetRankingData(idx);
        var report = new StringBuilder($"Test #{idx}:\n");
        foreach (var (user, (position, rating)) in table)
        {
            // Both methods read the same unchanged table, so no player's result affects the next
            // one's. Example for table 0, with an expected score of 0.5 between equals: the old
            // method gives User1 (1 - 0.5) * 20 = +10 and each of the others -10.
            var (old, fixedOne) = (
                EloMockCalculator.CalculateNewEloRankingForPlayer(user, table), EloMockCalculator.CalculateNewEloRankingForPlayerFixed(user, table));
            report.Append($"\t{user} on position {position} with oldRanking {rating} and newRanking:\n")
                .Append($"\t\t* old method: {old} (delta: {old - rating})\n")
                .Append($"\t\t* new method: {fixedOne} (delta: {fixedOne - rating})\n");
        }
        return report.Append('~', 67).Append('\n').ToString();
    }

    /// <summary>Rates four players who share one position. By the backend's rules, their ratings stay the same.</summary>
    public static void RunTeamTest()
    {
        var before = new OrderedDictionary<long, int> { [1] = 600, [2] = 1000, [3] = 2010, [4] = 900 };
        Tell("pre", before);
        // The keys of the ratings also serve to build the positions, so both dictionaries cover
        // the same users.
        Tell("post", EloCalculator.CalculateNewRatings(before.Keys.ToDictionary(user => user, _ => 0), before, teamSize: 2));

        static void Tell(string time, IReadOnlyDictionary<long, int> ratings) =>
            Log.Info($"Ratings {time} end game: {string.Join(", ", ratings.Select(user => $"user{user.Key} {user.Value}"))}");
    }

    private static string Heading(int idx)
    {
        // Without a match, FirstOrDefault yields a default tuple whose Title is null, and the
        // heading stays empty. So index 4 gets "Lowest elo wins" after a blank line, index 5 gets
        // nothing, and index 0 has no blank line before it.
        var title = Sections.FirstOrDefault(section => section.First == idx).Title;
        var line = new string('=', 25);
        return title is null ? "" : $"{(idx == 0 ? "" : "\n")}{line} {title} {line}\n";
    }
}
