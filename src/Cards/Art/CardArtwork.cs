using System.Collections.Concurrent;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The art of the card table, ready for a <see cref="Sprite"/>: each is drawn once, however many show it.</summary>
public static class CardArtwork
{
    private static readonly ConcurrentDictionary<object, Artwork> Made = new();

    /// <summary>A face, with what lies around the card in the same picture.</summary>
    public static Artwork Face(CardSuit suit, CardFace face, CardFaceSet set, CardHalo? halo = null) => Made.GetOrAdd(
        (suit, face, set, halo),
        _ => Card(halo, (canvas, box) => CardFaces.Draw(canvas, box, suit, face, set)));

    public static Artwork Back(CardBack back, CardHalo? halo = null) => Made.GetOrAdd(
        (back, halo),
        _ => Card(halo, (canvas, box) => CardBacks.Draw(canvas, box, back)));

    public static Artwork Table(TableCloth cloth) => Made.GetOrAdd(
        cloth,
        _ => new Artwork((canvas, box) => Tables.Draw(canvas, box, cloth)) { Still = true });

    private static Artwork Card(CardHalo? halo, Action<SkiaSharp.SKCanvas, SkiaSharp.SKRect> draw) => new(
        (canvas, box) =>
        {
            halo?.Draw(canvas, box);
            draw(canvas, box);
        },
        box => halo?.Bounds(box) ?? box);
}
