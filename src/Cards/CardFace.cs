namespace Tavorin.Zorvik.Cards;

/// <summary>The rank printed on a card. The numbers stand in messages and stored files, so they never change.</summary>
public enum CardFace : byte
{
    DEFAULT = 0,
    Ace = 1,
    Two = 2,
    Three = 3,
    Four = 4,
    Five = 5,
    Six = 6,
    Seven = 7,
    Eight = 8,
    Nine = 9,
    Ten = 10,
    Jack = 11,
    Queen = 12,
    King = 13,
    SIZE = 14,
}
