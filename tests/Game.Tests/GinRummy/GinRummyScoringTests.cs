/*
 * Tests what a knock is worth and when a game of Gin Rummy ends. The first player knocks with
 * eleven cards, AcceptKnock throws the spare one, and CalculateScore lays off the defender's
 * deadwood, compares what is left and adds the bonus. The later tests set the totals directly and
 * ask for the end, the places and the winner.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using static Tavorin.Zorvik.Game.GinRummy.GinRummyBonusScore;
using static Tavorin.Zorvik.Game.Tests.GinRummyTable;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

public class GinRummyScoringTests : LoopTest
{
    private const string Gin = "AS 2S 3S 4S 8H 8D 8C JH JD JC KD";

    /// <summary>
    /// Gin adds 20 to the difference and big gin 50. On equal or lower deadwood the defender gets
    /// the difference and 10: 8 against 3 gives 5 + 10 = 15. That holds even for gin if the
    /// defender lays off everything, as with 8S and JS in the last case. In the fourth case 4S
    /// would fit the run, but its set is not broken up for it, so 5S stays and 21 - 2 = 19.
    /// </summary>
    [Theory]
    [InlineData("5 against 20", "2S 3S 4S 8H 8D 8C JH JD JC 5D KD", "AC 2C 3C 4C 6H 6S 6D QS 7S 3H", None, 15, 0)]
    [InlineData("gin against 30", Gin, "AC 2C 3C 4C 6H 6S 6D QS TH KC", GinRummyBonusScore.Gin, 50, 0)]
    [InlineData("big gin against 30", "AS 2S 3S 4S 5S 8H 8D 8C JH JD JC", "AC 2C 3C 4C 6H 6S 6D QS TH KC", BigGin, 80, 0)]
    [InlineData("2 against 21, since a set stays whole", "AS 2S 3S 8H 8D 8C JH JD JC 2D KD", "4S 4H 4D 4C 5S TC TH TD 6H KC", None, 19, 0)]
    [InlineData("7 against 7", "2S 3S 4S 8H 8D 8C JH JD JC 7D KD", "AC 2C 3C 4C 6H 6S 6D AH 2H 4H", Undercut, 0, 10)]
    [InlineData("8 against 3", "2S 3S 4S 9H 9D 9C JH JD JC 8C KD", "TC TH TS TD 6H 6S 6D 6C AH 2D", Undercut, 0, 15)]
    [InlineData("gin against a hand that is laid off", Gin, "TC TH TS TD 6H 6S 6D 6C 8S JS", Undercut, 0, 10)]
    public void A_knock_scores_the_difference_and_a_bonus(
        string story, string knocker, string defender, GinRummyBonusScore bonus, int points, int defenderPoints)
    {
        var data = With(GinRummyPhase.Knock, knocker, defender).AcceptKnock(Players[0]).CalculateScore();

        Assert.True(data.ScoreData.BonusScore == bonus, story);
        Assert.Equal([points, defenderPoints], data.RoundScore.Values);
        Assert.Equal((Players[0], Players[1]), (data.ScoreData.Attacker, data.ScoreData.Defender));
        // A big gin uses all eleven cards, so none is thrown.
        Assert.Equal(bonus == BigGin ? 11 : 10, data.GetPlayerHand(Players[0]).Count);
        Assert.False(data.HasEndedOnTie());
    }

    [Fact]
    public void The_score_tells_which_cards_were_laid_off()
    {
        var knocked = With(GinRummyPhase.Knock, Gin, "AC 2C 3C 4C 6H 6S 6D 5S TH 8S").AcceptKnock(Players[0]);

        var score = knocked.CalculateScore().ScoreData;

        Assert.Equal("5S TH 8S", CardNames.Names(score.DefenderDeadwoodPrePass));
        Assert.Equal("TH", CardNames.Names(score.GetPostPassDeadwood(Players[1])));
        Assert.Empty(score.GetPostPassDeadwood(Players[0]));
        // Ten melded cards of the knocker plus 5S on the run and 8S on the eights.
        Assert.Equal(12, score.AttackerMeldsPostPass.Sum(meld => meld.Cards.Length));
        Assert.Equal((10, 0), (score.GetBaseScore(Players[0]), score.GetBaseScore(Players[1])));
    }

    /// <summary>
    /// A total of 100 ends a game without a cap, whatever the round. With the cap just the rounds
    /// count: 200 points after three go on, and 0 to 0 after four is over.
    /// </summary>
    [Theory]
    [InlineData(99, 40, 9, false, false)]
    [InlineData(40, 100, 1, false, true)]
    [InlineData(200, 40, 3, true, false)]
    [InlineData(0, 0, 4, true, true)]
    public void A_game_ends_at_its_score_and_a_capped_one_after_its_rounds(
        int score, int otherScore, int rounds, bool isCapped, bool hasEnded)
    {
        var data = With(GinRummyPhase.EndRound, "") with { PlayedRounds = rounds, RoundScore = new([new(7, score), new(3, otherScore)]) };

        Assert.Equal(hasEnded, data.HasEnded(GinRummyRules.NormalLength with { CapRounds = isCapped }));
    }

    /// <summary>
    /// Places count from 0, and a shared first place gives NoPlayer as the winner.
    /// </summary>
    [Theory]
    [InlineData(100, 40, 0, 1, 7)]
    [InlineData(40, 100, 1, 0, 3)]
    [InlineData(40, 40, 0, 0, GameData.NoPlayer)]
    public void On_a_tie_both_come_first_and_there_is_no_winner(int score, int otherScore, int position, int otherPosition, uint winner)
    {
        var data = With(GinRummyPhase.EndRound, "") with { RoundScore = new([new(7, score), new(3, otherScore)]) };

        Assert.Equal([position, otherPosition], data.GetScorePositions().Values);
        Assert.Equal(winner, data.GetWinner());
    }
}
