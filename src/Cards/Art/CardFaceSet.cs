using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>
/// A style that all 52 faces are drawn in. Large print has one large index and one large picture, in place of
/// two indices and the usual pips.
/// </summary>
public sealed record CardFaceSet(
    string Name, bool LargePrint, SuitColours Clubs, SuitColours Diamonds, SuitColours Hearts, SuitColours Spades)
{
    private static readonly SKColor Black = new(0xFF1B2430), Red = new(0xFFD8344A);

    private static readonly SuitColours
        BlackInGreen = new(Black, new(0xFF2F6B57), new(0xFF1D4639), new(0xFFE6EEE8)),
        BlackInNavy = new(Black, new(0xFF35517F), new(0xFF1E3154), new(0xFFE6EBF2)),
        BlackInSlate = new(Black, new(0xFF4A5568), new(0xFF272F3D), new(0xFFE9EBEF)),
        RedInOrange = new(Red, new(0xFFD9603B), new(0xFF9E3527), new(0xFFFBEBE2)),
        RedInCrimson = new(Red, new(0xFFCB3249), new(0xFF8A1F37), new(0xFFFBE8E8)),
        Green = new(new(0xFF1A7F52), new(0xFF2F8A62), new(0xFF185440), new(0xFFE3F0E8)),
        Blue = new(new(0xFF2767C9), new(0xFF3F7DD6), new(0xFF1F4A94), new(0xFFE5EDF9));

    public static readonly CardFaceSet Classic = new("classic", false, BlackInGreen, RedInOrange, RedInCrimson, BlackInNavy);
    public static readonly CardFaceSet FourColours = new("four-colours", false, Green, Blue, RedInCrimson, BlackInSlate);
    public static readonly CardFaceSet LargeFourColours = new("large-print", true, Green, Blue, RedInCrimson, BlackInSlate);

    public static readonly CardFaceSet LargeClassic =
        new("large-classic", true, BlackInGreen, RedInOrange, RedInCrimson, BlackInNavy);

    public static readonly IReadOnlyList<CardFaceSet> All = [Classic, FourColours, LargeFourColours, LargeClassic];

    public SuitColours ColoursOf(CardSuit suit) => suit switch
    {
        CardSuit.Clubs => Clubs,
        CardSuit.Diamonds => Diamonds,
        CardSuit.Hearts => Hearts,
        CardSuit.Spades => Spades,
        _ => throw new ArgumentOutOfRangeException(nameof(suit), suit, "Only the four suits have colours."),
    };
}

/// <summary>A suit's colour in print, and the colours of its jack, queen and king and of their background.</summary>
public sealed record SuitColours(SKColor Ink, SKColor Robe, SKColor Lining, SKColor Backdrop);
