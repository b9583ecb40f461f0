using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Hearts;

/// <summary>Points are bad: the lowest total wins.</summary>
public static class HeartsScoring
{
    public const int QueenOfSpadesScore = 13;

    /// <summary>All the points of a round. A player who takes them all has shot the moon: then each of the others gets them.</summary>
    public const int RoundPoints = 26;

    public static int GetScoreOfCard(Card card) =>
        card.Suit == CardSuit.Hearts ? 1 : HeartsRules.IsQueenOfSpades(card) ? QueenOfSpadesScore : 0;

    /// <summary>Adds the points of the round to the totals. Only the cards in the tricks count.</summary>
    public static HeartsData AwardRound(this HeartsData data)
    {
        var points = data.PlayerIds.ToDictionary(player => player, player => data.GetPlayerTricks(player).Sum(GetScoreOfCard));
        var shooter = data.PlayerIds.FirstOrDefault(player => points[player] == RoundPoints, GameData.NoPlayer);
        return data with
        {
            PlayerThatShotMoon = shooter,
            RoundScore = new(data.PlayerIds, player =>
                data.RoundScore[player] + (shooter == GameData.NoPlayer ? points[player] : player == shooter ? 0 : RoundPoints)),
        };
    }

    public static bool HasEnded(this HeartsData data, GameLength length) =>
        length.IsReached(data.PlayedRounds, data.RoundScore.Values.Max());

    /// <summary>0 for the lowest total, 1 for the next one and so on; players with the same total share a position.</summary>
    public static SeatTable<int> GetScorePositions(this HeartsData data)
    {
        var totals = data.RoundScore.Values.Distinct().Order().ToList();
        return new(data.PlayerIds, player => totals.IndexOf(data.RoundScore[player]));
    }
}
