/*
 * Pairs two colours with a kind when a fill is made, and turns them into a Skia gradient only once
 * the box to cover is known.
 */
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>What a shape is filled with: one colour, or a change from one to another.</summary>
public readonly record struct Fill(Color From, Color To, FillKind Kind = FillKind.Plain)
{
    public static implicit operator Fill(Color color) => new(color, color);

    /// <summary>
    /// The parsed colour goes through the conversion above, so both ends get it.
    /// </summary>
    public static implicit operator Fill(string hex) => Color.Parse(hex);

    public static Fill Downward(Color top, Color bottom) => new(top, bottom, FillKind.Downward);

    public static Fill Rightward(Color left, Color right) => new(left, right, FillKind.Rightward);

    /// <summary>A gradient from the middle outward, which reaches the second colour in the corners.</summary>
    public static Fill Outward(Color middle, Color edge) => new(middle, edge, FillKind.Outward);

    /// <summary>
    /// The colours carry only their own opacity; that of the parents has to come from the paint's
    /// alpha.
    /// </summary>
    internal SKShader? Shader(SKRect box)
    {
        SKColorF[] colors = [new(From.R, From.G, From.B, From.A), new(To.R, To.G, To.B, To.A)];
        var space = SKColorSpace.CreateSrgb();
        // Outward's radius is half the diagonal: a 60 by 80 box gives 50. The minimum of 1 keeps
        // it positive for an empty box. Plain gets null, as it needs no gradient.
        return Kind switch
        {
            FillKind.Downward => SKShader.CreateLinearGradient(
                new(box.Left, box.Top), new(box.Left, box.Bottom), colors, space, SKShaderTileMode.Clamp),
            FillKind.Rightward => SKShader.CreateLinearGradient(
                new(box.Left, box.Top), new(box.Right, box.Top), colors, space, SKShaderTileMode.Clamp),
            FillKind.Outward => SKShader.CreateRadialGradient(
                new(box.MidX, box.MidY), MathF.Max(1, new SKPoint(box.Width / 2, box.Height / 2).Length), colors, space, SKShaderTileMode.Clamp),
            _ => null,
        };
    }
}

public enum FillKind
{
    /// <summary>
    /// Stays first, since a default Fill has kind 0.
    /// </summary>
    Plain,
    Downward,
    Rightward,
    Outward,
}
