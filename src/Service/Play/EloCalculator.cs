namespace Tavorin.Zorvik.Service.Play;

/// <summary>A player in a game that has ended, or a whole team.</summary>
/// <param name="RankingPosition">The lowest position is the best.</param>
/// <param name="CurrentRankingPoints">The rating before the game.</param>
public readonly record struct EloRankingDto(int RankingPosition, float CurrentRankingPoints);

/// <summary>
/// Calculates new ratings after a game. Players who share a position are a team, and as strong as all its members together.
/// Each player is compared with every other team, and the mean of these changes counts.
/// </summary>
public static class EloCalculator
{
    /// <summary>The rating of a user who has never played.</summary>
    public const int FirstRating = 400;

    /// <summary>The new ratings, by user. If all share a position, they are the old ones.</summary>
    /// <param name="positions">The positions, by user; the lowest is the best.</param>
    /// <param name="ratings">The old ratings of the same users.</param>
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

    /// <summary>The mean of the changes against each of the others.</summary>
    /// <param name="own">The player or team whose rating changes.</param>
    /// <param name="others">The other players or teams. Without any, nothing changes.</param>
    /// <param name="factor">How much a single game can change.</param>
    public static float CalculateAddedRating(EloRankingDto own, IEnumerable<EloRankingDto> others, float factor) =>
        others.Select(other => CalculateAddedScore(own, other) * factor).DefaultIfEmpty().Average();

    /// <summary>How likely the first one is to win, from 0 to 1.</summary>
    public static float CalculateExpectedScore(float rating, float otherRating) =>
        1 / (MathF.Pow(10, (otherRating - rating) / 400) + 1);

    /// <summary>How much a single game can change.</summary>
    public static float CalculateKFactor(float rating) => rating < 0 ? 40 : rating < 10000 ? 20 : 10;

    /// <summary>How much better the result was than expected. For a shared position, it is half of that for a win.</summary>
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
