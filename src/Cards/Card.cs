namespace Tavorin.Zorvik.Cards;

/// <summary>
/// One card of a deck, as one player sees it. The same card may be hidden from one player and known to another,
/// so cards are equal when their ids are.
/// </summary>
public readonly record struct Card(int ID)
{
    /// <summary>The region of a card that doesn't lie anywhere.</summary>
    public const byte NoRegion = 255;

    /// <summary>Stands for no card.</summary>
    public static readonly Card None = new(-1);

    /// <summary>Where on the table the card lies.</summary>
    public byte Region { get; init; } = NoRegion;

    /// <summary>Whether the card lies face up for the player who has this copy of the deck.</summary>
    public bool IsKnown { get; init; }

    public CardFace Face { get; init; }

    public CardSuit Suit { get; init; }

    /// <summary>Grows with every move. The cards of a region are ordered by it.</summary>
    public int LastPlayedOrder { get; init; }

    public bool Equals(Card other) => ID == other.ID;

    public override int GetHashCode() => ID;

    public Card ToRegion(byte region) => this with { Region = region };

    public Card FaceUp() => this with { IsKnown = true };

    /// <summary>Marks the card as hidden, but keeps its face and suit; <see cref="Anonymize"/> takes them away, too.</summary>
    public Card FaceDown() => this with { IsKnown = false };

    public Card Anonymize() => this with { IsKnown = false, Face = CardFace.DEFAULT, Suit = CardSuit.DEFAULT };

    public override string ToString() => $"({ID},{IsKnown},{Suit}-{Face},{Region},{LastPlayedOrder})";

    public string ToSimplifiedString() => IsKnown ? $"({Suit}-{Face})" : "FaceDown";
}
