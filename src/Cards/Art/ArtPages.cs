/*
 * Builds gallery pages for checking the app's card art by eye: face sets, backs, avatars, cloths,
 * and turned or scaled cards. Each page pairs a name with a function that fills the root object it
 * is given. That function lays a cloth with Lay and, except on the cloth pages, places pictures
 * with Show at offsets from the middle. The pictures come from the cache in Artworks, so equal
 * requests share one Artwork.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Gallery;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The art as it is shown on the table.</summary>
internal sealed class ArtPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        .. CardFaceSet.All.Select(set => new GalleryPage($"cards/faces-{set.Name}", root => ShowFaces(root, set))),
        new("cards/backs", root => ShowInRows(root, new(180, 252), 4, CardBacks.All.Select(back => Artworks.Of(back, CardHalo.Shadow)))),
        new("cards/turned", ShowTurned),
        new("cards/avatars", root => ShowInRows(root, new(78), 8, Avatars.All.Select(Artworks.Of))),
        .. TableCloths.All.Select(cloth => new GalleryPage($"cards/table-{cloth.Name}", root => Lay(root, cloth))),
    ];

    private static void ShowFaces(SceneObject root, CardFaceSet set)
    {
        Lay(root, TableCloths.All[0]);
        for (var suit = CardSuit.Clubs; suit <= CardSuit.Spades; suit++)
        {
            // The seven takes the middle column, which puts the ace at -576 and the king at 576.
            // Steps of 96 by 136 leave gaps of 8 and 13 between the cards.
            for (var face = CardFace.Ace; face <= CardFace.King; face++)
                Show(root, Artworks.Of(suit, face, set, CardHalo.Shadow), new(88, 123), new(((int)face - 7) * 96, (2.5f - (int)suit) * 136));
        }
    }

    private static void ShowInRows(SceneObject root, Vector2 size, int perRow, IEnumerable<Artwork> artworks)
    {
        Lay(root, TableCloths.All[0]);
        var rows = artworks.Chunk(perRow).ToArray();
        for (var row = 0; row < rows.Length; row++)
        {
            for (var i = 0; i < rows[row].Length; i++)
            {
                // Seven backs in rows of four give columns -1.5 to 1.5 and rows 0.5 and -0.5, so
                // with cells of 204 by 276 the first lies at (-306, 138). Counting from perRow,
                // not from the row's own length, keeps a short last row aligned on the left.
                var steps = new Vector2(i - ((perRow - 1) / 2f), ((rows.Length - 1) / 2f) - row);
                Show(root, rows[row][i], size, steps * (size + new Vector2(24)));
            }
        }
    }

    /// <summary>Cards at every angle and in several sizes: none may look ragged or blurred.</summary>
    private static void ShowTurned(SceneObject root)
    {
        Lay(root, TableCloths.All[0]);
        // Over the nine columns the queen turns from 0 to 90, the back from 0 to -90, and the ten
        // grows from 0.4 to 1.2 of its size.
        for (var i = 0; i < 9; i++)
        {
            var place = new Vector2((i - 4) * 135, 0);
            Show(root, Artworks.Of(CardSuit.Hearts, CardFace.Queen, CardFaceSet.Classic, CardHalo.Glow), new(84, 118), place + new Vector2(0, 200))
                .Rotation = i * 11.25f;
            Show(root, Artworks.Of(CardBacks.All[0], CardHalo.Shadow), new(84, 118), place).Rotation = i * -11.25f;
            Show(
                root, Artworks.Of(CardSuit.Spades, CardFace.Ten, CardFaceSet.Classic, CardHalo.HighShadow), new(84, 118), place - new Vector2(0, 200))
                .Scale = new(0.4f + (i * 0.1f));
        }
    }

    private static void Lay(SceneObject root, TableCloth cloth) =>
        new SceneObject("table", root).Fill().Add<Sprite>().Artwork = Artworks.Of(cloth);

    /// <summary>
    /// Returns the object so that ShowTurned can still turn or scale it.
    /// </summary>
    private static SceneObject Show(SceneObject root, Artwork artwork, Vector2 size, Vector2 fromMiddle)
    {
        var shown = new SceneObject("art", root) { Size = size, Offset = fromMiddle };
        shown.Add<Sprite>().Artwork = artwork;
        return shown;
    }
}
