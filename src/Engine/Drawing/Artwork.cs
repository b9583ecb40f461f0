using System.Numerics;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A drawing made in code that is shown often, such as the face of a card. It is drawn once for each size, then only copied.</summary>
/// <param name="draw">Draws the artwork into a box.</param>
/// <param name="bounds">The area that the drawing covers, if a shadow reaches beyond the box.</param>
public sealed class Artwork(Action<SKCanvas, SKRect> draw, Func<SKRect, SKRect>? bounds = null)
{
    /// <summary>How much finer than the screen a picture is at least. Twice as fine looks no better, and takes twice the memory.</summary>
    private const float Finer = 1.28f;

    /// <summary>An artwork of what a graphic draws. It saves blurring the soft shadow of a moving element anew in each frame.</summary>
    public static Artwork Of(Graphic graphic) => new(
        (canvas, box) =>
        {
            using var painter = new Painter(canvas);
            graphic.Draw(painter, box);
        },
        graphic.Reach);

    /// <summary>The same artwork with round corners, or cut to a circle.</summary>
    /// <param name="radius">The corners' radius; null cuts a circle.</param>
    /// <param name="still">Whether the new artwork never moves or turns; see <see cref="Still"/>.</param>
    public Artwork Rounded(float? radius, bool still = false) => new((canvas, box) =>
    {
        using var edge = new SKRoundRect(box, radius ?? box.Width / 2);
        canvas.ClipRoundRect(edge, antialias: true);
        draw(canvas, box);
    })
    {
        Still = still,
    };

    /// <summary>Set for an artwork that never moves or turns, such as a backdrop. It is copied pixel by pixel, which is quicker.</summary>
    public bool Still { get; init; }

    /// <summary>Frees the memory of the artwork's pictures. They are drawn again when it is shown again.</summary>
    public void Release() => DrawnArtworks.Shared.Release(this);

    internal void Show(SKCanvas canvas, SKRect box, SKPaint paint, float growth)
    {
        // The transparent margin around the picture smooths its edges, which costs less than antialiasing.
        paint.IsAntialias = false;
        var scale = Scale(canvas.TotalMatrix);
        DrawnArtworks.Shared.Show(this, (Density(scale), Density(scale * growth)), canvas, box, paint);
        paint.IsAntialias = true;
    }

    /// <summary>The larger scale of the two directions. A card that turns over is narrower only for a moment, so it keeps its picture.</summary>
    private static float Scale(SKMatrix matrix) => MathF.Max(
        new Vector2(matrix.ScaleX, matrix.SkewY).Length(), new Vector2(matrix.SkewX, matrix.ScaleY).Length());

    /// <summary>
    /// Pixels of the picture per unit. Each pixel of the screen is mixed from the four nearest ones, so a picture a
    /// little finer than the screen is as crisp as the drawing itself, upright and turned. The value grows in steps
    /// of half an octave, so similar sizes share a picture.
    /// </summary>
    private float Density(float scale) =>
        Still ? scale : MathF.Pow(2, MathF.Ceiling(MathF.Log2(MathF.Max(scale, 0.05f) * Finer) * 2) / 2);

    internal SKRect Bounds(SKRect box)
    {
        var margin = Still ? 0 : 1;
        return SKRect.Inflate(bounds?.Invoke(box) ?? box, margin, margin);
    }

    internal SKImage Draw(SKRect box, float density)
    {
        var all = Bounds(box);
        var (columns, rows) = ((int)MathF.Ceiling(all.Width * density), (int)MathF.Ceiling(all.Height * density));
        return Drawing.Picture.Draw(columns, rows, canvas =>
        {
            canvas.Scale(columns / all.Width, rows / all.Height);
            canvas.Translate(-all.Left, -all.Top);
            draw(canvas, box);
        }).Image;
    }
}
