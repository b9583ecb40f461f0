using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>What a <see cref="Graphic"/> draws with: the canvas, and the opacity that its parents give it.</summary>
public sealed class Painter(SKCanvas canvas) : IDisposable
{
    private readonly SKPaint fill = new() { IsAntialias = true };
    private readonly SKPaint stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke };

    public SKCanvas Canvas { get; } = canvas;

    /// <summary>From 0 to 1, that of all parents together.</summary>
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
}
