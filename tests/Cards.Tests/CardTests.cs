/*
 * Checks how cards compare, print and sort, and how many fronts a preview row holds. The first two
 * tests share one known card and look at the changed copies it returns.
 */
namespace Tavorin.Zorvik.Cards.Tests;

public class CardTests
{
    private static readonly Card SixOfClubs = new(5) { Region = 2, IsKnown = true, Face = CardFace.Six, Suit = CardSuit.Clubs };

    [Fact]
    public void A_card_stays_equal_wherever_it_lies_and_whether_it_is_hidden_or_not()
    {
        foreach (var copy in new[] { SixOfClubs.ToRegion(7), SixOfClubs.FaceDown(), SixOfClubs.Anonymize() })
        {
            // Region, visibility and even face differ among these copies, so equality and hash
            // code have to rest on the ID alone.
            Assert.Equal(SixOfClubs, copy);
            Assert.Equal(SixOfClubs.GetHashCode(), copy.GetHashCode());
        }
        Assert.NotEqual(SixOfClubs, new Card(6) { Face = CardFace.Six, Suit = CardSuit.Clubs });
    }

    [Fact]
    public void A_card_turned_down_keeps_its_face_and_a_hidden_one_loses_it()
    {
        Assert.Equal("(5,False,Clubs-Six,2,0)", SixOfClubs.FaceDown().ToString());
        Assert.Equal("(5,False,DEFAULT-DEFAULT,2,0)", SixOfClubs.Anonymize().ToString());
        Assert.Equal("(Clubs-Six)", SixOfClubs.ToSimplifiedString());
        Assert.Equal("FaceDown", SixOfClubs.FaceDown().ToSimplifiedString());
        // Interpolating -1 gives it the minus sign of the current culture, which the text of the
        // card may use too.
        Assert.Equal($"({-1},False,DEFAULT-DEFAULT,255,0)", Card.None.ToString());
    }

    [Fact]
    public void Hands_are_laid_out_by_suit_and_face()
    {
        Card[] cards = [.. CardUtils.GenerateDeck().Where(card => card.Face is CardFace.Ace or CardFace.Two or CardFace.King)];

        Array.Sort(cards, CardSorting.BySuitAndFace(CardOrders.KingLowAceHigh, CardOrders.SpadesLowDiamondsHigh));

        // Each suit has three cards here, so the fourth is the lowest of the next suit: the king
        // of hearts.
        Assert.Equal("(Spades-King)(Spades-Two)(Spades-Ace)(Hearts-King)", string.Concat(cards.Take(4).Select(card => card.ToSimplifiedString())));
        Assert.Equal(CardSuit.Diamonds, cards[^1].Suit);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 4)]
    [InlineData(6, 8)]
    public void A_row_of_card_fronts_shows_as_many_different_ones_of_every_suit(int asked, int shown)
    {
        var row = FrontDisplayData.Row(asked);

        // The amount is rounded up to whole sets of four suits: 1 becomes 4, and 6 becomes 8.
        Assert.Equal(shown, row.Amount);
        Assert.Equal(asked > 0, row.Order[0].Value is [CardFace.Ace, ..]);
        Assert.All(row.Order, suit => Assert.Equal(shown / 4, suit.Value.Distinct().Count()));
        Assert.Equal(52, FrontDisplayData.WholeDeck.Amount);
    }
}
