using SkiaSharp;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>How a picture fills a rectangle of another shape.</summary>
public enum ImageFit
{
    Stretch,

    /// <summary>The whole picture, as large as fits, with room left over on two sides.</summary>
    Inside,

    /// <summary>The picture fills the rectangle. What reaches beyond is cut off.</summary>
    Cover,
}

/// <summary>How much of the borders keeps its size when a picture is stretched, in pixels of the picture.</summary>
public readonly record struct Slices(int Left, int Top, int Right, int Bottom);

/// <summary>Shows a picture, or a part of one.</summary>
public sealed class Image : Graphic, IMeasured
{
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Nearest);

    public Picture? Picture { get; set => SetAndLayOut(ref field, value); }

    /// <summary>The part of the picture to show, in pixels of the picture from its upper left corner; the whole one if not set.</summary>
    public SKRectI? Part { get; set => SetAndLayOut(ref field, value); }

    public ImageFit Fit { get; set => SetAndLayOut(ref field, value); }

    public Slices? Slices { get; set => Set(ref field, value); }

    /// <summary>How much is shown, clockwise from the top: a clock that runs out goes from 1 to 0.</summary>
    public float RadialFill { get; set => Set(ref field, value); } = 1;

    /// <summary>The corners' radius; half the height makes a circle.</summary>
    public float Radius { get; set => Set(ref field, value); }

    /// <summary>How many units one pixel of the picture is wide at its natural size; below 1 for pictures drawn finer than shown.</summary>
    public float UnitsPerPixel { get; set => SetAndLayOut(ref field, value); } = 1;

    private SKRectI Source => Part ?? new SKRectI(0, 0, Picture?.Width ?? 0, Picture?.Height ?? 0);

    public Extent MeasureWidth() => new(0, Source.Width * UnitsPerPixel);

    public Extent MeasureHeight(float width) => new(
        0, Fit == ImageFit.Stretch || Source.Width == 0 ? Source.Height * UnitsPerPixel : width * Source.Height / Source.Width);

    protected internal override void Draw(Painter painter, SKRect box)
    {
        if (Picture is null || RadialFill <= 0)
            return;
        var canvas = painter.Canvas;
        var paint = painter.Tinted(Color);

        var cut = Radius > 0 || RadialFill < 1;
        if (cut)
        {
            canvas.Save();
            CutOff(canvas, box);
        }
        if (Slices is { } slices)
        {
            var source = Source;
            var middle = new SKRectI(
                source.Left + slices.Left, source.Top + slices.Top, source.Right - slices.Right, source.Bottom - slices.Bottom);
            canvas.DrawImageNinePatch(Picture.Image, middle, box, SKFilterMode.Linear, paint);
        }
        else
        {
            var (from, to) = Fitted(Source, box);
            canvas.DrawImage(Picture.Image, from, to, Smooth, paint);
        }
        if (cut)
            canvas.Restore();
    }

    private (SKRect From, SKRect To) Fitted(SKRect picture, SKRect box)
    {
        if (Fit == ImageFit.Inside)
            return (picture, box.AspectFit(picture.Size));
        return (Fit == ImageFit.Cover ? picture.AspectFit(box.Size) : picture, box);
    }

    private void CutOff(SKCanvas canvas, SKRect box)
    {
        if (Radius > 0)
        {
            using var shape = new SKRoundRect(box, MathF.Min(Radius, MathF.Min(box.Width, box.Height) / 2));
            canvas.ClipRoundRect(shape, antialias: true);
        }
        if (RadialFill >= 1)
            return;
        var reach = new SKPoint(box.Width, box.Height).Length;
        using var slice = new SKPathBuilder();
        slice.MoveTo(box.MidX, box.MidY);
        slice.ArcTo(new(box.MidX - reach, box.MidY - reach, box.MidX + reach, box.MidY + reach), -90, 360 * RadialFill, forceMoveTo: false);
        slice.Close();
        using var path = slice.Detach();
        canvas.ClipPath(path, antialias: true);
    }
}
