using System.Collections.Concurrent;
using System.Numerics;
using SkiaSharp;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>The poster of a game, with its colours, its suit and two cards.</summary>
public static class GamePoster
{
    public static readonly Vector2 Size = new(224, 432);

    public const float Radius = 20;

    private static readonly Vector2 CardSize = new(104, 146);

    private const float WordsMargin = 16;

    private static readonly ConcurrentDictionary<(CardSuit, float), Artwork> Suits = new();

    /// <summary>Makes a poster with room for texts above and below the cards.</summary>
    public static SceneObject Make(GameLook look, float radius = Radius) => Make(look, radius, above: 64);

    /// <summary>Makes a poster with a text at its lower edge. The cards lie in the middle of the space above.</summary>
    /// <param name="look">The game's colours and cards.</param>
    /// <param name="words">The key of the text.</param>
    public static SceneObject MakeWithWords(GameLook look, string words) => Make(look, radius: 12, above: 30).With(
        Column().At(Align.LowerLeft, WordsMargin, WordsMargin).Width(Size.X - (2 * WordsMargin)).With(
            Label(TextStyle.Strong, words).GrowWidth()));

    /// <param name="above">How far above the middle the cards lie.</param>
    private static SceneObject Make(GameLook look, float radius, float above)
    {
        var poster = new SceneObject("poster") { Size = Size };
        poster.Add(new Box { Fill = Fill.Downward(look.Top, look.Bottom), Radius = radius });
        return poster.With(
            new SceneObject("suit").Filling().Add(new Sprite { Artwork = Suit(look.Right.Suit, radius) }),
            Card(look.Left, -8, new(-36, above + 2)),
            Card(look.Right, 8, new(34, above - 2)));
    }

    /// <summary>A large, faint suit in the background.</summary>
    private static Artwork Suit(CardSuit suit, float radius) => Suits.GetOrAdd((suit, radius), _ => new Artwork((canvas, box) =>
    {
        using var edge = new SKRoundRect(box, radius);
        canvas.ClipRoundRect(edge, antialias: true);
        SuitShapes.Draw(canvas, suit, new SKPoint(box.Right - 40, box.Top + 150), 270, new SKColor(255, 255, 255, 18));
    })
    {
        Still = true,
    });

    private static SceneObject Card(CardSuitFaceData card, float turn, Vector2 place)
    {
        var part = new SceneObject("card") { Size = CardSize, Rotation = -turn, Offset = place };
        part.Add(new Sprite { Artwork = Artworks.Of(card.Suit, card.Face, CardFaceSet.Classic, CardHalo.Shadow) });
        return part;
    }
}
