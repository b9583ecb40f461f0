namespace Tavorin.Zorvik.Cards;

/// <summary>A card's face and suit, by which its picture is found.</summary>
public readonly record struct CardSuitFaceData(CardFace Face, CardSuit Suit);
