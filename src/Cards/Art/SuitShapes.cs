using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The four suits as shapes that fill a box from (0, 0) to (1, 1).</summary>
public static class SuitShapes
{
    private static readonly Dictionary<CardSuit, SKPath> Shapes = [];

    public static SKPath Get(CardSuit suit)
    {
        if (!Shapes.TryGetValue(suit, out var shape))
            Shapes[suit] = shape = Load(Outline(suit));

        return shape;
    }

    /// <summary>Draws the suit with its middle at a point, upright or, for the far half of a card, upside down.</summary>
    public static void Draw(SKCanvas canvas, CardSuit suit, SKPoint middle, float size, SKColor colour, bool upsideDown = false)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.Translate(middle.X, middle.Y);
        canvas.Scale(upsideDown ? -size : size);
        canvas.Translate(-0.5f, -0.5f);
        canvas.DrawPath(Get(suit), Pencil.Fill(colour));
    }

    private static string Outline(CardSuit suit) => suit switch
    {
        CardSuit.Clubs => SuitOutlines.Clubs,
        CardSuit.Diamonds => SuitOutlines.Diamonds,
        CardSuit.Hearts => SuitOutlines.Hearts,
        CardSuit.Spades => SuitOutlines.Spades,
        _ => throw new ArgumentOutOfRangeException(nameof(suit), suit, "Only the four suits have a shape."),
    };

    private static SKPath Load(string outline)
    {
        var shape = SKPath.ParseSvgPathData(outline);
        shape.Transform(SKMatrix.CreateScale(0.01f, 0.01f));
        return shape;
    }
}
