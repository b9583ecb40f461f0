using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>Shows an artwork that it may share with many others.</summary>
public sealed class Sprite : Graphic
{
    public Artwork? Artwork { get; set => Set(ref field, value); }

    protected internal override SKRect Reach(SKRect box) => Artwork?.Bounds(box) ?? box;

    protected internal override void Draw(Painter painter, SKRect box) => Artwork?.Show(painter.Canvas, box, painter.Tinted(Color));
}
