/*
 * Draws the pictures on jacks, queens and kings, either as two mirrored halves in a frame or as
 * one large figure. Both ways clip the canvas, move and scale it, and then leave the person to
 * DrawFigure, which works around an origin of its own and relies on the caller's clip to cut off
 * what hangs over. The suit picks the Family and the face picks the portrait and dress, while the
 * robe colours come from the caller's SuitColours. Callers pass a canvas that is already scaled to
 * a card of 100 by 140.
 */
using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>Draws jack, queen and king: people with the same friendly heads as the avatars, in robes of their suit.</summary>
internal static class CourtCards
{
    private sealed record Family(Portrait Jack, Portrait Queen, Portrait King);

    private static readonly SKColor Gold = new(0xFFF2B84B), White = new(0xFFFFFDF8);

    /// <summary>
    /// In each family the jack wears a bob, the queen long hair, and the king short hair and a
    /// beard, so rank can be told by the head. The face sets share these people; only their clothes
    /// change colour.
    /// </summary>
    private static readonly Family Clubs = new(
        new(SkinTone.Brown, Hairstyle.Bob, HairTone.Black),
        new(SkinTone.Olive, Hairstyle.Long, HairTone.Umber),
        new(SkinTone.Light, Hairstyle.Short, HairTone.Umber) { Beard = true });

    private static readonly Family Diamonds = new(
        new(SkinTone.Pale, Hairstyle.Bob, HairTone.Ginger),
        new(SkinTone.Dark, Hairstyle.Long, HairTone.Black),
        new(SkinTone.Olive, Hairstyle.Short, HairTone.Black) { Beard = true });

    private static readonly Family Hearts = new(
        new(SkinTone.Light, Hairstyle.Bob, HairTone.Blond),
        new(SkinTone.Pale, Hairstyle.Long, HairTone.Chestnut),
        new(SkinTone.Pale, Hairstyle.Short, HairTone.Silver) { Beard = true });

    private static readonly Family Spades = new(
        new(SkinTone.Light, Hairstyle.Bob, HairTone.Umber),
        new(SkinTone.Pale, Hairstyle.Long, HairTone.Black),
        new(SkinTone.Dark, Hairstyle.Short, HairTone.Black) { Beard = true });

    /// <summary>Draws two halves in a frame, one of them upside down, with a slanting ribbon between them.</summary>
    public static void DrawFramed(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        const string frame = "M29,16 L71,16 A6,6 0 0 1 77,22 L77,118 A6,6 0 0 1 71,124 L29,124 A6,6 0 0 1 23,118 L23,22 A6,6 0 0 1 29,16 Z";
        // The slanting lower edge passes through the card's middle, (50, 70). Turned by 180
        // degrees, its end (22, 76) lands on (78, 64), so the two halves meet without a gap or an
        // overlap.
        const string upperHalf = "M22,0 L78,0 L78,64 L22,76 Z";
        const string ribbon = "M20,76.4 L80,63.6";

        void Half()
        {
            // Undoes the clip and the scale after each half, as Half runs twice on the same
            // canvas.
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
            // Lies along the seam and hides it. Its ends at 20 and 80 are beyond the frame's sides
            // at 23 and 77, so the clip trims them flush.
            canvas.Line(ribbon, Gold, 4.4f);
            canvas.Line(ribbon, colours.Lining, 1.4f);
        }

        // Drawn after the clip is gone, because the clip would cut away the outer half of the
        // line.
        canvas.Line(frame, colours.Ink, 0.9f);
    }

    /// <summary>Draws one large figure that rises from the card's lower edge.</summary>
    public static void DrawLarge(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        // Follows the card's lower corners, rounded by 8 like the paper, so that the robe doesn't
        // spill over them. The upper corners can stay square because the figure stays well below
        // them.
        canvas.ClipPath(Pencil.Outline("M0,0 L100,0 L100,132 A8,8 0 0 1 92,140 L8,140 A8,8 0 0 1 0,132 Z"), antialias: true);
        canvas.Translate(56, 94);
        canvas.Scale(1.34f);
        DrawFigure(canvas, suit, face, colours);
    }

    private static void DrawFigure(SKCanvas canvas, CardSuit suit, CardFace face, SuitColours colours)
    {
        var family = FamilyOf(suit);
        // Anything but a jack or queen becomes a king, so callers must pass only court cards;
        // CardFaces checks for that first.
        var (dress, portrait) = face switch
        {
            CardFace.Jack => (CourtDress.Jack, family.Jack),
            CardFace.Queen => (CourtDress.Queen, family.Queen),
            _ => (CourtDress.King, family.King),
        };

        // The order makes the layers: the body covers what lies behind it, the portrait covers the
        // body, and the headwear covers the portrait.
        portrait.DrawBehind(canvas);
        Draw(dress.Body);
        portrait.Draw(canvas);
        Draw(dress.Head);

        const float sceptre = 21.2f;
        // The shaft runs down to 60 so that it has no visible end: in the large figure that is 94
        // + 60 * 1.34 = 174, far below the card's edge at 140.
        canvas.DrawLine(sceptre, -6, sceptre, 60, Pencil.Line(Gold, 1.8f));
        SuitShapes.Draw(canvas, suit, new(sceptre, -10.5f), 11, colours.Ink);
        // The hand comes last, over the shaft, so that it seems to hold it.
        canvas.DrawCircle(sceptre, 21, 3.6f, Pencil.Fill(portrait.Skin));

        void Draw(DressPart[] parts)
        {
            foreach (var part in parts)
                canvas.Fill(part.Outline, part.Cloth switch
                {
                    Cloth.Robe => colours.Robe,
                    Cloth.Lining => colours.Lining,
                    Cloth.Gold => Gold,
                    Cloth.White => White,
                    _ => colours.Ink,
                });
        }
    }

    private static Family FamilyOf(CardSuit suit) => suit switch
    {
        CardSuit.Clubs => Clubs,
        CardSuit.Diamonds => Diamonds,
        CardSuit.Hearts => Hearts,
        _ => Spades,
    };
}
