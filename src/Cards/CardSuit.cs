namespace Tavorin.Zorvik.Cards;

/// <summary>The suit of a card. The numbers stand in messages and stored files, so they never change.</summary>
public enum CardSuit : byte
{
    DEFAULT = 0,
    Clubs = 1,
    Diamonds = 2,
    Hearts = 3,
    Spades = 4,
    SIZE = 5,
}
