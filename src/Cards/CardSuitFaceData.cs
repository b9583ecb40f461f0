namespace Tavorin.Zorvik.Cards;

/// <summary>A card's face and suit, by which its picture is found.</summary>
public readonly record struct CardSuitFaceData(CardFace Face, CardSuit Suit)
{
    private const string Faces = "?A23456789TJQK";
    private const string Suits = "?CDHS";

    /// <summary>The card's rank and suit, such as "TH", "AS" or "2C"; "??" if they are hidden.</summary>
    public string Name => $"{Faces[(int)Face]}{LetterOf(Suit)}";

    public static char LetterOf(CardSuit suit) => Suits[(int)suit];

    /// <summary>Reads a <see cref="Name"/>.</summary>
    public static CardSuitFaceData Read(string name) =>
        name.Length == 2 && Faces.IndexOf(name[0]) is > 0 and var face && Suits.IndexOf(name[1]) is > 0 and var suit
            ? new((CardFace)face, (CardSuit)suit)
            : throw new FormatException($"\"{name}\" is no card. Write it as TH or 2C.");
}
