using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The pictures of each game that the service hands out. tools/catalogue draws them into its files, beside one of the table.</summary>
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
        new($"{Name(table)}-title", root =>
        {
            Lay(root, table.Look);
            Write(root, $"game.{table.Game.Code}.title");
        }),
        new($"{Name(table)}-video", root =>
        {
            Lay(root, table.Look);
            Fan(root, [.. table.Look.Hand.Take(5)], width: 0.2f, turn: 10, lift: 0.06f);
        }),
    });

    private static string Name(TableDefinition table) => $"catalogue/{table.Game.Code.ToLowerInvariant()}";

    private static void Lay(SceneObject root, GameLook look) =>
        new SceneObject("ground", root).Fill().Add(new Box { Fill = Fill.Downward(look.Top, look.Bottom) });

    /// <param name="root">The page.</param>
    /// <param name="cards">The cards from the left to the right.</param>
    /// <param name="width">The width of a card, as a part of the page's width.</param>
    /// <param name="turn">The angle from one card to the next, in degrees.</param>
    /// <param name="lift">The height above the middle, as a part of the page's height.</param>
    private static void Fan(SceneObject root, IReadOnlyList<CardSuitFaceData> cards, float width, float turn, float lift)
    {
        var size = new Vector2(1, CardShape) * width * root.Width;
        // The cards turn around one point below them.
        var reach = size.Y * 1.9f;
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
            card.Add<Sprite>().Artwork = Artworks.Of(cards[i].Suit, cards[i].Face, CardFaceSet.Classic, CardHalo.Shadow);
        }
    }

    private static void Write(SceneObject root, string key)
    {
        var size = 0.14f * root.Width;
        var name = Label(TextStyle.Page with { Size = size }, key).OnOneLine().Centred();
        name.Object.Parent = root;
        name.Object.Size = new(root.Width, 2 * size);
    }
}
