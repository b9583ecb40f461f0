using System.Collections.Concurrent;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The app's art, ready for a <see cref="Sprite"/>. Each piece is drawn once, however many sprites show it.</summary>
public static class Artworks
{
    private static readonly ConcurrentDictionary<object, Artwork> Made = new();

    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    /// <summary>The dark background of all pages without a card table.</summary>
    public static Artwork Night { get; } = new(TableCloths.DrawNight) { Still = true };

    /// <summary>A white band along the upper edge of a card, to be tinted.</summary>
    public static Artwork Band { get; } = new(CardFaces.DrawBand);

    /// <summary>A table that fills the window.</summary>
    public static Artwork Of(TableCloth cloth) => Made.GetOrAdd(cloth, _ => Table((canvas, box) => TableCloths.Draw(canvas, box, cloth)));

    /// <summary>A suit that is inlaid in the cloth.</summary>
    public static Artwork EmblemOf(CardSuit suit) => Made.GetOrAdd(
        suit, _ => new Artwork((canvas, box) => TableFrame.DrawEmblem(canvas, box, suit)));

    /// <summary>A suit that fills its box.</summary>
    public static Artwork Of(CardSuit suit, SKColor colour) => Made.GetOrAdd(
        (suit, colour), _ => new Artwork((canvas, box) => SuitShapes.Draw(canvas, suit, new(box.MidX, box.MidY), box.Height, colour)));

    public static Artwork Of(Avatar avatar) => Made.GetOrAdd(
        avatar, _ => new Artwork((canvas, box) => Avatars.Draw(canvas, box, avatar)));

    /// <summary>A card's face. Its halo is part of the picture, which costs less than two pictures.</summary>
    public static Artwork Of(CardSuit suit, CardFace face, CardFaceSet set, CardHalo? halo = null) => Made.GetOrAdd(
        (suit, face, set, halo), _ => Card(halo, (canvas, box) => CardFaces.Draw(canvas, box, suit, face, set)));

    /// <summary>A card's face for when another card covers all but its upper edge.</summary>
    public static Artwork Covered(CardSuit suit, CardFace face, CardFaceSet set, CardHalo? halo = null) => Made.GetOrAdd(
        (nameof(Covered), suit, face, set, halo), _ => Card(halo, (canvas, box) => CardFaces.DrawCovered(canvas, box, suit, face, set)));

    public static Artwork Of(CardBack back, CardHalo? halo = null) => Made.GetOrAdd(
        (back, halo), _ => Card(halo, (canvas, box) => CardBacks.Draw(canvas, box, back)));

    /// <summary>A card's back for when another card covers all but its upper edge.</summary>
    public static Artwork Covered(CardBack back, CardHalo? halo = null) => Made.GetOrAdd(
        (nameof(Covered), back, halo), _ => Card(halo, (canvas, box) => CardBacks.DrawCovered(canvas, box, back)));

    /// <summary>
    /// A card, or another small picture, from a file. The file is unpacked anew for each size that is drawn, because
    /// a packed deck takes a hundredth of the memory.
    /// </summary>
    public static Artwork Of(byte[] file, CardHalo? halo = null) => Made.GetOrAdd(
        (file, halo), _ => Card(halo, (canvas, box) => Draw(canvas, box, file)));

    /// <summary>A table whose cloth comes from a picture file.</summary>
    public static Artwork TableOf(byte[] file) => Made.GetOrAdd(file, _ => Table((canvas, box) => Draw(canvas, box, file)));

    /// <summary>Fills the box with the picture, and cuts off what doesn't fit.</summary>
    private static void Draw(SKCanvas canvas, SKRect box, byte[] file)
    {
        using var picture = Picture.Decode(file) ?? throw new ArgumentException("Only files that are known to be pictures can be drawn.");
        var part = SKRect.Create(picture.Width, picture.Height).AspectFit(box.Size);
        canvas.DrawImage(picture.Image, part, box, Smooth);
    }

    /// <summary>A table for the window. Every cloth gets the same frame and the same lamp.</summary>
    private static Artwork Table(Action<SKCanvas, SKRect> drawCloth) => new((canvas, box) =>
    {
        drawCloth(canvas, box);
        TableFrame.Draw(canvas, box);
    })
    {
        Still = true,
    };

    private static Artwork Card(CardHalo? halo, Action<SKCanvas, SKRect> draw) => new(
        (canvas, box) =>
        {
            halo?.Draw(canvas, box);
            draw(canvas, box);
        },
        box => halo?.Bounds(box) ?? box);
}
