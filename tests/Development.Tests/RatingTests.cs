/*
 * Compares two ways to rate the same finished table, the old one and the fixed one, on tables that
 * EloCalculatorTests provides by index. Each method rates one player at a time with the whole
 * table at hand, and Changes joins the results in the order of the table.
 */
using System.Globalization;
using Tavorin.Zorvik.Development.Ratings;

namespace Tavorin.Zorvik.Development.Tests;

public class RatingTests
{
    /// <summary>What each player wins or loses by the old method, and by the new one.</summary>
    [Theory]
    [InlineData(0, "10 -10 -10 -10", "10 3.33 -3.33 -10")]
    [InlineData(1, "5.01 -11.73 -8.27 -5.01", "5.01 1.6 -1.6 -5.01")]
    [InlineData(7, "2.5 2.5 2.5 2.5", "5 5 5 5")]
    [InlineData(9, "10 -10 -10 -10", "10 0 0 0")]
    [InlineData(17, "-3.76 -8.8 -6.2 -11.24", "7.5 4.13 5.87 2.5")]
    [InlineData(18, "10 10 -10 -10", "8.33 8.33 -5 -5")]
    public void Two_methods_rate_a_table_each_in_its_way(int idx, string old, string fixedOne)
    {
        var table = EloCalculatorTests.GetRankingData(idx);
        Assert.Equal(old, Changes(EloMockCalculator.CalculateNewEloRankingForPlayer));
        Assert.Equal(fixedOne, Changes(EloMockCalculator.CalculateNewEloRankingForPlayerFixed));

        // The methods return new points, so the current ones are subtracted. "0.##" drops zeros at
        // the end, which is why 10 stands beside 3.33.
        string Changes(Func<string, IReadOnlyDictionary<string, Service.Play.EloRankingDto>, float> rate) => string.Join(' ', table.Select(
            player => Math.Round(rate(player.Key, table) - player.Value.CurrentRankingPoints, 2).ToString("0.##", CultureInfo.InvariantCulture)));
    }
}
