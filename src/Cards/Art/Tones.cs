/*
 * Names the opaque skin and hair colours, written as alpha, red, green and blue; the skin tones
 * run from light to dark.
 */
using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

internal static class SkinTone
{
    public static readonly SKColor
        Pale = new(0xFFF8DCC6), Light = new(0xFFF2C9A5), Olive = new(0xFFDDA677),
        Brown = new(0xFFB57A4E), Dark = new(0xFF87553A), Deep = new(0xFF6A4230);
}

internal static class HairTone
{
    public static readonly SKColor
        Black = new(0xFF2B2426), Umber = new(0xFF5B3A29), Chestnut = new(0xFF8A4B2A), Ginger = new(0xFFD2682C),
        Blond = new(0xFFE7B149), Silver = new(0xFFC2C9D2), Grey = new(0xFF9099A5);
}
