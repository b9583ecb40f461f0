using SkiaSharp;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// The icon of the window. That of the program on Windows is drawn by it, too:
/// <c>dotnet run --project tools/Gallery -- icon src/Client/zorvik.ico</c>.
/// </summary>
public static class AppIcon
{
    /// <summary>Draws a card on the felt. It has few details, so that it can be recognised in the corner of a window.</summary>
    public static void Draw(SKCanvas canvas, SKRect box)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.Translate(box.Left, box.Top);
        canvas.Scale(box.Width / 128);
        using var felt = new SKPaint { IsAntialias = true, Color = new SKColor(0xFF1E7A5F) };
        using var paper = new SKPaint { IsAntialias = true, Color = new SKColor(0xFFFDFBF6) };
        canvas.DrawRoundRect(2, 2, 124, 124, 28, 28, felt);
        canvas.RotateDegrees(8, 64, 64);
        canvas.DrawRoundRect(30, 16, 68, 96, 10, 10, paper);
        SuitShapes.Draw(canvas, CardSuit.Spades, new SKPoint(64, 64), 56, new SKColor(0xFF1B2430));
    }
}
