/*
 * Checks the points, bags and places that SpadesData works out from bids and tricks. WithRound
 * takes both in seat order, so the first and third numbers belong to team 1, and rounds can be
 * chained to carry bags on.
 */
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Spades;

public class SpadesScoringTests
{
    [Theory]
    [InlineData("made", 4, 4, 3, 3, 70, 0)]
    [InlineData("made with bags", 4, 5, 3, 4, 72, 2)]
    [InlineData("failed", 4, 4, 3, 2, 0, 0)]
    [InlineData("nil made", 0, 0, 4, 4, 140, 0)]
    [InlineData("nil failed, its tricks count", 0, 2, 4, 3, -59, 1)]
    [InlineData("both nil made", 0, 0, 0, 0, 200, 0)]
    [InlineData("one of two nils failed", 0, 3, 0, 0, 3, 3)]
    public void A_team_scores(string round, int bid, int took, int partnerBid, int partnerTook, int points, int bags)
    {
        // A kept bid gives ten points a trick and one for each bag, a failed one nothing. A nil
        // adds or costs 100: bids 0 and 4 with 2 and 3 tricks give 40 + 1 - 100 = -59.
        var team = SpadesTable.New.WithRound([bid, 1, partnerBid, 1], [took, 1, partnerTook, 1]).GetTeamScore(SpadesData.Team1);

        Assert.True((points, bags) == (team.TotalScore, team.CurrentBags), $"{round}: {team}");
    }

    [Fact]
    public void Ten_bags_cost_a_hundred_points_and_the_rest_is_carried_on()
    {
        var team = SpadesTable.New
            .WithRound([2, 1, 1, 1], [6, 1, 1, 1])
            .WithRound([2, 1, 1, 1], [6, 1, 1, 1])
            .WithRound([3, 1, 2, 1], [4, 1, 4, 1])
            .WithRound([1, 1, 1, 1], [10, 1, 1, 1])
            .GetTeamScore(SpadesData.Team1);

        // Bags grow 4, 8, 11: round three gives 50 + 3 - 100 = -47 and leaves 1. Nine more make
        // ten, so round four gives 20 + 9 - 100 = -71 and leaves 0.
        Assert.Equal([34, 34, -47, -71], team.RoundResults.Select(round => round.DeltaScore));
        Assert.Equal((-50, 0), (team.TotalScore, team.CurrentBags));
    }

    [Fact]
    public void Winners_are_first_losers_second_and_on_a_tie_there_are_no_places()
    {
        Assert.Equal([2, 1, 2, 1], SpadesTable.New.WithRound([9, 5, 4, 1], [1, 5, 1, 6]).GetScorePositions().Values);
        Assert.Equal([0, 0, 0, 0], SpadesTable.New.WithRound([5, 5, 1, 1], [5, 5, 1, 1]).GetScorePositions().Values);
    }
}
