using System.Collections.Concurrent;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>What a <see cref="Graphic"/> draws with: the canvas, and the opacity that its parents give it.</summary>
public sealed class Painter(SKCanvas canvas) : IDisposable
{
    private static readonly ConcurrentDictionary<Color, SKColorFilter> Tints = new();

    private readonly SKPaint fill = new() { IsAntialias = true };
    private readonly SKPaint stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke };

    public SKCanvas Canvas { get; } = canvas;

    /// <summary>The opacity of all parents together, from 0 to 1.</summary>
    public float Opacity { get; internal set; } = 1;

    /// <summary>A plain paint of a colour, good until the next call.</summary>
    public SKPaint Fill(Color color)
    {
        fill.Shader = null;
        fill.MaskFilter = null;
        fill.ColorFilter = null;
        fill.ColorF = ToSkia(color);
        return fill;
    }

    /// <summary>A paint for pictures and others that have their own colours; good until the next call.</summary>
    public SKPaint Tinted(Color tint)
    {
        var paint = Fill(Color.White.Fade(tint.A));
        if (tint with { A = 1 } != Color.White)
            paint.ColorFilter = Tint(tint);
        return paint;
    }

    /// <summary>A line of a colour, good until the next call.</summary>
    public SKPaint Stroke(Color color, float width)
    {
        stroke.ColorF = ToSkia(color);
        stroke.StrokeWidth = width;
        return stroke;
    }

    public SKColorF ToSkia(Color color) => new(color.R, color.G, color.B, color.A * Opacity);

    public void Dispose()
    {
        fill.Dispose();
        stroke.Dispose();
    }

    /// <summary>Multiplies what is drawn with a colour, whose opacity is left to the paint.</summary>
    private static SKColorFilter Tint(Color tint)
    {
        // An animated tint adds a filter in every frame, so the stored filters are dropped now and then.
        if (Tints.Count > 200)
            Tints.Clear();
        return Tints.GetOrAdd(tint with { A = 1 }, color => SKColorFilter.CreateColorMatrix(
        [
            color.R, 0, 0, 0, 0,
            0, color.G, 0, 0, 0,
            0, 0, color.B, 0, 0,
            0, 0, 0, 1, 0,
        ]));
    }
}
