using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>Draws the 52 faces. A card is 100 wide and 140 high here, whatever box it is drawn in.</summary>
public static class CardFaces
{
    public const float Width = 100, Height = 140, Corner = 8;

    private static readonly SKColor Paper = new(0xFFFDFBF6), Edge = new(0x2410201E);

    // The pips of the upper half and the middle, as on any deck; the lower half is the upper one turned round.
    private const float Left = 33, Middle = 50, Right = 67;
    private const float Row1 = 26, Row2 = 55.3f, Centre = 70;

    private static readonly SKPoint[][] Pips =
    [
        [],
        [],
        [new(Middle, Row1)],
        [new(Middle, Row1), new(Middle, Centre)],
        [new(Left, Row1), new(Right, Row1)],
        [new(Left, Row1), new(Right, Row1), new(Middle, Centre)],
        [new(Left, Row1), new(Right, Row1), new(Left, Centre), new(Right, Centre)],
        [new(Left, Row1), new(Right, Row1), new(Left, Centre), new(Right, Centre), new(Middle, 48)],
        [new(Left, Row1), new(Right, Row1), new(Left, Centre), new(Right, Centre), new(Middle, 48)],
        [new(Left, Row1), new(Right, Row1), new(Left, Row2), new(Right, Row2), new(Middle, Centre)],
        [new(Left, Row1), new(Right, Row1), new(Left, Row2), new(Right, Row2), new(Middle, 40.7f)],
    ];

    public static void Draw(SKCanvas canvas, SKRect box, CardSuit suit, CardFace face, CardFaceSet set)
    {
        using var before = canvas.Within(box, Width, Height);
        DrawPaper(canvas);

        if (set.LargePrint)
            DrawLarge(canvas, suit, face, set.ColoursOf(suit));
        else
            DrawUsual(canvas, suit, face, set.ColoursOf(suit));
    }

    /// <summary>Draws a card of which only the upper edge shows, with rank and suit beside each other.</summary>
    public static void DrawCovered(SKCanvas canvas, SKRect box, CardSuit suit, CardFace face, CardFaceSet set)
    {
        var ink = set.ColoursOf(suit).Ink;

        using var before = canvas.Within(box, Width, Height);
        DrawPaper(canvas);
        // The longest column shows 22 of the 140 units of a card, which large print just fits.
        if (set.LargePrint)
            canvas.Scale(1.19f, 1.19f, 0, 13);
        DrawLetter(canvas, face, ink, middle: 11.8f, top: 4, height: 15.5f);
        SuitShapes.Draw(canvas, suit, new(29, 11.8f), 14.5f, ink);
    }

    /// <summary>Draws the band along a card's upper edge, above the index.</summary>
    public static void DrawBand(SKCanvas canvas, SKRect box)
    {
        using var before = canvas.Within(box, Width, Height);
        canvas.ClipRect(new SKRect(0, 0, Width, 6));
        canvas.DrawRoundRect(0, 0, Width, Height, Corner, Corner, Pencil.Fill(SKColors.White));
    }

    internal static void DrawPaper(SKCanvas canvas)
    {
        canvas.DrawRoundRect(0, 0, Width, Height, Corner, Corner, Pencil.Fill(Paper));
        canvas.DrawRoundRect(0.4f, 0.4f, Width - 0.8f, Height - 0.8f, Corner - 0.4f, Corner - 0.4f, Pencil.Line(Edge, 0.8f));
    }

    private static void DrawUsual(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        void Index() => DrawIndex(canvas, suit, face, colours.Ink, middle: 11.8f, top: 7.5f, height: 16, suitSize: 12.5f);

        Index();
        TurnRound(canvas, Index);

        if (face == CardFace.Ace)
            DrawAce(canvas, suit, colours.Ink);
        else if (face >= CardFace.Jack)
            CourtCards.DrawFramed(canvas, suit, face, colours);
        else
            DrawPips(canvas, suit, face, colours.Ink);
    }

    private static void DrawLarge(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        if (face >= CardFace.Jack)
            CourtCards.DrawLarge(canvas, suit, face, colours);
        else
            SuitShapes.Draw(canvas, suit, new(60, 95), 62, colours.Ink);

        DrawIndex(canvas, suit, face, colours.Ink, middle: 19.5f, top: 9, height: 28, suitSize: 20);
    }

    private static void DrawIndex(
        SKCanvas canvas, CardSuit suit, CardFace face, SKColor colour, float middle, float top, float height, float suitSize)
    {
        DrawLetter(canvas, face, colour, middle, top, height);
        SuitShapes.Draw(canvas, suit, new(middle, top + height * 1.24f + suitSize / 2), suitSize, colour);
    }

    private static void DrawLetter(SKCanvas canvas, CardFace face, SKColor colour, float middle, float top, float height)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.Translate(middle, top);
        canvas.Scale(height);
        canvas.DrawPath(IndexLetters.Get(face), Pencil.Fill(colour));
    }

    /// <summary>Draws the ace's large suit with a fine line inside, which two strokes of different width leave between them.</summary>
    private static void DrawAce(SKCanvas canvas, CardSuit suit, SKColor colour)
    {
        const float size = 56;
        var shape = SuitShapes.Get(suit);

        using var before = canvas.Within(SKRect.Create((Width - size) / 2, (Height - size) / 2, size, size), 1, 1);
        canvas.DrawPath(shape, Pencil.Fill(colour));
        canvas.ClipPath(shape, antialias: true);
        canvas.DrawPath(shape, Pencil.Line(Paper.WithAlpha(0xA0), 10.4f / size));
        canvas.DrawPath(shape, Pencil.Line(colour, 9 / size));
    }

    private static void DrawPips(SKCanvas canvas, CardSuit suit, CardFace face, SKColor colour)
    {
        const float size = 16.8f;

        foreach (var pip in Pips[(int)face])
        {
            SuitShapes.Draw(canvas, suit, pip, size, colour);

            // The seven has its odd pip in the upper half only.
            if (pip.Y != Centre && !(face == CardFace.Seven && pip.X == Middle))
                SuitShapes.Draw(canvas, suit, new(Width - pip.X, Height - pip.Y), size, colour, upsideDown: true);
        }
    }

    internal static void TurnRound(SKCanvas canvas, Action draw)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.RotateDegrees(180, Width / 2, Height / 2);
        draw();
    }
}
