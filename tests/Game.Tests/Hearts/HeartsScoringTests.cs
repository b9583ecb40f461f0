/*
 * Checks the arithmetic of Hearts: what the tricks of a round cost, when a game is over, and who
 * wins it. No game is played; the tests put scores or cards into a state from With and ask for one
 * result. Numbers and tricks are given in seat order, and a low total is a good one.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using static Tavorin.Zorvik.Game.Tests.HeartsTable;

namespace Tavorin.Zorvik.Game.Tests.Hearts;

public class HeartsScoringTests
{
    private const string AllHearts = "AH 2H 3H 4H 5H 6H 7H 8H 9H TH JH QH KH";

    /// <summary>
    /// In the first case 1, 14 and 3 points are added, because only hearts and QS cost anything. In
    /// the last one the second player has all 26 and stays at 20, while the others go from 10 to
    /// 36.
    /// </summary>
    [Theory]
    [InlineData("|QH AS|QS 2H KC|3H 4H 5H", "10 21 24 13")]
    [InlineData(AllHearts + "|QS|KS|", "23 33 10 10")]
    [InlineData("QC QD|" + AllHearts + " QS 4C||", "36 20 36 36")]
    public void A_round_costs_the_points_in_the_tricks_unless_one_player_took_them_all(string tricks, string totals)
    {
        var data = With(HeartsPhase.AwardTrick) with { RoundScore = Numbers("10 20 10 10") };
        // Split keeps empty parts, so a player without tricks still counts as a seat.
        foreach (var (seat, cards) in tricks.Split('|').Index())
            data = data.Put(cards, Regions.Tricks(seat));

        Assert.Equal(Numbers(totals).Values, data.AwardRound().RoundScore.Values);
    }

    /// <summary>
    /// A capped game looks only at its four rounds, even with 130 points. Any other ends at 100,
    /// however many rounds it takes.
    /// </summary>
    [Theory]
    [InlineData(false, 1, 99, false)]
    [InlineData(false, 1, 100, true)]
    [InlineData(false, 9, 99, false)]
    [InlineData(true, 2, 130, false)]
    [InlineData(true, 4, 30, true)]
    public void A_game_ends_at_a_score_or_after_some_rounds(bool isCapped, int rounds, int highest, bool hasEnded)
    {
        var data = With(HeartsPhase.EndRound) with { PlayedRounds = rounds, RoundScore = Numbers($"3 {highest} 12 7") };

        Assert.Equal(hasEnded, data.HasEnded(HeartsRules.NormalLength with { CapRounds = isCapped }));
    }

    /// <summary>
    /// One true setting is enough, even after a false one. The value may be written in any case,
    /// the name may not.
    /// </summary>
    [Theory]
    [InlineData("", 100)]
    [InlineData("quick_games=True", 27)]
    [InlineData("quick_games=False quick_games=true", 27)]
    [InlineData("quick_games=yes Quick_Games=true", 100)]
    public void The_host_may_choose_a_quick_game(string settings, int maxScore)
    {
        var rules = settings.Split(' ').Select(setting => setting.Split('=')).Select(setting => new GameRuleSetting(setting[0], setting[^1]));

        Assert.Equal(maxScore, HeartsDefinition.GetLength([.. rules]).MaxScore);
    }

    /// <summary>
    /// No position is skipped after a tie: two totals of 30 share position 1, and 50 gets 2.
    /// </summary>
    [Theory]
    [InlineData("30 12 30 50", "1 0 1 2")]
    [InlineData("8 8 101 40", "0 0 2 1")]
    public void The_lowest_total_wins_and_equal_totals_share_a_position(string totals, string positions)
    {
        var data = With(HeartsPhase.EndRound) with { RoundScore = Numbers(totals) };

        Assert.Equal(Numbers(positions).Values, data.GetScorePositions().Values);
        Assert.All(data.GetScorePositions(), place => Assert.Equal(place.Value == 0, new HeartsDefinition().HasWon(data, place.Key)));
    }
}
