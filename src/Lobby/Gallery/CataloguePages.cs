using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The pictures of each game that the service hands out. tools/catalogue draws them into its files.</summary>
internal sealed class CataloguePages : IGalleryPages
{
    private const float CardShape = 1.4f;

    public IEnumerable<GalleryPage> Pages => Tables.All.SelectMany(table => new GalleryPage[]
    {
        // The catalogue draws the same picture itself until this one has been loaded.
        new($"{Name(table)}-catalog", root =>
        {
            var card = GamePoster.Make(table.Look, radius: 0).Centred();
            card.Scale = new(root.Width / GamePoster.Size.X);
            card.Parent = root;
        }),
        new($"{Name(table)}-banner", root =>
        {
            new SceneObject("cloth", root).Fill().Add(new Sprite { Artwork = Artworks.Of(TableCloths.All[0]) });
            // A shallow arc from edge to edge.
            Fan(root, table.Look.Hand.Select(Face), width: 0.145f, turn: 4.2f, reach: 7, lift: 0.04f);
        }),
        new($"{Name(table)}-title", root =>
        {
            Lay(root, table.Look);
            AddSuits(root, table.Look.Right.Suit);
        }),
        new($"{Name(table)}-video", root =>
        {
            Lay(root, table.Look);
            // All but one card are still covered.
            Fan(
                root, Enumerable.Repeat(Artworks.Of(CardBacks.All[0], CardHalo.Shadow), 4).Append(Face(table.Look.Left)),
                width: 0.18f, turn: 12, reach: 1.7f, lift: 0.02f);
        }),
    });

    private static string Name(TableDefinition table) => $"catalogue/{table.Game.Code.ToLowerInvariant()}";

    private static Artwork Face(CardSuitFaceData card) => Artworks.Of(card.Suit, card.Face, CardFaceSet.Classic, CardHalo.Shadow);

    private static void Lay(SceneObject root, GameLook look) =>
        new SceneObject("ground", root).Fill().Add(new Box { Fill = Fill.Downward(look.Top, look.Bottom) });

    /// <param name="root">The page.</param>
    /// <param name="pictures">The cards from the left to the right.</param>
    /// <param name="width">The width of a card, as a part of the page's width.</param>
    /// <param name="turn">The angle from one card to the next, in degrees.</param>
    /// <param name="reach">How far below the cards the point lies around which they turn, in heights of a card.</param>
    /// <param name="lift">The height above the middle, as a part of the page's height.</param>
    private static void Fan(SceneObject root, IEnumerable<Artwork> pictures, float width, float turn, float reach, float lift = 0)
    {
        var cards = pictures.ToList();
        var size = new Vector2(1, CardShape) * width * root.Width;
        reach *= size.Y;
        for (var i = 0; i < cards.Count; i++)
        {
            var angle = (i - ((cards.Count - 1) / 2f)) * turn;
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            var card = new SceneObject("card", root)
            {
                Size = size,
                Offset = new Vector2(sin * reach, ((cos - 1) * reach) + (lift * root.Height)),
                Rotation = -angle,
            };
            card.Add<Sprite>().Artwork = cards[i];
        }
    }

    /// <summary>The four suits, among which that of the game shines.</summary>
    private static void AddSuits(SceneObject root, CardSuit own)
    {
        var size = 0.5f * root.Height;
        var suits = new[] { CardSuit.Spades, CardSuit.Hearts, CardSuit.Clubs, CardSuit.Diamonds };
        Row(spacing: size * 0.6f).Centred().Parent = root;
        root.Children[^1].With(suits.Select(suit => new SceneObject("suit") { Size = new(size) }.Add(new Sprite
        {
            Artwork = Artworks.Of(suit, SKColors.White.WithAlpha((byte)(suit == own ? 255 : 70))),
        }).Object));
    }
}
