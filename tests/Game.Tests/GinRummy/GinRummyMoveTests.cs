/*
 * Tests single moves of Gin Rummy: drawing from either pile, the cards that may be thrown
 * afterwards and the right to knock. Moves return a new state, so two draws can start from the
 * same one. A move is also read from a player's answer and applied to the full state, the way an
 * answer with hidden cards has to be handled.
 */
using Tavorin.Zorvik.Game.GinRummy;
using static Tavorin.Zorvik.Game.Tests.GinRummyTable;

namespace Tavorin.Zorvik.Game.Tests.GinRummy;

public class GinRummyMoveTests : LoopTest
{
    private const string Hand = "2S 3S 4S 8H 8D 8C JH JD 5D KD";

    [Fact]
    public void A_card_from_the_discard_pile_stays_for_this_turn_and_one_from_the_stock_need_not()
    {
        var data = With(GinRummyPhase.DrawCard, Hand, open: "AD JC");

        var fromPile = data.DrawFromPlayPile(Players[0]);
        var fromStock = data.DrawFromDrawPile(Players[0]);

        // JC is missing from the cards that may be thrown, so just the ten from before are left.
        Assert.Equal(Hand, CardNames.Names(fromPile.GetDiscardableCards(Players[0])));
        Assert.Equal("AD", CardNames.Name(fromPile.GetTopPlayPileCard()));
        Assert.Equal(11, fromStock.GetDiscardableCards(Players[0]).Count);
        // The jack completes a set, so two cards less count.
        Assert.Equal((35, 15), (data.GetDeadwoodScore(Players[0]), fromPile.GetDeadwoodScore(Players[0])));
    }

    [Fact]
    public void A_drawn_card_stays_face_down_until_the_flow_shows_it()
    {
        var data = With(GinRummyPhase.DrawCard, Hand);
        // This is the player's view, in which the stock is hidden.
        var seen = data with { Cards = data.Cards.Hide([GinRummyRegions.DrawPile]) };

        var answer = seen.DrawFromDrawPile(Players[0]);
        // Read takes just the id of the card from the answer. The rule is then checked and applied
        // on the full state, where the face is known.
        var drawn = GinRummyMoves.DrawCard.Read(answer, Players[0]);

        Assert.False(answer.Cards.GetCard(drawn).IsKnown);
        Assert.True(GinRummyMoves.DrawCard.IsAllowed(data, Players[0], drawn));
        Assert.True(GinRummyMoves.DrawCard.Apply(data, Players[0], drawn).Cards.GetCard(drawn).IsKnown);
    }

    /// <summary>
    /// One card is thrown before counting. Without KD the first hand keeps 4 + 6 = 10 points and
    /// the second 5 + 6 = 11. In the last one the two runs leave 2 + 4 + 5 + 5 = 16, and a five
    /// less still makes 11.
    /// </summary>
    [Theory]
    [InlineData("2S 3S 4S 5S 8H 8D 8C 8S 4D 6C KD", true)]
    [InlineData("2S 3S 4S 5S 8H 8D 8C 8S 5D 6C KD", false)]
    [InlineData("2S 3S 4S 5S 8H 8D 8C JH JD JC JS", true)]
    [InlineData("2C 4C 5C 4S 5S 6S 3H 4H 5H 6H 5D", false)] // No card of a meld is thrown, though the fives would then go together.
    public void Up_to_ten_points_after_the_discard_are_few_enough_to_knock(string hand, bool canKnock) =>
        Assert.Equal(canKnock, With(GinRummyPhase.Knock, hand).CanKnock(Players[0]));
}
