using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The back of a deck: one colour with a fine pattern of tiles, and a golden suit in the middle.</summary>
/// <param name="Name">The name in the design's content id.</param>
/// <param name="Ground">The colour under the pattern.</param>
/// <param name="Tile">The outline that is repeated. Each tile covers a part of those before it.</param>
/// <param name="Step">The distance of the tiles in a row, and of the rows. Every other row is moved by half a step.</param>
/// <param name="Emblem">The suit in the middle.</param>
public sealed record CardBack(string Name, SKColor Ground, string Tile, SKSize Step, CardSuit Emblem);

public static class CardBacks
{
    private static readonly SKColor Gold = new(0xFFF2B84B), Lines = new(0x38FFFFFF);

    public static readonly IReadOnlyList<CardBack> All =
    [
        new("midnight", new(0xFF26406F), "M-5,0 L0,-5 L5,0 L0,5 Z M-2.6,0 L0,-2.6 L2.6,0 L0,2.6 Z", new(10, 5), CardSuit.Spades),
        new("ruby", new(0xFF9C2942),
            "M-6,0 A6,6 0 0 1 6,0 A6,6 0 0 1 -6,0 Z M-3.8,0 A3.8,3.8 0 0 1 3.8,0 M-1.6,0 " +
            "A1.6,1.6 0 0 1 1.6,0", new(12, 3.2f), CardSuit.Hearts),
        new("evergreen", new(0xFF1F5F4C),
            "M0,-3.4 C0.4,-0.8 0.8,-0.4 3.4,0 C0.8,0.4 0.4,0.8 0,3.4 C-0.4,0.8 -0.8,0.4 -3.4,0 " +
            "C-0.8,-0.4 -0.4,-0.8 0,-3.4 Z", new(9, 4.5f), CardSuit.Clubs),
        new("copper", new(0xFFB45A2B), "M-5,2.9 L0,-5.8 L5,2.9 Z M-2.2,1.3 L0,-2.5 L2.2,1.3 Z", new(10, 8.7f), CardSuit.Diamonds),
        new("lagoon", new(0xFF1B6C80),
            "M0,-4.6 L4,-2.3 L4,2.3 L0,4.6 L-4,2.3 L-4,-2.3 Z M0,-2.4 L2.1,-1.2 L2.1,1.2 L0,2.4 L-2.1,1.2 L-2.1,-1.2 Z",
            new(8, 6.9f), CardSuit.Spades),
        new("plum", new(0xFF5D3A86),
            "M0,0 C2.4,-1.6 2.4,-4 0,-5.6 C-2.4,-4 -2.4,-1.6 0,0 Z M0,0 C1.6,2.4 4,2.4 5.6,0 C4,-2.4 1.6,-2.4 0,0 Z " +
            "M0,0 C-2.4,1.6 -2.4,4 0,5.6 C2.4,4 2.4,1.6 0,0 Z M0,0 C-1.6,-2.4 -4,-2.4 -5.6,0 C-4,2.4 -1.6,2.4 0,0 Z",
            new(11.2f, 5.6f), CardSuit.Hearts),
        new("graphite", new(0xFF39434F),
            "M-1.3,-3.9 L1.3,-3.9 L1.3,-1.3 L3.9,-1.3 L3.9,1.3 L1.3,1.3 L1.3,3.9 L-1.3,3.9 L-1.3,1.3 L-3.9,1.3 L-3.9,-1.3 " +
            "L-1.3,-1.3 Z", new(10.4f, 5.2f), CardSuit.Clubs),
    ];

    public static void Draw(SKCanvas canvas, SKRect box, CardBack back)
    {
        const string field = "M9,4 L91,4 A5,5 0 0 1 96,9 L96,131 A5,5 0 0 1 91,136 L9,136 A5,5 0 0 1 4,131 L4,9 A5,5 0 0 1 9,4 Z";
        const string border =
            "M11,7.5 L89,7.5 A3.5,3.5 0 0 1 92.5,11 L92.5,129 A3.5,3.5 0 0 1 89,132.5 L11,132.5 A3.5,3.5 0 0 1 7.5,129 L7.5,11 " +
            "A3.5,3.5 0 0 1 11,7.5 Z";

        using var before = canvas.Within(box, CardFaces.Width, CardFaces.Height);
        CardFaces.DrawPaper(canvas);
        canvas.Fill(field, back.Ground);

        using (new SKAutoCanvasRestore(canvas))
        {
            canvas.ClipPath(Pencil.Outline(border), antialias: true);
            DrawPattern(canvas, back);
        }

        canvas.Line(border, Gold, 0.7f);
        canvas.DrawCircle(50, 70, 19, Pencil.Fill(back.Ground));
        canvas.DrawCircle(50, 70, 19, Pencil.Line(Gold, 0.9f));
        SuitShapes.Draw(canvas, back.Emblem, new(50, 70), 23, Gold);
    }

    /// <summary>
    /// Draws a card of which only the upper edge shows. Its white frame is so narrow that the cards of a long column can be counted.
    /// </summary>
    public static void DrawCovered(SKCanvas canvas, SKRect box, CardBack back)
    {
        using var before = canvas.Within(box, CardFaces.Width, CardFaces.Height);
        using var outline = new SKRoundRect(SKRect.Create(CardFaces.Width, CardFaces.Height), CardFaces.Corner);
        canvas.ClipRoundRect(outline, antialias: true);
        Draw(canvas, SKRect.Create(-2.5f, -2.5f, CardFaces.Width + 5, CardFaces.Height + 5), back);
    }

    /// <summary>Fills the card from its middle outwards, so that the pattern ends alike on all sides.</summary>
    private static void DrawPattern(SKCanvas canvas, CardBack back)
    {
        var rows = (int)(CardFaces.Height / 2 / back.Step.Height) + 2;
        var columns = (int)(CardFaces.Width / 2 / back.Step.Width) + 2;

        for (var row = -rows; row <= rows; row++)
            for (var column = -columns; column <= columns; column++)
            {
                using var before = new SKAutoCanvasRestore(canvas);
                canvas.Translate(50 + (column + (row % 2 == 0 ? 0 : 0.5f)) * back.Step.Width, 70 + row * back.Step.Height);
                canvas.Fill(back.Tile, back.Ground);
                canvas.Line(back.Tile, Lines, 0.5f);
            }
    }
}
