namespace Tavorin.Zorvik.Cards;

/// <summary>The suit of a card. The numbers travel in messages and stored files.</summary>
public enum CardSuit : byte
{
    DEFAULT = 0,
    Clubs = 1,
    Diamonds = 2,
    Hearts = 3,
    Spades = 4,
    SIZE = 5,
}
