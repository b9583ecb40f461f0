/*
 * Draws cards, backs, avatars and table cloths into bitmaps in memory and looks at the pixels.
 * AssertAllDiffer turns each picture of a collection into a string by way of Pixels and fails as
 * soon as two strings are equal. The test of the box reads single pixels of one larger bitmap
 * instead.
 */
using SkiaSharp;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Cards.Tests.Art;

public class ArtTests
{
    private static readonly (CardSuit Suit, CardFace Face)[] Deck =
    [
        .. from suit in Enumerable.Range(1, 4) from face in Enumerable.Range(1, 13) select ((CardSuit)suit, (CardFace)face),
    ];

    [Fact]
    public void Every_picture_shows_something_of_its_own()
    {
        foreach (var set in CardFaceSet.All)
            AssertAllDiffer(Deck, card => $"{card}", (canvas, box, card) => CardFaces.Draw(canvas, box, card.Suit, card.Face, set));

        AssertAllDiffer(CardBacks.All, back => back.Name, CardBacks.Draw);
        AssertAllDiffer(Avatars.All, avatar => avatar.Name, Avatars.Draw);
        AssertAllDiffer(TableCloths.All, cloth => cloth.Name, TableCloths.Draw);
    }

    [Fact]
    public void A_card_keeps_to_its_box_and_shows_its_index_in_the_corner()
    {
        using var bitmap = new SKBitmap(140, 190);
        using (var canvas = new SKCanvas(bitmap))
            CardFaces.Draw(canvas, SKRect.Create(8, 8, 124, 174), CardSuit.Hearts, CardFace.King, CardFaceSet.Classic);

        Assert.All(Enumerable.Range(0, 140), x => Assert.Equal(0, bitmap.GetPixel(x, 6).Alpha + bitmap.GetPixel(x, 183).Alpha));
        Assert.All(Enumerable.Range(0, 190), y => Assert.Equal(0, bitmap.GetPixel(6, y).Alpha + bitmap.GetPixel(133, y).Alpha));

        var corner = from x in Enumerable.Range(10, 22) from y in Enumerable.Range(14, 26) select bitmap.GetPixel(x, y);
        Assert.Contains(CardFaceSet.Classic.Hearts.Ink, corner);
    }

    private static void AssertAllDiffer<T>(IEnumerable<T> all, Func<T, string> name, Action<SKCanvas, SKRect, T> draw)
    {
        // The empty picture counts as seen from the beginning, so one that draws nothing fails as
        // looking like "nothing".
        var seen = new Dictionary<string, string> { [Pixels((_, _) => { })] = "nothing" };

        foreach (var one in all)
        {
            var pixels = Pixels((canvas, box) => draw(canvas, box, one));
            Assert.False(seen.TryGetValue(pixels, out var other), $"{name(one)} looks like {other}.");
            seen[pixels] = name(one);
        }
    }

    private static string Pixels(Action<SKCanvas, SKRect> draw)
    {
        using var bitmap = new SKBitmap(50, 70);
        using (var canvas = new SKCanvas(bitmap))
            draw(canvas, new SKRect(0, 0, 50, 70));

        // The inner using has disposed of the canvas by now, so its drawing is finished before the
        // bytes are read.
        return Convert.ToBase64String(bitmap.Bytes);
    }
}
