using System.Numerics;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// Something drawn in code that is shown often, such as the face of a card: drawn once for each size, then only copied.
/// </summary>
/// <param name="draw">Draws it into a box.</param>
/// <param name="bounds">All that the drawing covers, where a shadow reaches beyond the box.</param>
public sealed class Artwork(Action<SKCanvas, SKRect> draw, Func<SKRect, SKRect>? bounds = null)
{
    /// <summary>How much finer than the screen a picture is at least. Twice as fine looks no better, and takes twice the memory.</summary>
    private const float Finer = 1.28f;

    /// <summary>Keeps what a graphic draws. Worth it for a soft shadow on something that moves, which takes long to blur.</summary>
    public static Artwork Of(Graphic graphic) => new(
        (canvas, box) =>
        {
            using var painter = new Painter(canvas);
            graphic.Draw(painter, box);
        },
        graphic.Reach);

    /// <summary>The same with round corners, or in a circle.</summary>
    /// <param name="radius">Of the corners; null is a circle.</param>
    /// <param name="still">Whether it stays upright in its place, as this one may.</param>
    public Artwork Rounded(float? radius, bool still = false) => new((canvas, box) =>
    {
        using var edge = new SKRoundRect(box, radius ?? box.Width / 2);
        canvas.ClipRoundRect(edge, antialias: true);
        draw(canvas, box);
    })
    {
        Still = still,
    };

    /// <summary>Set for what stays upright in its place, as a backdrop does: it is copied pixel by pixel, which is quicker.</summary>
    public bool Still { get; init; }

    /// <summary>Gives back the memory of all that was drawn. Shown again, it is drawn anew.</summary>
    public void Release() => DrawnArtworks.Shared.Release(this);

    internal void Show(SKCanvas canvas, SKRect box, SKPaint paint, float growth)
    {
        // The clear margin smooths the edge, which costs less than cutting it.
        paint.IsAntialias = false;
        var scale = Scale(canvas.TotalMatrix);
        DrawnArtworks.Shared.Show(this, (Density(scale), Density(scale * growth)), canvas, box, paint);
        paint.IsAntialias = true;
    }

    /// <summary>The larger of both directions: a card that turns over is only narrower for a moment, and keeps its picture.</summary>
    private static float Scale(SKMatrix matrix) => MathF.Max(
        new Vector2(matrix.ScaleX, matrix.SkewY).Length(), new Vector2(matrix.SkewX, matrix.ScaleY).Length());

    /// <summary>
    /// Pixels of the picture per unit. Each pixel of the screen is mixed from the four nearest ones, so a picture a little
    /// finer than the screen is as crisp as the drawing itself, upright and turned. Sizes between go by half octaves.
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
