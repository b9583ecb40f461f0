using System.Collections.Concurrent;
using System.Numerics;
using SkiaSharp;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Table;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What a game is chosen by: its colours, its suit, and two of its cards. There is room for words above and below them.</summary>
public static class GamePoster
{
    public static readonly Vector2 Size = new(224, 432);

    public const float Radius = 20;

    private static readonly Vector2 CardSize = new(104, 146);

    private static readonly ConcurrentDictionary<(CardSuit, float), Artwork> Suits = new();

    public static SceneObject Make(GameLook look, float radius = Radius)
    {
        var poster = new SceneObject("poster") { Size = Size };
        poster.Add(new Box { Fill = Fill.Downward(look.Top, look.Bottom), Radius = radius });
        return poster.With(
            new SceneObject("suit").Filling().Add(new Sprite { Artwork = Suit(look.Right.Suit, radius) }),
            Card(look.Left, -8, new(-36, 66)),
            Card(look.Right, 8, new(34, 62)));
    }

    /// <summary>Large, and hardly to be seen.</summary>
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
