using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Cards.Tests.Content;

public sealed class PackagedContentTests
{
    [Fact]
    public void There_is_a_choice_from_the_start()
    {
        Assert.Equal(["Back_Halcot", "Back_Ruby", "Back_Evergreen"], PackagedContent.Backs.Keys.Take(3));
        Assert.Equal((4, 6, 24), (PackagedContent.Fronts.Count, PackagedContent.Tables.Count, PackagedContent.Avatars.Count));
        Assert.All(PackagedContent.Fronts.Values, fronts => Assert.Equal(52, fronts.Count));
    }

    [Theory]
    [InlineData(CardSuit.Hearts, CardFace.DEFAULT)]
    [InlineData(CardSuit.DEFAULT, CardFace.Queen)]
    [InlineData(CardSuit.Hearts, CardFace.Queen)]
    public void A_card_is_taken_to_match_what_was_asked_for(CardSuit suit, CardFace face)
    {
        var fronts = PackagedContent.Fronts[CardContentConstants.DefaultFrontId];
        var matching = fronts.Items
            .Where(card => (suit == CardSuit.DEFAULT || card.Key.Suit == suit) && (face == CardFace.DEFAULT || card.Key.Face == face))
            .Select(card => card.Value);

        Assert.All(Enumerable.Range(0, 30), _ => Assert.Contains(fronts.Take(suit, face), matching));
    }
}
