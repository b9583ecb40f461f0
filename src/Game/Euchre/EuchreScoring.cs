using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>
/// The points for a round. The makers of trump get one of the first four; if they fail, the others get the last.
/// </summary>
public sealed record EuchrePoints(int Picker, int March, int Lone, int LoneMarch, int Euchred)
{
    public static readonly EuchrePoints Normal = new(Picker: 1, March: 2, Lone: 1, LoneMarch: 4, Euchred: 2);

    /// <summary>Two rounds win the game.</summary>
    public static readonly EuchrePoints Quick = new(5, 5, 5, 5, 5);
}

public static class EuchreScoring
{
    /// <summary>A side with fewer points is far behind.</summary>
    private const int BridgeScore = 3;

    /// <summary>Gives the points of the round to one side, each partner the same.</summary>
    public static EuchreData AwardRound(this EuchreData data)
    {
        uint[] makers = [data.Trump.PlayerId, data.GetPartnerPlayerId(data.Trump.PlayerId)];
        var tricks = makers.Sum(maker => data.TrickScore[maker]);
        var (result, points) = data.GetResult(tricks);
        return data with
        {
            LatestRoundInfo = result,
            RoundScore = new(data.PlayerIds, player =>
                data.RoundScore[player] + (makers.Contains(player) == (result != RoundResultInfo.Euchred) ? points : 0)),
        };
    }

    public static bool HasEnded(this EuchreData data) =>
        data.Config.Length.IsReached(data.PlayedRounds, data.RoundScore.Values.Max());

    /// <summary>0 for the winners and 1 for the losers. On a tie, 0 for all.</summary>
    public static SeatTable<int> GetScorePositions(this EuchreData data) =>
        new(data.PlayerIds, player => data.Config.AlwaysTie || data.RoundScore[player] == data.RoundScore.Values.Max() ? 0 : 1);

    private static (RoundResultInfo Result, int Points) GetResult(this EuchreData data, int tricks)
    {
        var (points, length, totals) = (data.Config.Points, data.Config.Length, data.RoundScore.Values);
        if (tricks <= EuchreRules.CardsToDeal / 2)
            return (RoundResultInfo.Euchred, points.Euchred);
        if (tricks == EuchreRules.CardsToDeal)
            return data.AnyGoingAlone ? (RoundResultInfo.LoneMarch, points.LoneMarch) : (RoundResultInfo.March, points.March);
        if (data.AnyGoingAlone)
            return (RoundResultInfo.Lone, points.Lone);
        var isAtTheBridge = !length.CapRounds && totals.Contains(length.MaxScore - 1) && totals.Min() < BridgeScore;
        return (isAtTheBridge ? RoundResultInfo.AtTheBridge : RoundResultInfo.None, points.Picker);
    }
}
