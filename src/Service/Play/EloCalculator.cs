namespace Tavorin.Zorvik.Service.Play;

/// <summary>Somebody in a game that has ended, or a whole team.</summary>
/// <param name="RankingPosition">The lowest is the best.</param>
/// <param name="CurrentRankingPoints">What they were rated before.</param>
public readonly record struct EloRankingDto(int RankingPosition, float CurrentRankingPoints);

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
            .ToDictionary(team => team.Key, team => new EloRankingDto(team.Key, team.Sum()));
        return positions.ToDictionary(player => player.Key, player =>
        {
            var own = teams[player.Value];
            var added = CalculateAddedRating(own, teams.Values.Where(team => team != own), CalculateKFactor(own.CurrentRankingPoints));
            return (int)Math.Round((double)(ratings[player.Key] + added), MidpointRounding.ToEven);
        });
    }

    /// <summary>The mean of what is won and lost against each of the others.</summary>
    /// <param name="own">Whose rating changes.</param>
    /// <param name="others">Everybody else; with nobody there, nothing changes.</param>
    /// <param name="factor">How much a single game can change.</param>
    public static float CalculateAddedRating(EloRankingDto own, IEnumerable<EloRankingDto> others, float factor) =>
        others.Select(other => CalculateAddedScore(own, other) * factor).DefaultIfEmpty().Average();

    /// <summary>How much of a win to expect of the first, from 0 to 1.</summary>
    public static float CalculateExpectedScore(float rating, float otherRating) =>
        1 / (MathF.Pow(10, (otherRating - rating) / 400) + 1);

    /// <summary>How much a single game can change.</summary>
    public static float CalculateKFactor(float rating) => rating < 0 ? 40 : rating < 10000 ? 20 : 10;

    /// <summary>How much better it went than expected. Two who share a position have half a win each, and half of what was expected.</summary>
    private static float CalculateAddedScore(EloRankingDto own, EloRankingDto other)
    {
        var expected = CalculateExpectedScore(own.CurrentRankingPoints, other.CurrentRankingPoints);
        return own.RankingPosition.CompareTo(other.RankingPosition) switch
        {
            < 0 => 1 - expected,
            > 0 => -expected,
            _ => (1 - expected) / 2,
        };
    }
}
