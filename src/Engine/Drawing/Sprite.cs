using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>Shows an artwork that it may share with many others.</summary>
public sealed class Sprite : Graphic
{
    public Artwork? Artwork { get; set => Set(ref field, value); }

    protected internal override SKRect Reach(SKRect box) => Artwork?.Bounds(box) ?? box;

    protected internal override void Draw(Painter painter, SKRect box)
    {
        var paint = painter.Fill(Color.White.Fade(Color.A));
        if (Color with { A = 1 } != Color.White)
            paint.ColorFilter = Painter.Tint(Color);
        Artwork?.Show(painter.Canvas, box, paint);
    }
}
