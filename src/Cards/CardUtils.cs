namespace Tavorin.Zorvik.Cards;

public static class CardUtils
{
    /// <summary>The faces and suits of whole decks, suit by suit from the ace to the king.</summary>
    public static IEnumerable<CardSuitFaceData> GetDecks(int deckCount) =>
        from deck in Enumerable.Range(0, Math.Max(deckCount, 0))
        from suit in new[] { CardSuit.Clubs, CardSuit.Diamonds, CardSuit.Hearts, CardSuit.Spades }
        from face in CardOrders.AceLow
        select new CardSuitFaceData(face, suit);

    /// <summary>The 52 cards, numbered in the order of <see cref="GetDecks"/>.</summary>
    public static Deck GenerateDeck() => GenerateDeck(GetDecks(1));

    public static Deck GenerateDeck(IEnumerable<CardSuitFaceData> faces) => new(
        faces.Select((card, id) => new Card(id) { IsKnown = true, Face = card.Face, Suit = card.Suit }));
}
