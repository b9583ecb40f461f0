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

/// <summary>Shows a picture.</summary>
public sealed class Image : Graphic, IMeasured
{
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Nearest);

    public Picture? Picture
    {
        get;
        set
        {
            // Frames of a camera follow each other, all in one size.
            if ((field?.Width, field?.Height) == (value?.Width, value?.Height))
                Set(ref field, value);
            else
                SetAndLayOut(ref field, value);
        }
    }

    public ImageFit Fit { get; set => SetAndLayOut(ref field, value); }

    /// <summary>The corners' radius; half the height makes a circle.</summary>
    public float Radius { get; set => Set(ref field, value); }

    public Extent MeasureWidth() => new(0, Picture?.Width ?? 0);

    public Extent MeasureHeight(float width) => new(
        0, Picture is null ? 0 : Fit == ImageFit.Stretch ? Picture.Height : width * Picture.Height / Picture.Width);

    protected internal override SKRect Reach(SKRect box) => box;

    protected internal override void Draw(Painter painter, SKRect box)
    {
        if (Picture is null)
            return;
        var canvas = painter.Canvas;
        using var uncut = new SKAutoCanvasRestore(canvas, Radius > 0);
        if (Radius > 0)
        {
            using var shape = new SKRoundRect(box, MathF.Min(Radius, MathF.Min(box.Width, box.Height) / 2));
            canvas.ClipRoundRect(shape, antialias: true);
        }
        var whole = SKRect.Create(Picture.Width, Picture.Height);
        canvas.DrawImage(
            Picture.Image,
            Fit == ImageFit.Cover ? whole.AspectFit(box.Size) : whole,
            Fit == ImageFit.Inside ? box.AspectFit(whole.Size) : box,
            Smooth,
            painter.Tinted(Color));
    }
}
