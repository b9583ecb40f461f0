using SkiaSharp;

namespace Tavorin.Zorvik.Client;

public static class AppIcon
{
    /// <summary>A card on the felt, in a square of 128 pixels.</summary>
    public static void Draw(SKCanvas canvas)
    {
        canvas.Clear(new SKColor(0x1E, 0x7A, 0x5F));
    }
}
