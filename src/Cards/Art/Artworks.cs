using System.Collections.Concurrent;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The app's art, ready for a <see cref="Sprite"/>: each is drawn once, however many show it.</summary>
public static class Artworks
{
    private static readonly ConcurrentDictionary<object, Artwork> Made = new();

    /// <summary>Behind everything that is no card table.</summary>
    public static Artwork Night { get; } = new(TableCloths.DrawNight) { Still = true };

    /// <summary>Nothing but the cloth, the lines on it and the light; it fills the window.</summary>
    public static Artwork Of(TableCloth cloth) => Made.GetOrAdd(
        cloth, _ => new Artwork((canvas, box) => TableCloths.Draw(canvas, box, cloth)) { Still = true });

    public static Artwork Of(Avatar avatar) => Made.GetOrAdd(
        avatar, _ => new Artwork((canvas, box) => Avatars.Draw(canvas, box, avatar)));

    /// <summary>A card's face. The halo that lies around it is part of the picture, which costs less than two.</summary>
    public static Artwork Of(CardSuit suit, CardFace face, CardFaceSet set, CardHalo? halo = null) => Made.GetOrAdd(
        (suit, face, set, halo), _ => Card(halo, (canvas, box) => CardFaces.Draw(canvas, box, suit, face, set)));

    public static Artwork Of(CardBack back, CardHalo? halo = null) => Made.GetOrAdd(
        (back, halo), _ => Card(halo, (canvas, box) => CardBacks.Draw(canvas, box, back)));

    private static Artwork Card(CardHalo? halo, Action<SKCanvas, SKRect> draw) => new(
        (canvas, box) =>
        {
            halo?.Draw(canvas, box);
            draw(canvas, box);
        },
        box => halo?.Bounds(box) ?? box);
}
