using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A line of a board.</summary>
/// <param name="Score">The player, with place and rating.</param>
/// <param name="FollowsGap">Whether players between this line and the one above are left out.</param>
public readonly record struct RankingLine(GameRatingDTO Score, bool FollowsGap = false);

public static class RankingLines
{
    private const int NoRank = -1;

    /// <summary>The best players, then those friends who stand below them, the best first.</summary>
    public static IReadOnlyList<RankingLine> Of(IEnumerable<GameRatingDTO?> best, IEnumerable<GameRatingDTO?> friends)
    {
        List<RankingLine> lines = [.. best.OfType<GameRatingDTO>().Select(score => new RankingLine(score))];
        var last = lines.Count > 0 ? lines[^1].Score.Ranking : NoRank;
        var shown = lines.Select(line => line.Score.UserProfilePublic?.UserId).ToHashSet();
        foreach (var friend in friends.OfType<GameRatingDTO>().OrderByDescending(friend => friend.Rating))
        {
            if (!shown.Add(friend.UserProfilePublic?.UserId))
                continue;
            // Players with equal ratings share a place.
            lines.Add(new(friend, FollowsGap: last >= 0 && (friend.Ranking < 0 || friend.Ranking > last + 1)));
            last = friend.Ranking;
        }
        return lines;
    }
}
