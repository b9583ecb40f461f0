namespace Tavorin.Zorvik.Service.Play;

/// <summary>A player in a game that has ended, or a whole team.</summary>
/// <param name="RankingPosition">The lowest position is the best.</param>
/// <param name="CurrentRankingPoints">The rating before the game.</param>
public readonly record struct EloRankingDto(int RankingPosition, float CurrentRankingPoints);

/// <summary>
/// Calculates new ratings after a game. Each player, or each team, is compared with every other one, and the mean of these changes counts. A team
/// is as strong as all its members together.
/// </summary>
public static class EloCalculator
{
    /// <summary>The rating of a user who has never played, and of each computer player.</summary>
    public const int FirstRating = 400;

    /// <summary>The new ratings, by user. If all share a position, they are the old ones.</summary>
    /// <param name="positions">The positions, by user; the lowest is the best. In a game with teams, partners share theirs.</param>
    /// <param name="ratings">The old ratings of the same users.</param>
    /// <param name="teamSize">
    /// How many players a team has; 1 if there are no teams. If fewer users share a position, the others of their team are computer players.
    /// </param>
    public static IReadOnlyDictionary<long, int> CalculateNewRatings(
        IReadOnlyDictionary<long, int> positions, IReadOnlyDictionary<long, int> ratings, int teamSize)
    {
        if (positions.Values.Distinct().Count() < 2)
            return ratings;
        var sides = positions.Keys.GroupBy(SideOf).ToDictionary(side => side.Key, side => new EloRankingDto(
            positions[side.First()], side.Sum(user => (float)ratings[user]) + ((teamSize - side.Count()) * FirstRating)));
        return positions.Keys.ToDictionary(user => user, user =>
        {
            var own = sides[SideOf(user)];
            var others = sides.Where(side => side.Key != SideOf(user)).Select(side => side.Value);
            var added = CalculateAddedRating(own, others, CalculateKFactor(own.CurrentRankingPoints));
            return (int)Math.Round((double)(ratings[user] + added), MidpointRounding.ToEven);
        });

        // Without teams, users who share a position are opponents all the same.
        long SideOf(long user) => teamSize > 1 ? positions[user] : user;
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
