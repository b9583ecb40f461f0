using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A rounded rectangle with a fill, a border and a shadow: panels, plates, pills, buttons.</summary>
public sealed class Box : Graphic
{
    /// <summary>The pixels after which the pattern of dithering begins again.</summary>
    private const int DitheringSize = 8;

    /// <summary>Pixels around a painted gradient. Without them, a box between two pixels would show the last colour beside the first.</summary>
    private const int Seam = 2;

    private SKShader? shader;
    private (Fill Fill, SKRect Box, float Scale) shaderFor;

    public Fill Fill { get; set => Set(ref field, value); } = Color.White;

    /// <summary>The corners' radius; a radius above half the height makes a pill.</summary>
    public float Radius { get; set => Set(ref field, value); }

    public float BorderWidth { get; set => Set(ref field, value); }

    public Color BorderColor { get; set => Set(ref field, value); } = Color.Clear;

    public Shadow? Shadow { get; set => Set(ref field, value); }

    protected internal override SKRect Reach(SKRect box)
    {
        var margin = 1 + (Shadow is { } shadow ? (1.5f * shadow.Blur) + MathF.Abs(shadow.Drop) : 0);
        return SKRect.Inflate(box, margin, margin);
    }

    protected internal override void Draw(Painter painter, SKRect box)
    {
        var radius = MathF.Min(Radius, MathF.Min(box.Width, box.Height) / 2);
        if (Shadow is { } shadow)
        {
            var paint = painter.Fill(shadow.Color with { A = shadow.Color.A * Color.A });
            paint.MaskFilter = shadow.Filter;
            var below = box;
            below.Offset(0, shadow.Drop);
            painter.Canvas.DrawRoundRect(below, radius, radius, paint);
        }
        if (Fill.From.A > 0 || Fill.To.A > 0)
            painter.Canvas.DrawRoundRect(box, radius, radius, FillPaint(painter, box));
        if (BorderWidth > 0)
        {
            // The border lies inside the rectangle, so that neighbours keep their distance.
            var line = SKRect.Inflate(box, -BorderWidth / 2, -BorderWidth / 2);
            var inner = MathF.Max(0, radius - (BorderWidth / 2));
            painter.Canvas.DrawRoundRect(line, inner, inner, painter.Stroke(BorderColor * Color, BorderWidth));
        }
    }

    protected override void Destroyed() => shader?.Dispose();

    /// <summary>
    /// The gradient as a ready picture, since computing it for a whole page takes the processor most of a frame. Of a gradient that runs
    /// downward or rightward, a strip is enough, which repeats itself as its dithering does.
    /// </summary>
    private SKShader Painted(SKRect box, float scale)
    {
        var width = Fill.Kind == FillKind.Downward ? DitheringSize : (int)MathF.Ceiling(box.Width * scale) + (2 * Seam);
        var height = Fill.Kind == FillKind.Rightward ? DitheringSize : (int)MathF.Ceiling(box.Height * scale) + (2 * Seam);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        using var gradient = Fill.Shader(box);
        using var paint = new SKPaint { Shader = gradient, IsDither = true };
        var (left, top) = (box.Left - (Seam / scale), box.Top - (Seam / scale));
        surface.Canvas.Scale(scale);
        surface.Canvas.Translate(-left, -top);
        surface.Canvas.DrawPaint(paint);
        using var image = surface.Snapshot();
        // Copying is only quick if both directions have the same mode.
        return image.ToShader(
            SKShaderTileMode.Repeat,
            SKShaderTileMode.Repeat,
            new SKSamplingOptions(SKFilterMode.Nearest),
            SKMatrix.CreateScaleTranslation(1 / scale, 1 / scale, left, top));
    }

    private SKPaint FillPaint(Painter painter, SKRect box)
    {
        if (Fill.Kind == FillKind.Plain)
            return painter.Fill(Fill.From * Color);
        var scale = painter.Canvas.TotalMatrix.MapRadius(1);
        if (shaderFor != (Fill, box, scale))
        {
            shader?.Dispose();
            shader = Painted(box, scale);
            shaderFor = (Fill, box, scale);
        }
        var paint = painter.Tinted(Color);
        paint.Shader = shader;
        return paint;
    }
}
