/*
 * Keeps the emotes as lists of strokes and paints one of them into any box. Draw stretches a
 * square of 40 x 40 units over the box, moves the origin to its middle and hands the strokes in
 * order to the canvas extensions in Pencil, which parse each outline once and share their paints.
 * A box that isn't square therefore distorts the picture. Drawing must stay on the main thread, as
 * for all users of Pencil.
 */
using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>A little picture of a feeling, made of strokes from the lowest to the topmost.</summary>
public sealed record Emote(string Name, params IReadOnlyList<EmoteStroke> Strokes);

/// <summary>An outline that is filled, or drawn as a line if it has a width. The middle of the picture is (0, 0), its half width 20.</summary>
public readonly record struct EmoteStroke(string Outline, SKColor Colour, float Width = 0);

public static class Emotes
{
    private const float HalfWidth = 20;
    /// <summary>
    /// Two half circles, because an SVG arc that ends where it starts draws nothing. The radius of
    /// 18 leaves a margin of 2 units.
    /// </summary>
    private const string Head = "M0,-18 A18,18 0 0 1 0,18 A18,18 0 0 1 0,-18 Z";
    /// <summary>
    /// The large arc follows the head's lower rim from right to left, and the curve back reaches
    /// down to about y 14 in the middle. That leaves a crescent of shade about 4 units thick.
    /// </summary>
    private const string Chin = "M17.6,-3.6 A18,18 0 1 1 -17.6,-3.6 C-15,20 15,20 17.6,-3.6 Z";
    /// <summary>
    /// Each eye is a line only 0.8 long. Drawn 4.2 wide with Pencil's round ends, it becomes an
    /// oval 4.2 wide and 5 high.
    /// </summary>
    private const string Eyes = "M-6.4,-3.4 L-6.4,-2.6 M6.4,-3.4 L6.4,-2.6";

    /// <summary>
    /// These must stand above the list: static fields are set in the order they are written, and
    /// the list copies the colours when it is built.
    /// </summary>
    private static readonly SKColor Sun = new(0xFFFFCB45), Amber = new(0xFFF0A52E), Ink = new(0xFF3B2416), White = new(0xFFFFFFFF);

    /// <summary>
    /// Some outlines appear twice on purpose. The grimace fills its mouth first and draws the edge
    /// last, over the ends of the teeth's lines; the thumb's cuff gets a line of its own colour,
    /// which rounds its corners.
    /// </summary>
    public static readonly IReadOnlyList<Emote> All =
    [
        new(
            "angry",
            new(Head, new(0xFFF4774B)),
            new(Chin, new(0xFFDD5233)),
            new(Eyes, Ink, 4.2f),
            new("M-11,-9.6 L-4,-6.2 M11,-9.6 L4,-6.2", Ink, 2.6f),
            new("M-6,9.4 C-3.4,5.4 3.4,5.4 6,9.4", Ink, 2.6f)),
        new(
            "grimace",
            new(Head, Sun),
            new(Chin, Amber),
            new(Eyes, Ink, 4.2f),
            new("M-7.6,2.8 L7.6,2.8 A3.6,3.6 0 0 1 7.6,10 L-7.6,10 A3.6,3.6 0 0 1 -7.6,2.8 Z", White),
            new("M-10,6.4 L10,6.4 M-4.8,3 L-4.8,9.8 M0,3 L0,9.8 M4.8,3 L4.8,9.8", new(0xFFC9B7A6), 1),
            new("M-7.6,2.8 L7.6,2.8 A3.6,3.6 0 0 1 7.6,10 L-7.6,10 A3.6,3.6 0 0 1 -7.6,2.8 Z", Ink, 1.8f)),
        new(
            "heart",
            new("M0,17 C-5,11 -18,4 -18,-6 C-18,-12.4 -13.4,-16 -9,-16 C-4.8,-16 -1.6,-13.6 0,-10 C1.6,-13.6 4.8,-16 9,-16 " +
                "C13.4,-16 18,-12.4 18,-6 C18,4 5,11 0,17 Z", new(0xFFE8415A)),
            new("M-13.4,-6.4 C-13.2,-9.4 -11.4,-11.2 -8.8,-11.4", new(0xFFFFA9B4), 2.8f)),
        new(
            "stuck_out_tongue",
            new(Head, Sun),
            new(Chin, Amber),
            new("M-6.4,-3.4 L-6.4,-2.6", Ink, 4.2f),
            new("M3.6,-3 C5,-5.4 8,-5.4 9.4,-3", Ink, 2.4f),
            new("M-8.6,3 C-4,5 4,5 8.6,3 C8,8.6 4.6,11 0,11 C-4.6,11 -8,8.6 -8.6,3 Z", Ink),
            new("M-3.8,7.2 C-1.6,6 1.8,6 4,7.2 L4,12.4 A3.9,3.9 0 0 1 -3.8,12.4 Z", new(0xFFF2738C)),
            new("M0.1,8 L0.1,12", new(0xFFD3506E), 1.1f)),
        new(
            "thumbs_up",
            new("M-18,-1 L-10.4,-1 L-10.4,16 L-18,16 Z", new(0xFF3E8EF7), 2),
            new("M-18,-1 L-10.4,-1 L-10.4,16 L-18,16 Z", new(0xFF3E8EF7)),
            new("M-8.6,0.4 C-4.6,-3 -3.4,-8 -3,-13.6 C-2.8,-18.6 4.8,-18 5,-11.6 C5.1,-8.6 4.4,-6 3.6,-3.6 L13.4,-3.6 " +
                "C17.8,-3.6 18,1 15.2,2.2 C17.8,3.6 17,7.4 14.4,7.8 C16,9.8 14.6,12.8 12.4,12.9 C13,15.2 11.4,17 9,17 L-1,17 " +
                "C-4.6,17 -6,15.4 -8.6,15.2 Z", Sun),
            new("M15,2.2 L8.6,2.2 M14.2,7.8 L8.6,7.8 M12.2,12.9 L8,12.9", Amber, 1.5f)),
    ];

    public static void Draw(SKCanvas canvas, SKRect box, Emote emote)
    {
        using var before = canvas.Within(box, 2 * HalfWidth, 2 * HalfWidth);
        // This counts in the units set just before, so it moves by 20 units, not pixels, and has
        // to follow the scaling.
        canvas.Translate(HalfWidth, HalfWidth);
        foreach (var (outline, colour, width) in emote.Strokes)
        {
            if (width > 0)
                canvas.Line(outline, colour, width);
            else
                canvas.Fill(outline, colour);
        }
    }
}
