namespace Tavorin.Zorvik.Cards;

/// <summary>What a card shows; the key of its picture.</summary>
public readonly record struct CardSuitFaceData(CardFace Face, CardSuit Suit);
