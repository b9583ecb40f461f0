using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Development.Ratings;

/// <summary>Two methods to rate the players of a table, for comparison. The players at position 1 have won. The results aren't rounded.</summary>
internal static class EloMockCalculator
{
    /// <summary>The most that a single game can change a rating.</summary>
    private const float Factor = 20;

    /// <summary>The old method, in which all winners together play against all losers.</summary>
    public static float CalculateNewEloRankingForPlayer(string userId, IReadOnlyDictionary<string, EloRankingDto> table)
    {
        var own = table[userId];
        var others = table.Where(player => player.Key != userId).Select(player => player.Value).ToList();
        var (winners, losers) = (table.Values.Where(IsWinner).ToList(), table.Values.Where(player => !IsWinner(player)).ToList());
        float score, expected;
        if (winners.Count == 0 || losers.Count == 0)
        {
            score = losers.Count == 0 ? 0.5f : 0;
            expected = others.Sum(other => Expect(own.CurrentRankingPoints, other)) / table.Count;
        }
        else
        {
            var winner = new EloRankingDto(1, winners.Average(player => player.CurrentRankingPoints));
            (score, expected) = IsWinner(own)
                ? (1, losers.Average(loser => Expect(winner.CurrentRankingPoints, loser)))
                : (0, others.Where(other => !IsWinner(other)).Append(winner).Average(other => Expect(own.CurrentRankingPoints, other)));
        }
        return own.CurrentRankingPoints + ((score - expected) * Factor);
    }

    /// <summary>The new method: the mean of what the player wins or loses against each other one.</summary>
    public static float CalculateNewEloRankingForPlayerFixed(string userId, IReadOnlyDictionary<string, EloRankingDto> table) =>
        table[userId].CurrentRankingPoints + EloCalculator.CalculateAddedRating(
            table[userId], table.Where(player => player.Key != userId).Select(player => player.Value), Factor);

    private static bool IsWinner(EloRankingDto player) => player.RankingPosition <= 1;

    private static float Expect(float rating, EloRankingDto other) =>
        EloCalculator.CalculateExpectedScore(rating, other.CurrentRankingPoints);
}
