using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>
/// Draws outlines written as SVG path data. Paints and outlines are native objects: they are made once,
/// when first drawn, and shared, so all art is drawn on the main thread.
/// </summary>
internal static class Pencil
{
    private static readonly Dictionary<string, SKPath> Outlines = [];
    private static readonly SKPaint FillPaint = new() { IsAntialias = true };
    private static readonly SKPaint LinePaint = new()
    {
        IsAntialias = true,
        Style = SKPaintStyle.Stroke,
        StrokeCap = SKStrokeCap.Round,
        StrokeJoin = SKStrokeJoin.Round,
    };

    public static SKPath Outline(string svg)
    {
        if (!Outlines.TryGetValue(svg, out var path))
            Outlines[svg] = path = SKPath.ParseSvgPathData(svg) ?? throw new FormatException($"Not an outline: {svg}");

        return path;
    }

    public static SKPaint Fill(SKColor colour)
    {
        FillPaint.Color = colour;
        return FillPaint;
    }

    public static SKPaint Line(SKColor colour, float width)
    {
        LinePaint.Color = colour;
        LinePaint.StrokeWidth = width;
        return LinePaint;
    }

    public static void Fill(this SKCanvas canvas, string svg, SKColor colour) => canvas.DrawPath(Outline(svg), Fill(colour));

    public static void Line(this SKCanvas canvas, string svg, SKColor colour, float width) =>
        canvas.DrawPath(Outline(svg), Line(colour, width));

    /// <summary>Fills a box with a gradient. Dithering keeps it from showing steps.</summary>
    public static void Cover(this SKCanvas canvas, SKRect box, SKShader shader)
    {
        var paint = Fill(SKColors.Black);
        paint.Shader = shader;
        paint.IsDither = true;
        canvas.DrawRect(box, paint);
        paint.IsDither = false;
        paint.Shader = null;
    }

    /// <summary>Lets the caller draw in units of its own, which are stretched over the box.</summary>
    public static SKAutoCanvasRestore Within(this SKCanvas canvas, SKRect box, float width, float height)
    {
        var before = new SKAutoCanvasRestore(canvas);
        canvas.Translate(box.Left, box.Top);
        canvas.Scale(box.Width / width, box.Height / height);
        return before;
    }
}
