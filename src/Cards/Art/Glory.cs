/*
 * Makes two golden glows, a star of rays and a plain disc, which differ only in their path and
 * strength. Each builds its path for the given box and passes it to Draw, which fills it with gold
 * that fades to nothing at half the box's width from the middle.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>Golden rays behind an offer, or behind the winners of a game.</summary>
public static class Glory
{
    private const int RayCount = 14;

    public static Artwork Rays { get; } = new((canvas, box) =>
    {
        using var path = new SKPathBuilder();
        var (middle, radius) = (new SKPoint(box.MidX, box.MidY), box.Width / 2);
        for (var ray = 0; ray < RayCount; ray++)
        {
            path.MoveTo(middle);
            for (var side = -1; side <= 1; side += 2)
            {
                // A ray spans 0.44 of a step: with 14 rays a step is about 25.7 degrees, so a ray
                // is about 11.3 wide. Ray 0 lies evenly around the direction to the right.
                var (sin, cos) = MathF.SinCos((ray + (side * 0.22f)) * MathF.Tau / RayCount);
                path.LineTo(middle + new SKPoint(cos * radius, sin * radius));
            }
            path.Close();
        }
        Draw(canvas, path.Detach(), box, 0.35f);
    });

    public static Artwork Light { get; } = new((canvas, box) =>
    {
        using var path = new SKPathBuilder();
        path.AddOval(box);
        Draw(canvas, path.Detach(), box, 0.5f);
    });

    /// <summary>
    /// Takes over the path and disposes it, so a caller must not use it afterwards.
    /// </summary>
    private static void Draw(SKCanvas canvas, SKPath path, SKRect box, float strength)
    {
        var gold = Theme.Accent;
        using var shader = SKShader.CreateRadialGradient(
            new(box.MidX, box.MidY),
            box.Width / 2,
            [new SKColorF(gold.R, gold.G, gold.B, strength), new SKColorF(gold.R, gold.G, gold.B, 0)],
            SKColorSpace.CreateSrgb(),
            SKShaderTileMode.Clamp);
        using var paint = new SKPaint { IsAntialias = true, Shader = shader };
        canvas.DrawPath(path, paint);
        path.Dispose();
    }
}
