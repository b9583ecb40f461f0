using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>Draws on the processor with several threads, each a part of the picture at a time.</summary>
public static class Tiles
{
    private static readonly ParallelOptions Threads = new() { MaxDegreeOfParallelism = Math.Clamp(Environment.ProcessorCount / 2, 1, 4) };

    /// <param name="drawing">The whole picture, as recorded.</param>
    /// <param name="pixels">The bitmap to draw on.</param>
    /// <param name="tiles">The parts to draw, which don't overlap.</param>
    public static void Draw(SKPicture drawing, SKBitmap pixels, IEnumerable<SKRectI> tiles) => Parallel.ForEach(tiles, Threads, tile =>
    {
        using var surface = SKSurface.Create(pixels.Info.WithSize(tile.Size), pixels.GetAddress(tile.Left, tile.Top), pixels.RowBytes);
        surface.Canvas.Translate(-tile.Left, -tile.Top);
        surface.Canvas.DrawPicture(drawing);
    });
}
