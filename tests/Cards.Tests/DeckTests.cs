/*
 * Checks that a deck behaves as an immutable value: Move, Shuffle and Hide return the changed
 * deck, and the tests compare it with the one they began with.
 */
namespace Tavorin.Zorvik.Cards.Tests;

public class DeckTests
{
    private readonly Deck deck = CardUtils.GenerateDeck();

    [Fact]
    public void A_deck_is_numbered_from_the_ace_of_clubs_to_the_king_of_spades()
    {
        Assert.Equal(Enumerable.Range(0, 52), deck.Select(card => card.ID));
        Assert.Equal("(0,True,Clubs-Ace,255,0)", deck.GetCard(0).ToString());
        Assert.Equal("(51,True,Spades-King,255,0)", deck.GetCard(51).ToString());
        Assert.Equal(104, CardUtils.GetDecks(2).Count());
        Assert.Empty(CardUtils.GetDecks(-1));
    }

    [Fact]
    public void A_moved_card_lies_behind_all_others_and_the_old_deck_is_untouched()
    {
        var moved = deck.Move(deck.GetCard(9), 1).Move([deck.GetCard(3), deck.GetCard(5)], 2, faceUp: false).Move(deck.GetCard(1), 1);

        // One counter runs through all regions: card 9 gets 1, cards 3 and 5 get 2 and 3, and card
        // 1 gets 4. That puts 1 behind 9.
        Assert.Equal([9, 1], moved.In(1).Select(card => card.ID));
        Assert.Equal([(3, 2), (5, 3)], moved.In(2).Select(card => (card.ID, card.LastPlayedOrder)));
        Assert.Equal((true, false), (moved.GetCard(9).IsKnown, moved.GetCard(3).IsKnown));
        Assert.Equal(CardFace.Four, moved.GetCard(3).Face);
        Assert.Equal(52, deck.In(Card.NoRegion).Length);
        Assert.Throws<ArgumentOutOfRangeException>(() => deck.GetCard(52));
    }

    [Fact]
    public void Shuffling_deals_the_faces_anew_so_that_an_id_does_not_tell_the_face()
    {
        var dealt = deck.Move(deck.GetCard(7), 4);

        var shuffled = dealt.Shuffle(new Random(1));

        // IDs and regions stay where they were; only the faces move among them.
        Assert.Equal(dealt.Select(card => (card.ID, card.Region)), shuffled.Select(card => (card.ID, card.Region)));
        Assert.Equal(52, shuffled.Select(card => (card.Face, card.Suit)).Distinct().Count());
        // A fair shuffle leaves about one face in its place on average. The fixed seed makes the
        // outcome repeatable.
        Assert.True(shuffled.Count(card => card.Face == deck[card.ID].Face && card.Suit == deck[card.ID].Suit) < 10);
    }

    [Fact]
    public void Hidden_regions_keep_their_cards_but_not_their_faces()
    {
        var seen = deck.Move(deck.GetCard(7), 4).Move(deck.GetCard(8), 6).Hide([4]);

        Assert.Equal("(7,False,DEFAULT-DEFAULT,4,1)", seen.GetCard(7).ToString());
        Assert.Equal("(8,True,Clubs-Nine,6,2)", seen.GetCard(8).ToString());
        // No card lies in regions 5 or 7, so Hide has nothing to change and returns the same
        // instance.
        Assert.Same(seen, seen.Hide([5, 7]));
    }
}
