namespace Tavorin.Zorvik.Game.Spades;

public sealed record SpadesTeamRoundResult(int Bid, int Tricks, int NilBids, int NilBidsSucceeded, bool BagsPenalty)
{
    /// <summary>Tricks above the bid. Ten of them cost a penalty.</summary>
    public int Bags => Math.Max(Tricks - Bid, 0);

    public int NilBidsFailed => NilBids - NilBidsSucceeded;

    /// <summary>Ten points for every trick of a bid that was made and one for every bag; nothing for a bid that failed.</summary>
    public int BidScore => Tricks < Bid ? 0 : (SpadesScoring.PointsPerTrick * Bid) + Bags;

    public int DeltaScore =>
        BidScore + (SpadesScoring.PointsForNil * (NilBidsSucceeded - NilBidsFailed)) - (BagsPenalty ? SpadesScoring.BagsPenalty : 0);
}

public sealed record SpadesTeamScoreHistory(int TeamId, IReadOnlyList<SpadesTeamRoundResult> RoundResults)
{
    public int TotalScore => RoundResults.Sum(round => round.DeltaScore);

    /// <summary>The bags carried towards the next penalty.</summary>
    public int CurrentBags => RoundResults.Sum(round => round.Bags) % SpadesScoring.MaxBags;
}

/// <summary>Scores are never stored, but counted from the finished rounds of a state.</summary>
public static class SpadesScoring
{
    public const int PointsPerTrick = 10;
    public const int PointsForNil = 100;
    public const int MaxBags = 10;
    public const int BagsPenalty = 100;

    public static SpadesTeamScoreHistory GetTeamScore(this SpadesData data, int teamId)
    {
        var rounds = new List<SpadesTeamRoundResult>();
        var bags = 0;
        foreach (var players in data.PlayerRoundResults.Where(result => result.TeamId == teamId).GroupBy(result => result.Round))
        {
            // A player who bid nil can still make the partner's bid, or bring bags.
            var (bid, tricks) = (players.Sum(player => player.Bid), players.Sum(player => player.Tricks));
            rounds.Add(new SpadesTeamRoundResult(
                bid,
                tricks,
                NilBids: players.Count(player => player.Bid == 0),
                NilBidsSucceeded: players.Count(player => player is { Bid: 0, Tricks: 0 }),
                BagsPenalty: bags + tricks - bid >= MaxBags));
            bags = (bags + rounds[^1].Bags) % MaxBags;
        }
        return new SpadesTeamScoreHistory(teamId, rounds);
    }
}
