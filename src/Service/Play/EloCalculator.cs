namespace Tavorin.Zorvik.Service.Play;

/// <summary>
/// How a game changes what its players are rated. Those who share a position are a team, and as strong as all its members together.
/// Everybody meets each other team once; the mean of these changes counts.
/// </summary>
public static class EloCalculator
{
    /// <summary>Of somebody who has never played.</summary>
    public const int FirstRating = 400;

    /// <summary>The new ratings, by user. With nobody to win or lose against, they are the old ones.</summary>
    /// <param name="positions">By user; the lowest is the best.</param>
    /// <param name="ratings">The old ones, of the same users.</param>
    public static IReadOnlyDictionary<long, int> CalculateNewRatings(
        IReadOnlyDictionary<long, int> positions, IReadOnlyDictionary<long, int> ratings)
    {
        var teams = positions.GroupBy(player => player.Value, player => (float)ratings[player.Key])
            .ToDictionary(team => team.Key, team => team.Sum());
        return positions.ToDictionary(
            player => player.Key,
            player => (int)Math.Round((double)(ratings[player.Key] + CalculateAddedRating(player.Value, teams)), MidpointRounding.ToEven));
    }

    /// <summary>How much of a win to expect of the first, from 0 to 1.</summary>
    public static float CalculateExpectedScore(float rating, float otherRating) =>
        1 / (MathF.Pow(10, (otherRating - rating) / 400) + 1);

    /// <summary>How much a single game can change.</summary>
    public static float CalculateKFactor(float rating) => rating < 0 ? 40 : rating < 10000 ? 20 : 10;

    private static float CalculateAddedRating(int position, Dictionary<int, float> teams)
    {
        var own = teams[position];
        return teams.Where(team => team.Key != position)
            .Select(other => ((position < other.Key ? 1 : 0) - CalculateExpectedScore(own, other.Value)) * CalculateKFactor(own))
            .DefaultIfEmpty().Average();
    }
}
