using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>Jack, queen and king: people with the same friendly heads as the avatars, in robes of their suit.</summary>
internal static class CourtCards
{
    /// <summary>What a part of the dress is made of; the suit decides its colour.</summary>
    private enum Cloth { Robe, Lining, Gold, White, Suit }

    private sealed record Part(Cloth Cloth, string Outline);

    /// <summary>The dress of a rank, and what is worn on the head; both around a head whose middle is (0, 0).</summary>
    private sealed record Dress(Part[] Body, Part[] Head);

    private sealed record Family(Portrait Jack, Portrait Queen, Portrait King);

    private const string Shoulders = "M-38,70 C-38,34 -31,16 -5,12.6 L5,12.6 C31,16 38,34 38,70 Z";

    private static readonly Dress jack = new(
        Body:
        [
            new(Cloth.Robe, Shoulders),
            new(Cloth.Lining, "M-11,14 L11,14 L12,70 L-12,70 Z"),
            new(Cloth.Gold, "M-1.1,20 L1.1,20 L1.1,70 L-1.1,70 Z M-11,14 L-8.8,14 L-9.6,70 L-12,70 Z M11,14 L8.8,14 L9.6,70 L12,70 Z"),
            new(Cloth.White, "M-12,15 A3.4,3.4 0 0 1 -7,11.8 L7,11.8 A3.4,3.4 0 0 1 12,15 A3.6,3.6 0 0 1 7,19.4 A3.8,3.8 0 0 1 0,20.6 A3.8,3.8 0 0 1 -7,19.4 A3.6,3.6 0 0 1 -12,15 Z"),
        ],
        Head:
        [
            new(Cloth.Robe, "M12.6,-8 C16.6,-13 10,-19.6 0,-19.6 C-9,-19.6 -16,-16 -13.6,-10.4 C-12.8,-8.4 -11,-7.4 -9.6,-7.2 C-3,-9.4 4,-9.6 12.6,-8 Z"),
            new(Cloth.Lining, "M-11,-9.2 C-4,-11.4 4,-11.4 11,-9.2 L10.6,-5.8 C4,-8 -4,-8 -10.6,-5.8 Z"),
            new(Cloth.Gold, "M-7,-9.6 C-5,-17 -9.6,-24.6 -17.6,-25.4 C-19.8,-19 -15.6,-12.6 -7,-9.6 Z"),
        ]);

    private static readonly Dress queen = new(
        Body:
        [
            new(Cloth.Robe, Shoulders),
            new(Cloth.Lining, "M-27.6,26 C-26,17.6 -19,15.4 -13,14.2 C-13,24 -16,34 -19,40 L-28.6,42 Z M27.6,26 C26,17.6 19,15.4 13,14.2 C13,24 16,34 19,40 L28.6,42 Z"),
            new(Cloth.White, "M-13.4,14.2 L-5,12.4 L5,12.4 L13.4,14.2 C12,25 5,29.4 0,31 C-5,29.4 -12,25 -13.4,14.2 Z"),
            new(Cloth.Gold, "M0,18.6 A2.8,2.8 0 0 1 0,24.2 A2.8,2.8 0 0 1 0,18.6 Z M-13.4,14.2 L-15.6,14.8 C-14,27 -6,32 0,34 C6,32 14,27 15.6,14.8 L13.4,14.2 C12,25 5,29.4 0,31 C-5,29.4 -12,25 -13.4,14.2 Z"),
        ],
        Head:
        [
            new(Cloth.Gold, "M-9.4,-9 L-11.4,-17 L-5.4,-14 L0,-21 L5.4,-14 L11.4,-17 L9.4,-9 C4,-11.4 -4,-11.4 -9.4,-9 Z"),
            new(Cloth.Gold, "M-11.4,-19.2 A1.9,1.9 0 0 1 -11.4,-15.4 A1.9,1.9 0 0 1 -11.4,-19.2 Z M11.4,-19.2 A1.9,1.9 0 0 1 11.4,-15.4 A1.9,1.9 0 0 1 11.4,-19.2 Z M0,-23.4 A2.2,2.2 0 0 1 0,-19 A2.2,2.2 0 0 1 0,-23.4 Z"),
            new(Cloth.Suit, "M0,-15.6 L2,-13.2 L0,-10.8 L-2,-13.2 Z"),
        ]);

    private static readonly Dress king = new(
        Body:
        [
            new(Cloth.Robe, Shoulders),
            new(Cloth.Lining, "M-7,14 L7,14 L8,70 L-8,70 Z"),
            new(Cloth.Gold, "M-7,14 L-10,14 L-11.4,70 L-8,70 Z M7,14 L10,14 L11.4,70 L8,70 Z"),
            new(Cloth.White, "M-21,17.4 C-14,13.4 -8,12.6 -4.6,12.4 L4.6,12.4 C8,12.6 14,13.4 21,17.4 C18,26.6 9,30 0,30 C-9,30 -18,26.6 -21,17.4 Z"),
            new(Cloth.Suit, "M-14.6,17.6 L-13.4,21.4 L-15.8,21.4 Z M14.6,17.6 L15.8,21.4 L13.4,21.4 Z M-8.6,21.4 L-7.4,25.2 L-9.8,25.2 Z M8.6,21.4 L9.8,25.2 L7.4,25.2 Z M0,22.6 L1.2,26.4 L-1.2,26.4 Z"),
        ],
        Head:
        [
            new(Cloth.Gold, "M-10.8,-6.6 L-13.6,-20.4 L-6.8,-14.6 L0,-23.6 L6.8,-14.6 L13.6,-20.4 L10.8,-6.6 C4,-9 -4,-9 -10.8,-6.6 Z"),
            new(Cloth.Suit, "M-13.6,-22.4 A2,2 0 0 1 -13.6,-18.4 A2,2 0 0 1 -13.6,-22.4 Z M13.6,-22.4 A2,2 0 0 1 13.6,-18.4 A2,2 0 0 1 13.6,-22.4 Z M0,-25.8 A2.3,2.3 0 0 1 0,-21.2 A2.3,2.3 0 0 1 0,-25.8 Z"),
            new(Cloth.Robe, "M-11.2,-9.8 C-4,-12.4 4,-12.4 11.2,-9.8 L10.8,-6.6 C4,-9 -4,-9 -10.8,-6.6 Z"),
        ]);

    private static readonly SKColor gold = new(0xFFF2B84B), white = new(0xFFFFFDF8);
    private static readonly SKColor pale = new(0xFFF8DCC6), light = new(0xFFF2C9A5), olive = new(0xFFDDA677), brown = new(0xFFB57A4E), dark = new(0xFF87553A);
    private static readonly SKColor black = new(0xFF2B2426), umber = new(0xFF5B3A29), chestnut = new(0xFF8A4B2A), ginger = new(0xFFC9622A), blond = new(0xFFE3AE45), silver = new(0xFFBFC6CF);

    private static readonly Family clubs = new(
        new(brown, Hairstyle.Bob, black), new(olive, Hairstyle.Long, umber), new(light, Hairstyle.Short, umber) { Beard = true });
    private static readonly Family diamonds = new(
        new(pale, Hairstyle.Bob, ginger), new(dark, Hairstyle.Long, black), new(olive, Hairstyle.Short, black) { Beard = true });
    private static readonly Family hearts = new(
        new(light, Hairstyle.Bob, blond), new(pale, Hairstyle.Long, chestnut), new(pale, Hairstyle.Short, silver) { Beard = true });
    private static readonly Family spades = new(
        new(light, Hairstyle.Bob, umber), new(pale, Hairstyle.Long, black), new(dark, Hairstyle.Short, black) { Beard = true });

    /// <summary>Two halves in a frame, the one upside down, parted by a slanting ribbon.</summary>
    public static void DrawFramed(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        const string frame = "M29,16 L71,16 A6,6 0 0 1 77,22 L77,118 A6,6 0 0 1 71,124 L29,124 A6,6 0 0 1 23,118 L23,22 A6,6 0 0 1 29,16 Z";
        const string upperHalf = "M22,0 L78,0 L78,64 L22,76 Z";
        const string ribbon = "M20,76.4 L80,63.6";

        void Half()
        {
            using var before = new SKAutoCanvasRestore(canvas);
            canvas.ClipPath(Pencil.Outline(upperHalf), antialias: true);
            canvas.Translate(50, 43);
            canvas.Scale(0.94f);
            DrawFigure(canvas, suit, face, colours);
        }

        using (new SKAutoCanvasRestore(canvas))
        {
            canvas.ClipPath(Pencil.Outline(frame), antialias: true);
            canvas.DrawColor(colours.Backdrop);
            Half();
            CardFaces.TurnRound(canvas, Half);
            canvas.Line(ribbon, gold, 4.4f);
            canvas.Line(ribbon, colours.Lining, 1.4f);
        }

        canvas.Line(frame, colours.Ink, 0.9f);
    }

    /// <summary>One large figure that rises from the card's lower edge.</summary>
    public static void DrawLarge(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.ClipPath(Pencil.Outline("M0,0 L100,0 L100,132 A8,8 0 0 1 92,140 L8,140 A8,8 0 0 1 0,132 Z"), antialias: true);
        canvas.Translate(56, 94);
        canvas.Scale(1.34f);
        DrawFigure(canvas, suit, face, colours);
    }

    private static void DrawFigure(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        var family = FamilyOf(suit);
        var (dress, portrait) = face switch
        {
            CardFace.Jack => (jack, family.Jack),
            CardFace.Queen => (queen, family.Queen),
            _ => (king, family.King),
        };

        portrait.DrawBehind(canvas);
        Draw(dress.Body);
        portrait.Draw(canvas);
        Draw(dress.Head);

        const float sceptre = 21.2f;
        canvas.DrawLine(sceptre, -6, sceptre, 60, Pencil.Line(gold, 1.8f));
        SuitShapes.Draw(canvas, suit, new(sceptre, -10.5f), 11, colours.Ink);
        canvas.DrawCircle(sceptre, 21, 3.6f, Pencil.Fill(portrait.Skin));

        void Draw(Part[] parts)
        {
            foreach (var part in parts)
                canvas.Fill(part.Outline, part.Cloth switch
                {
                    Cloth.Robe => colours.Robe,
                    Cloth.Lining => colours.Lining,
                    Cloth.Gold => gold,
                    Cloth.White => white,
                    _ => colours.Ink,
                });
        }
    }

    private static Family FamilyOf(CardSuit suit) => suit switch
    {
        CardSuit.Clubs => clubs,
        CardSuit.Diamonds => diamonds,
        CardSuit.Hearts => hearts,
        _ => spades,
    };
}
