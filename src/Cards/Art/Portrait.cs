/*
 * Paints a head from its colours, hairstyle and options, around an origin that the caller has
 * placed. DrawBehind comes first, then whatever covers the shoulders, then Draw. Draw works from
 * back to front, so each step may cover the one before.
 */
using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>A friendly head, as avatars and court cards have it.</summary>
public sealed record Portrait(SKColor Skin, Hairstyle Hair, SKColor HairColour)
{
    private static readonly SKColor Ink = new(0xFF2A2222), Blush = new(0x30E5484D);

    public bool Beard { get; init; }
    public bool Moustache { get; init; }

    /// <summary>The colour of the glasses' frame; without a colour there are no glasses.</summary>
    public SKColor Glasses { get; init; }

    /// <summary>Draws the part behind the shoulders. The middle of the face is (0, 0), its half width 10.</summary>
    public void DrawBehind(SKCanvas canvas) => canvas.Fill(Hair.Behind, HairColour);

    public void Draw(SKCanvas canvas)
    {
        canvas.Fill("M-4,6 L4,6 L4,13 C4,17.5 -4,17.5 -4,13 Z", Shade(Skin, 0.86f));
        // The ears go before the face, which hides their inner parts.
        canvas.Fill("M-9.6,-1.8 A2.3,2.3 0 0 0 -9.4,2.8 L9.4,2.8 A2.3,2.3 0 0 0 9.6,-1.8 Z", Shade(Skin, 0.93f));
        canvas.Fill("M0,-12 C6,-12 9.8,-7.6 9.8,-1 C9.8,6 5.4,11.2 0,11.2 C-5.4,11.2 -9.8,6 -9.8,-1 C-9.8,-7.6 -6,-12 0,-12 Z", Skin);
        // Pencil hands out one shared fill paint, so it must be used before the next call gives it
        // another colour.
        Both(canvas, 6, 4.3f, 1.9f, 1.9f, Pencil.Fill(Blush));

        if (Beard)
            canvas.Fill(
                "M-9.9,-1 C-9.9,8 -6,14 0,14 C6,14 9.9,8 9.9,-1 C9,2.6 7,3.6 4.6,3 C2,2 -2,2 -4.6,3 " +
                "C-7,3.6 -9,2.6 -9.9,-1 Z", HairColour);

        Both(canvas, 3.7f, -0.4f, 1.3f, 1.5f, Pencil.Fill(Ink));
        // The mouth lies within the beard's area, so it follows the beard and turns light to stay
        // visible on it.
        canvas.Line("M-2.9,5.2 C-1.6,7.2 1.6,7.2 2.9,5.2", Beard ? new SKColor(0xFFF6E3D4) : Ink, 1.2f);

        if (Moustache)
            canvas.Fill(
                "M0,3 C2,1.6 4.6,2.4 6.6,4.4 C4.4,5.4 1.6,5.2 0,4.2 C-1.6,5.2 -4.4,5.4 -6.6,4.4 C-4.6,2.4 -2,1.6 0,3 Z", HairColour);

        canvas.Fill(Hair.Over, HairColour);
        canvas.Fill(Hair.Trim, Shade(HairColour, 0.8f));

        // A colour that was never set has alpha 0, which is how a portrait without glasses is told
        // apart.
        if (Glasses.Alpha == 0)
            return;

        Both(canvas, 4, -0.4f, 3.4f, 3.4f, Pencil.Line(Glasses, 1.1f));
        canvas.Line("M-0.7,-0.8 C-0.3,-1.2 0.3,-1.2 0.7,-0.8 M-7.4,-0.8 L-9.6,-1.4 M7.4,-0.8 L9.6,-1.4", Glasses, 1.1f);
    }

    /// <summary>
    /// A factor from 0 to 1 keeps each channel within a byte. Fractions are dropped: a red of 248
    /// at 0.86 becomes 213.
    /// </summary>
    public static SKColor Shade(SKColor colour, float light) =>
        new((byte)(colour.Red * light), (byte)(colour.Green * light), (byte)(colour.Blue * light), colour.Alpha);

    private static void Both(SKCanvas canvas, float x, float y, float radiusX, float radiusY, SKPaint paint)
    {
        canvas.DrawOval(-x, y, radiusX, radiusY, paint);
        canvas.DrawOval(x, y, radiusX, radiusY, paint);
    }
}
