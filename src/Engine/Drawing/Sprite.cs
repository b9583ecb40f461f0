using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>Shows an artwork. Many sprites can show the same one.</summary>
public sealed class Sprite : Graphic
{
    public Artwork? Artwork { get; set => Set(ref field, value); }

    /// <summary>
    /// How much larger an animation may make the sprite. The artwork is drawn fine enough for that from the start, not while it moves.
    /// </summary>
    public float Growth { private get; init; } = 1;

    protected internal override SKRect Reach(SKRect box) => Artwork?.Bounds(box) ?? box;

    protected internal override void Draw(Painter painter, SKRect box) => Artwork?.Show(painter.Canvas, box, painter.Tinted(Color), Growth);
}
