/*
 * Checks the rules of Spades on immutable table states: bidding, legal cards, who takes a trick,
 * dealing, the start of a round and the teams. A test starts from SpadesTable.New, changes it with
 * helpers such as WithHand and WithTrick, and compares what the rules return. Players 11 to 14 sit
 * in this order, and the tricks given as text are played from player 11 on.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Spades;

public class SpadesRulesTests
{
    [Theory]
    [InlineData(GameData.Nothing, 13)]
    [InlineData(0, 13)]
    [InlineData(5, 8)]
    [InlineData(13, 0)]
    public void Partners_bid_at_most_all_the_tricks_together(int partnerBid, int most)
    {
        // Player 14 is the partner of player 12, whose bid is checked. After a partner's 5, the
        // bids 0 to 8 are allowed. The candidates run from -1 to 14, so a value beyond either end
        // of 0 to 13 is tried, too.
        var data = SpadesTable.New with { Bids = SpadesTable.New.Bids.With(14, partnerBid) };

        Assert.Equal(Enumerable.Range(0, most + 1), Enumerable.Range(-1, 16).Where(bid => SpadesRules.Bid.IsAllowed(data, 12, bid)));
    }

    [Theory]
    [InlineData("follow suit", "KH", "2H 9H 3C AS", false, "2H 9H")]
    [InlineData("void: anything, a spade too", "KH", "3C AS 2D", false, "3C AS 2D")]
    [InlineData("no spade is led before one was played", "", "3C AS 2D", false, "3C 2D")]
    [InlineData("unless nothing else is left", "", "2S AS", false, "2S AS")]
    [InlineData("spades are broken", "", "3C AS 2D", true, "3C AS 2D")]
    public void A_player_may_play(string rule, string trick, string hand, bool broken, string playable)
    {
        var data = (SpadesTable.New with { IsSpadesBroken = broken }).WithHand(12, hand).WithTrick(trick);

        Assert.True(playable == CardNames.Names(data.GetPlayableCards(12)), rule);
    }

    /// <summary>
    /// In the first case 11 plays KH, 12 AH, 13 2S and 14 QC, so the lone spade wins for 13. In the
    /// last, nobody follows the led 2C, and 11 keeps the trick against higher cards.
    /// </summary>
    [Theory]
    [InlineData("KH AH 2S QC", 13)]
    [InlineData("5D AC 9D KH", 13)]
    [InlineData("2S 3S AH 4S", 14)]
    [InlineData("2C AD AH KD", 11)]
    public void A_trick_goes_to_the_highest_spade_or_else_to_the_highest_card_of_the_led_suit(string trick, uint winner)
    {
        var data = SpadesTable.New.WithTrick(trick).AwardTrick();

        Assert.Equal(winner, data.TrickWinner);
        Assert.Equal(winner, data.FirstToPlay);
        Assert.Equal(1, data.TrickScore[winner]);
        Assert.Empty(data.Trick);
        var taken = data.Cards.In(Regions.Tricks(data.SeatOf(winner)));
        Assert.Equal(trick, CardNames.Names(taken));
        // The cards keep the order of play but lie face down once they are taken.
        Assert.DoesNotContain(taken, card => card.IsKnown);
    }

    [Fact]
    public void Any_spade_that_is_played_breaks_spades()
    {
        Assert.True(SpadesTable.New.WithTrick("KH 2S").IsSpadesBroken);
        Assert.False(SpadesTable.New.WithTrick("KH 2C").IsSpadesBroken);
    }

    [Fact]
    public void Each_player_gets_thirteen_cards_the_first_of_them_left_of_the_dealer()
    {
        var data = SpadesTable.New.Deal(SpadesRules.CardsToDeal, first: 11, new Random(1));

        Assert.All(data.PlayerIds, player => Assert.Equal(13, data.GetPlayerHand(player).Count));
        Assert.Equal(1, data.GetPlayerHand(11)[0].LastPlayedOrder);
        // The 52 cards are numbered as they are dealt, so 11 holds number 1 and 14 holds number
        // 52.
        Assert.Equal(52, data.GetPlayerHand(14)[^1].LastPlayedOrder);
    }

    [Fact]
    public void A_new_round_begins_left_of_the_new_dealer_with_all_cards_in_the_draw_pile()
    {
        // Player 13 wins this trick with a spade. The new round must therefore move the lead back
        // to 11, mend the broken spades and clear a trick count of 1.
        var data = SpadesTable.New.WithHand(11, "2C").WithTrick("KH AH 2S QC").AwardTrick().StartRound();

        Assert.Equal(52, data.Cards.In(Regions.DrawPile).Length);
        Assert.Equal(11u, data.FirstToPlay);
        Assert.False(data.HasBid(11));
        Assert.False(data.IsSpadesBroken);
        Assert.Equal(0, data.TrickScore[13]);
    }

    [Fact]
    public void Partners_sit_opposite_each_other()
    {
        Assert.Equal([1, 2, 1, 2], SpadesTable.New.PlayerIds.Select(SpadesTable.New.GetPlayerTeamId));
        Assert.Equal(14u, SpadesTable.New.GetPartnerPlayerId(12));
        Assert.Equal([12u, 14u], SpadesTable.New.GetOpponentPlayerIds(11));
    }
}
