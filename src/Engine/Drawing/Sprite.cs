using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>Shows an artwork that it may share with many others.</summary>
public sealed class Sprite : Graphic
{
    public Artwork? Artwork { get; set => Set(ref field, value); }

    /// <summary>How much larger it may grow while somebody looks. It is drawn for that at once, not when it moves.</summary>
    public float Growth { private get; init; } = 1;

    protected internal override SKRect Reach(SKRect box) => Artwork?.Bounds(box) ?? box;

    protected internal override void Draw(Painter painter, SKRect box) => Artwork?.Show(painter.Canvas, box, painter.Tinted(Color), Growth);
}
