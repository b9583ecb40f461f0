/*
 * Checks how the names of card pictures are read and written. Only the last two parts between
 * underscores tell suit and face, and a full set of names has to lead back to the cards in deck
 * order.
 */
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Cards.Tests.Content;

public sealed class CardContentConstantsTests
{
    /// <summary>
    /// Suit and face are read separately: "Clubs_11" keeps its suit although 11 is no face, and
    /// "clubs_A" keeps its ace although lower case is no suit.
    /// </summary>
    [Theory]
    [InlineData("Front_Halcot_Clubs_10", CardSuit.Clubs, CardFace.Ten)]
    [InlineData("Any_thing_Spades_Q", CardSuit.Spades, CardFace.Queen)]
    [InlineData("Front_Halcot_Clubs_11", CardSuit.Clubs, CardFace.DEFAULT)]
    [InlineData("Front_Halcot_clubs_A", CardSuit.DEFAULT, CardFace.Ace)]
    [InlineData("Front_Halcot_Joker_color", CardSuit.DEFAULT, CardFace.DEFAULT)]
    [InlineData("Joker", CardSuit.DEFAULT, CardFace.DEFAULT)]
    public void A_picture_is_known_by_the_end_of_its_name(string name, CardSuit suit, CardFace face) =>
        Assert.Equal(new CardSuitFaceData(face, suit), CardContentConstants.GetCardSuitFace(name));

    [Fact]
    public void A_set_has_52_names_that_lead_back_to_their_cards()
    {
        var names = CardContentConstants.AllFrontsOfId(CardContentConstants.DefaultFrontId);

        Assert.Equal(("Front_Halcot_Clubs_A", "Front_Halcot_Spades_K", 52), (names[0], names[^1], names.Count));
        Assert.Equal(CardUtils.GetDecks(1), names.Select(CardContentConstants.GetCardSuitFace));
    }

    /// <summary>
    /// These ids say "Ten" where the names of pictures say "10"; letters such as Q are the same in
    /// both.
    /// </summary>
    [Theory]
    [InlineData(CardFace.Two, "Front_Halcot_Hearts_Two")]
    [InlineData(CardFace.Ten, "Front_Halcot_Hearts_Ten")]
    [InlineData(CardFace.Queen, "Front_Halcot_Hearts_Q")]
    public void The_id_of_a_card_of_a_set_writes_numbers_as_words(CardFace face, string id) =>
        Assert.Equal(id, CardContentConstants.FrontOfId(CardContentConstants.DefaultFrontId, new CardSuitFaceData(face, CardSuit.Hearts)));
}
