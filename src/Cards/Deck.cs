using System.Collections;
using System.Collections.Immutable;
using System.Runtime.InteropServices;

namespace Tavorin.Zorvik.Cards;

/// <summary>All cards of a game, each with its region. A deck never changes: every move makes a new one.</summary>
public sealed class Deck : IReadOnlyList<Card>
{
    private readonly Card[] cards;

    /// <summary>The regions that were looked up so far. If two threads look for one at the same time, both find the same cards.</summary>
    private Pile? piles;

    public Deck(IEnumerable<Card> cards)
        : this(cards.ToArray())
    {
    }

    private Deck(Card[] cards) => this.cards = cards;

    public int Count => cards.Length;

    public Card this[int index] => cards[index];

    public Card GetCard(int cardId) => cards[IndexOf(cardId)];

    /// <summary>The cards of a region in the order in which they came there.</summary>
    public ImmutableArray<Card> In(byte region)
    {
        for (var pile = piles; pile is not null; pile = pile.Next)
        {
            if (pile.Region == region)
                return pile.Cards;
        }
        var found = Find(region);
        piles = new Pile(region, found, piles);
        return found;
    }

    public bool AnyIn(byte region) => Array.Exists(cards, card => card.Region == region);

    /// <summary>Moves a card to a region, behind all others there. It stays face up or face down unless told otherwise.</summary>
    public Deck Move(Card card, byte region, bool? faceUp = null) => Move([card], region, faceUp);

    /// <summary>Moves cards one after the other.</summary>
    public Deck Move(IEnumerable<Card> moved, byte region, bool? faceUp = null)
    {
        var last = 0;
        foreach (var card in cards)
            last = Math.Max(last, card.LastPlayedOrder);

        var next = cards.AsSpan().ToArray();
        foreach (var card in moved)
        {
            ref var place = ref next[IndexOf(card.ID)];
            place = place with { Region = region, LastPlayedOrder = ++last, IsKnown = faceUp ?? place.IsKnown };
        }
        return new Deck(next);
    }

    /// <summary>Moves cards to a region, before all others there. Cards that are moved one after the other lie in the order of the deck.</summary>
    public Deck MoveToFront(IEnumerable<Card> moved, byte region, bool faceUp)
    {
        var first = cards.Min(card => card.LastPlayedOrder);
        return Replace(moved.Select(card => card with { Region = region, LastPlayedOrder = first, IsKnown = faceUp }));
    }

    /// <summary>Turns a card over where it lies.</summary>
    public Deck Turn(Card card, bool faceUp) => Replace([card with { IsKnown = faceUp }]);

    /// <summary>Exchanges the places of two cards.</summary>
    public Deck ExchangePlaces(Card one, Card other) => Replace(
    [
        one with { Region = other.Region, LastPlayedOrder = other.LastPlayedOrder },
        other with { Region = one.Region, LastPlayedOrder = one.LastPlayedOrder },
    ]);

    /// <summary>Exchanges the ids of two cards, and nothing else.</summary>
    public Deck ExchangeIds(int one, int other) => Replace([GetCard(one) with { ID = other }, GetCard(other) with { ID = one }]);

    /// <summary>
    /// Deals the faces anew to the cards. So a player can't tell a card by its id, even one who remembers what it was
    /// before, or knows how decks are numbered.
    /// </summary>
    public Deck Shuffle(Random random)
    {
        var faces = Array.ConvertAll(cards, card => new CardSuitFaceData(card.Face, card.Suit));
        random.Shuffle(faces);
        return new Deck(cards.Select((card, i) => card with { Face = faces[i].Face, Suit = faces[i].Suit }));
    }

    /// <summary>The deck as a player sees it who may not look into some regions.</summary>
    public Deck Hide(ReadOnlySpan<byte> regions)
    {
        Span<bool> isHidden = stackalloc bool[byte.MaxValue + 1];
        foreach (var region in regions)
            isHidden[region] = true;

        Card[]? seen = null;
        for (var i = 0; i < cards.Length; i++)
        {
            if (isHidden[cards[i].Region])
                (seen ??= [.. cards])[i] = cards[i].Anonymize();
        }
        return seen is null ? this : new Deck(seen);
    }

    /// <summary>Two decks are the same if all their cards lie in the same way. Cards themselves are equal when their ids are.</summary>
    public override bool Equals(object? other) =>
        other is Deck deck && MemoryMarshal.AsBytes(cards.AsSpan()).SequenceEqual(MemoryMarshal.AsBytes(deck.cards.AsSpan()));

    public override int GetHashCode() => cards.Length;

    public IEnumerator<Card> GetEnumerator() => ((IEnumerable<Card>)cards).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private ImmutableArray<Card> Find(byte region)
    {
        var found = new List<Card>();
        foreach (var card in cards)
        {
            if (card.Region != region)
                continue;
            var place = found.Count;
            while (place > 0 && found[place - 1].LastPlayedOrder > card.LastPlayedOrder)
                place--;
            found.Insert(place, card);
        }
        return [.. found];
    }

    private Deck Replace(IEnumerable<Card> changed)
    {
        var next = cards.AsSpan().ToArray();
        foreach (var card in changed)
            next[IndexOf(card.ID)] = card;
        return new Deck(next);
    }

    private int IndexOf(int cardId)
    {
        // Decks are numbered from 0, so the id is nearly always the index.
        if ((uint)cardId < (uint)cards.Length && cards[cardId].ID == cardId)
            return cardId;
        var index = Array.FindIndex(cards, card => card.ID == cardId);
        return index >= 0 ? index : throw new ArgumentOutOfRangeException(nameof(cardId), cardId, "The deck has no such card.");
    }

    private sealed record Pile(byte Region, ImmutableArray<Card> Cards, Pile? Next);
}
