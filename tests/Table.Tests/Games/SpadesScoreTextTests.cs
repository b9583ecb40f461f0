/*
 * Checks the text that explains a Spades team's score, first at a new table without a finished
 * hand and then after one scored round.
 */
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Game.Tests;
using Tavorin.Zorvik.Table.Spades;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class SpadesScoreTextTests : LoopTest
{
    [Fact]
    public void The_score_text_tells_where_the_points_came_from()
    {
        GameContent.Register();

        Assert.Equal("No hands played yet.", SpadesTable.New.GetTeamScore(SpadesData.Team1).GetScoreText());
        // Team1's bids are 5 and nil, and it takes 6 + 1 = 7 tricks, so 5 × 10 plus 2 bags makes
        // 52. The nil bidder took a trick, which costs 100.
        Assert.Equal(
            "<color=#85D121FF>+52</color> for a bid of 5 and 2 bags\n<color=#FF7088FF>−100</color> for a failed nil bid\n",
            SpadesTable.New.WithRound([5, 1, 0, 1], [6, 3, 1, 3]).GetTeamScore(SpadesData.Team1).GetScoreText());
    }
}
