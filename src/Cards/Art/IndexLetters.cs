/*
 * Turns a card's face into an outline of unit height and keeps it for later calls. The jack comes
 * from a fixed drawing, and the other faces come from the bold font, are centred and then scaled.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The letters and numbers in a card's corner as outlines: 1 high, from the top at 0, with the middle at 0.</summary>
internal static class IndexLetters
{
    // The font's own J reaches below the line, and would touch the suit under it.
    private const string Jack =
        "M8,0 L27,0 L27,66 C27,90 15,101 -4,101 C-14,101 -21,99 -26,96 L-26,78 C-21,82 -15,84 -8,84 C3,84 8,78 8,65 Z";

    /// <summary>
    /// Callers get the stored path itself, so they must not change or dispose it.
    /// </summary>
    private static readonly Dictionary<CardFace, SKPath> Letters = [];

    public static SKPath Get(CardFace face)
    {
        if (!Letters.TryGetValue(face, out var letter))
            Letters[face] = letter = face == CardFace.Jack ? Scaled(SKPath.ParseSvgPathData(Jack), 0.01f, 0.01f) : FromFont(face);

        return letter;
    }

    private static SKPath FromFont(CardFace face)
    {
        using var font = new SKFont(Fonts.Get(FontWeight.Bold), 100) { Hinting = SKFontHinting.None };
        font.GetFontMetrics(out var metrics);
        // With the baseline at the height of a capital, the letters' tops come to lie at y 0.
        var line = metrics.CapHeight;

        // The ten's digits are set 47 apart by hand, and the result is narrowed to 0.78 below.
        var letter = face switch
        {
            CardFace.Ten => font.GetTextPath("10", [new SKPoint(0, line), new SKPoint(47, line)]),
            CardFace.Queen => WithShortTail(font.GetTextPath("Q", new SKPoint(0, line)), line * 1.15f),
            _ => font.GetTextPath(Text(face), new SKPoint(0, line)),
        };

        letter.Offset(-letter.TightBounds.MidX, 0);
        // Centring comes first, since scaling around 0 then keeps the middle at 0.
        return Scaled(letter, (face == CardFace.Ten ? 0.78f : 1) / line, 1 / line);
    }

    /// <summary>
    /// Cuts off what lies below the given end, so the Q reaches at most 1.15 after scaling.
    /// </summary>
    private static SKPath WithShortTail(SKPath letter, float end)
    {
        var box = letter.TightBounds;
        using var builder = new SKPathBuilder();
        builder.AddRect(new SKRect(box.Left, box.Top, box.Right, end));
        using var kept = builder.Detach();
        return letter.Op(kept, SKPathOp.Intersect);
    }

    /// <summary>
    /// The enum's number is the printed one, so Seven gives "7".
    /// </summary>
    private static string Text(CardFace face) => face switch
    {
        CardFace.Ace => "A",
        CardFace.King => "K",
        _ => $"{(int)face}",
    };

    private static SKPath Scaled(SKPath path, float x, float y)
    {
        path.Transform(SKMatrix.CreateScale(x, y));
        return path;
    }
}
