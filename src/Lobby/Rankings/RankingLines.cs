using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A line of a board.</summary>
/// <param name="Score">The player, with place and rating.</param>
/// <param name="FollowsGap">Whether players between this line and the one above are left out.</param>
public readonly record struct RankingLine(GameRatingDTO Score, bool FollowsGap = false);

public static class RankingLines
{
    /// <summary>The best players, then those friends who stand below them, the best first.</summary>
    public static IReadOnlyList<RankingLine> Of(IEnumerable<GameRatingDTO?> best, IEnumerable<GameRatingDTO?> friends)
    {
        List<RankingLine> lines = [.. best.OfType<GameRatingDTO>().Select(score => new RankingLine(score))];
        var shown = lines.Select(line => line.Score.UserProfilePublic?.UserId).ToHashSet();
        foreach (var friend in friends.OfType<GameRatingDTO>().OrderByDescending(friend => friend.Rating))
        {
            if (shown.Add(friend.UserProfilePublic?.UserId))
                lines.Add(new(friend, FollowsGap: lines is [.., var last] && LeftOutAbove(friend) > LeftOutAbove(last.Score)));
        }
        return lines;

        // A place is one more than the number of better players. Equal ratings share a place: 1, 2, 2, 4.
        int LeftOutAbove(GameRatingDTO player) => player.Ranking < 0
            ? int.MaxValue
            : player.Ranking - 1 - lines.Count(line => line.Score.Ranking >= 0 && line.Score.Ranking < player.Ranking);
    }
}
