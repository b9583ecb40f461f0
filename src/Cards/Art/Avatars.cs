/*
 * Defines the players' pictures as data and draws them with one routine. An Avatar joins two
 * colours, a Collar and a Portrait; Avatars.All lists the ready-made ones, and Avatars.Draw paints
 * any of them in layers from back to front. The outlines here share one coordinate system, 46
 * units across with its origin in the middle of the circle and Y pointing down, so they fit each
 * other at whatever size the box has.
 */
using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>A face in a circle, which stands for a player at the table.</summary>
public sealed record Avatar(string Name, SKColor Background, SKColor Clothes, Collar Collar, Portrait Portrait);

/// <summary>The neckline of an avatar's clothes, drawn a little darker than they are.</summary>
public sealed record Collar(string Outline)
{
    /// <summary>
    /// Two curves between the same sides make a crescent. Its lower edge reaches about 18 in the
    /// middle and its upper edge 16, which leaves a band about 2 wide.
    /// </summary>
    public static readonly Collar Round = new("M-6.4,13.4 C-5,19.6 5,19.6 6.4,13.4 L4.2,13 C3.4,17 -3.4,17 -4.2,13 Z");
    /// <summary>
    /// Two separate flaps, mirrored about X = 0, that meet in the point (0, 18.6).
    /// </summary>
    public static readonly Collar Shirt = new("M-4.4,12.6 L0,18.6 L-5.4,22.4 L-8,14 Z M4.4,12.6 L0,18.6 L5.4,22.4 L8,14 Z");
    /// <summary>
    /// Like the round collar but wider and deeper: it spans 22 units and hangs down to about 21.5.
    /// </summary>
    public static readonly Collar Hood = new(
        "M-11,15.6 C-8,11.8 -5,12 -4.2,13 C-3,18.4 3,18.4 4.2,13 C5,12 8,11.8 11,15.6 C8,23.4 -8,23.4 -11,15.6 Z");
    /// <summary>
    /// Starts at 11.4, above the clothes' upper edge at 12.6, so it stands up from them.
    /// </summary>
    public static readonly Collar Roll = new("M-5.4,11.4 C-3,13.4 3,13.4 5.4,11.4 L5.8,16 C3,18 -3,18 -5.8,16 Z");
}

public static class Avatars
{
    /// <summary>
    /// Half the width of the drawing. The clipping outline in Draw repeats this 23 as text, and the
    /// clothes and collars are sized to suit it, so changing the constant alone would pull them
    /// apart.
    /// </summary>
    private const float Radius = 23;

    /// <summary>
    /// The gallery shows these in this order, eight in a row, so the 24 entries fill three rows.
    /// The third value of a portrait is usually one of the hair tones; entries with a headscarf or
    /// a woolly hat give a colour of their own there instead.
    /// </summary>
    public static readonly IReadOnlyList<Avatar> All =
    [
        new("rowan", new(0xFF2F9E77), new(0xFF8FD9BC), Collar.Round,
            new(SkinTone.Light, Hairstyle.Short, HairTone.Umber)),
        new("marlowe", new(0xFF6B4BB8), new(0xFFB9A2EE), Collar.Shirt,
            new(SkinTone.Pale, Hairstyle.Bob, HairTone.Chestnut)),
        new("odette", new(0xFF2C7DA8), new(0xFFF2B84B), Collar.Roll,
            new(SkinTone.Dark, Hairstyle.Cloud, HairTone.Black)),
        new("ingrid", new(0xFFC2691C), new(0xFFFBE3BF), Collar.Round,
            new(SkinTone.Pale, Hairstyle.Plaits, HairTone.Blond)),
        new("tariq", new(0xFF1F6F78), new(0xFFF3EEE2), Collar.Shirt,
            new(SkinTone.Olive, Hairstyle.Quiff, HairTone.Black) { Beard = true }),
        new("amina", new(0xFFD98B9B), new(0xFF7A3550), Collar.Round,
            new(SkinTone.Brown, Hairstyle.Headscarf, new(0xFFA8446A))),
        new("walter", new(0xFF4A6FA5), new(0xFF23395B), Collar.Shirt,
            new(SkinTone.Light, Hairstyle.None, HairTone.Grey) { Moustache = true, Glasses = new(0xFF2A2F3A) }),
        new("mei", new(0xFFE36A5C), new(0xFFFFE1D6), Collar.Hood,
            new(SkinTone.Light, Hairstyle.Bun, HairTone.Black) { Glasses = new(0xFF8C2F39) }),
        new("kofi", new(0xFFE0A92E), new(0xFF2F7D5B), Collar.Round,
            new(SkinTone.Deep, Hairstyle.Curls, HairTone.Black)),
        new("fergus", new(0xFF3B7A4B), new(0xFF1F4330), Collar.Roll,
            new(SkinTone.Pale, Hairstyle.Woolhat, new(0xFFE0574B))),
        new("lucia", new(0xFF8E3B63), new(0xFFF4B6A6), Collar.Round,
            new(SkinTone.Light, Hairstyle.Long, HairTone.Ginger)),
        new("agnes", new(0xFF5C7F8C), new(0xFFC9546B), Collar.Shirt,
            new(SkinTone.Pale, Hairstyle.Curls, HairTone.Silver) { Glasses = new(0xFF3C5A78) }),
        new("diego", new(0xFFB8493D), new(0xFFF6D9A8), Collar.Shirt,
            new(SkinTone.Olive, Hairstyle.Short, HairTone.Black) { Moustache = true }),
        new("priya", new(0xFF257A6B), new(0xFFF29C50), Collar.Round,
            new(SkinTone.Brown, Hairstyle.Long, HairTone.Black)),
        new("otto", new(0xFF7D8F3A), new(0xFF39471B), Collar.Hood,
            new(SkinTone.Light, Hairstyle.Quiff, HairTone.Ginger) { Beard = true, Glasses = new(0xFF33291F) }),
        new("zuri", new(0xFF5A5FC4), new(0xFFF7C6D0), Collar.Roll,
            new(SkinTone.Deep, Hairstyle.Bun, HairTone.Black)),
        new("saoirse", new(0xFF2F6F9F), new(0xFFDDF0E4), Collar.Hood,
            new(SkinTone.Pale, Hairstyle.Plaits, HairTone.Ginger)),
        new("malik", new(0xFFE6C687), new(0xFFE9EEF4), Collar.Round,
            new(SkinTone.Dark, Hairstyle.None, HairTone.Black) { Beard = true }),
        new("yuki", new(0xFF9A7FD1), new(0xFF3A2D63), Collar.Shirt,
            new(SkinTone.Light, Hairstyle.Bob, HairTone.Black)),
        new("henrik", new(0xFF3F8FB5), new(0xFFE8B64A), Collar.Roll,
            new(SkinTone.Pale, Hairstyle.Short, HairTone.Blond) { Beard = true }),
        new("salma", new(0xFF4C8C5A), new(0xFFEADFC8), Collar.Shirt,
            new(SkinTone.Olive, Hairstyle.Headscarf, new(0xFF2F5D7C)) { Glasses = new(0xFF4A3328) }),
        new("noah", new(0xFFD9803F), new(0xFF2A5B7D), Collar.Hood,
            new(SkinTone.Brown, Hairstyle.Woolhat, new(0xFF2F9E77))),
        new("greta", new(0xFFA8395A), new(0xFFF3D7E0), Collar.Roll,
            new(SkinTone.Light, Hairstyle.Bun, HairTone.Silver) { Glasses = new(0xFF5B4A8A) }),
        new("joaquin", new(0xFF3D4F7C), new(0xFFE1694F), Collar.Round,
            new(SkinTone.Olive, Hairstyle.Curls, HairTone.Chestnut)),
    ];

    /// <summary>Draws the avatar as a circle that fills the square box. The ring around it is drawn by the seat.</summary>
    public static void Draw(SKCanvas canvas, SKRect box, Avatar avatar)
    {
        using var before = canvas.Within(box, 2 * Radius, 2 * Radius);
        // Moves the origin from the box's corner to its middle, which the outlines are measured
        // from.
        canvas.Translate(Radius, Radius);
        canvas.DrawCircle(0, 0, Radius, Pencil.Fill(avatar.Background));
        // The same circle as the background, so that shoulders and hair end at its edge. The
        // clothes need this: they reach down to 30, while the circle ends at 23.
        canvas.ClipPath(Pencil.Outline("M0,-23 A23,23 0 0 1 0,23 A23,23 0 0 1 0,-23 Z"), antialias: true);
        // Lowers the figure a little within the circle. It has to follow the clip, which would
        // otherwise move down too and no longer match the background.
        canvas.Translate(0, 1.5f);
        // The portrait is drawn in two passes with the clothes in between: what this pass paints
        // is covered by the clothes and collar, while the later Draw paints over them.
        avatar.Portrait.DrawBehind(canvas);
        canvas.Fill("M-21,30 C-21,16.6 -13,13.2 -5,12.6 L5,12.6 C13,13.2 21,16.6 21,30 Z", avatar.Clothes);
        // The collar's shade is derived from the clothes, so a new avatar needs no colour for it.
        canvas.Fill(avatar.Collar.Outline, Portrait.Shade(avatar.Clothes, 0.84f));
        avatar.Portrait.Draw(canvas);
    }
}
