using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// Something drawn in code that is shown often, such as the face of a card: drawn once for each size, then only copied.
/// </summary>
/// <param name="draw">Draws it into a box.</param>
/// <param name="margin">How far it reaches beyond the box, for shadows.</param>
public sealed class Artwork(Action<SKCanvas, SKRect> draw, float margin = 1)
{
    /// <summary>In use at one time: in the hand, on the table, and one between two sizes of the window.</summary>
    private const int SizesKept = 4;

    private readonly List<(SKSize Size, float Density, SKImage Image)> pictures = [];

    internal void Show(SKCanvas canvas, SKRect box, SKPaint paint)
    {
        var image = Picture(box.Size, Density(canvas.TotalMatrix));
        // The picture's own margin is clear and smooths the edge, which costs less than cutting it.
        paint.IsAntialias = false;
        canvas.DrawImage(image, SKRect.Inflate(box, margin, margin), new SKSamplingOptions(SKFilterMode.Linear), paint);
        paint.IsAntialias = true;
    }

    /// <summary>
    /// Pixels of the picture per unit. Each pixel of the screen is mixed from the four nearest ones, so a picture
    /// twice as fine as the screen is as crisp as a drawing, upright and turned. In between go steps of a half octave.
    /// </summary>
    private static float Density(SKMatrix matrix)
    {
        var scale = MathF.Sqrt((matrix.ScaleX * matrix.ScaleX) + (matrix.SkewY * matrix.SkewY));
        return MathF.Pow(2, MathF.Ceiling(MathF.Log2(MathF.Max(scale, 0.05f) * 1.5f) * 2) / 2);
    }

    private SKImage Picture(SKSize size, float density)
    {
        var found = pictures.FindIndex(picture => picture.Size == size && picture.Density == density);
        var picture = found >= 0 ? pictures[found] : (size, density, Draw(size, density));
        if (found >= 0)
            pictures.RemoveAt(found);
        else if (pictures.Count == SizesKept)
            pictures.RemoveAt(0);
        pictures.Add(picture);
        return picture.Item3;
    }

    private SKImage Draw(SKSize size, float density)
    {
        var (width, height) = (size.Width + (2 * margin), size.Height + (2 * margin));
        var (columns, rows) = ((int)MathF.Ceiling(width * density), (int)MathF.Ceiling(height * density));
        return Drawing.Picture.Draw(columns, rows, canvas =>
        {
            canvas.Scale(columns / width, rows / height);
            canvas.Translate(margin, margin);
            draw(canvas, SKRect.Create(size));
        }).Image;
    }
}
