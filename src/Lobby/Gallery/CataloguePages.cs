using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The pictures of each game that the service hands out. tools/catalogue draws them into its files.</summary>
internal sealed class CataloguePages : IGalleryPages
{
    private const float CardShape = 1.4f;

    private static readonly Poster[] Posters =
    [
        new("spades", "Spades", 1, "S1 SK SQ S10 S7 H1 D13"),
        new("hearts", "Hearts", 2, "H1 HK S12 H10 H7 H4 H2"),
        new("euchre", "Euchre", 0, "D11 H11 D1 DK DQ D10 D9"),
        new("gin_rummy", "Gin Rummy", 3, "C5 C6 C7 D9 H9 S9 S1"),
        new("solitaire", "Solitaire", 5, "SK HQ C11 D10 S9 H8 C7"),
    ];

    public IEnumerable<GalleryPage> Pages => Posters.SelectMany(poster => new GalleryPage[]
    {
        // As the catalogue draws it by itself until the picture has come.
        new($"catalogue/{poster.Game}-catalog", root =>
        {
            var table = Tables.All.First(table => table.Game.Code.Equals(poster.Game, StringComparison.OrdinalIgnoreCase));
            var card = GamePoster.Make(table.Look, radius: 0).Centred();
            card.Scale = new(root.Width / GamePoster.Size.X);
            card.Parent = root;
        }),
        new($"catalogue/{poster.Game}-banner", root =>
        {
            Lay(root, poster);
            Fan(root, poster.Hand, width: 0.145f, turn: 8, lift: 0.06f);
        }),
        new($"catalogue/{poster.Game}-title", root =>
        {
            Lay(root, poster);
            Name(root, poster);
        }),
        new($"catalogue/{poster.Game}-video", root =>
        {
            Lay(root, poster);
            Fan(root, poster.Hand[..5], width: 0.2f, turn: 10, lift: 0.06f);
        }),
    });

    private static void Lay(SceneObject root, Poster poster) =>
        new SceneObject("table", root).Fill().Add<Sprite>().Artwork = Artworks.Of(TableCloths.All[poster.Cloth]);

    /// <param name="root">The page.</param>
    /// <param name="cards">From the left.</param>
    /// <param name="width">Of a card, as a part of the page's.</param>
    /// <param name="turn">From one card to the next, in degrees.</param>
    /// <param name="lift">From the middle, as a part of the page's height.</param>
    private static void Fan(SceneObject root, (CardSuit Suit, CardFace Face)[] cards, float width, float turn, float lift)
    {
        var size = new Vector2(1, CardShape) * width * root.Width;
        // All cards are held at one point below them.
        var reach = size.Y * 1.9f;
        for (var i = 0; i < cards.Length; i++)
        {
            var angle = (i - ((cards.Length - 1) / 2f)) * turn;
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

    private static void Name(SceneObject root, Poster poster)
    {
        var size = 0.14f * root.Width;
        var name = Label(TextStyle.Page with { Size = size }).OnOneLine().Centred();
        name.Text = poster.Title;
        name.Object.Parent = root;
        name.Object.Size = new(root.Width, 2 * size);
    }

    /// <param name="Game">As in the names of the files.</param>
    /// <param name="Title">As people call it.</param>
    /// <param name="Cloth">Its place among the table cloths.</param>
    /// <param name="Cards">The suit's letter, and the face or its number.</param>
    private sealed record Poster(string Game, string Title, int Cloth, string Cards)
    {
        public (CardSuit Suit, CardFace Face)[] Hand { get; } =
            [.. Cards.Split(' ').Select(card => (SuitOf(card[0]), FaceOf(card[1..])))];

        private static CardSuit SuitOf(char letter) => (CardSuit)(1 + "CDHS".IndexOf(letter));

        private static CardFace FaceOf(string face) =>
            face switch { "K" => CardFace.King, "Q" => CardFace.Queen, _ => (CardFace)int.Parse(face, null) };
    }
}
