using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Some cards as somebody holds them, for whoever comes in or goes.</summary>
internal static class HandOfCards
{
    /// <summary>From one card to the next, in degrees.</summary>
    private const float Turn = 9;

    /// <summary>All cards are held at one point so far below them.</summary>
    private const float Reach = 400;

    private static readonly (CardSuit Suit, CardFace Face)[] Hand =
        [(CardSuit.Clubs, CardFace.Ten), (CardSuit.Hearts, CardFace.Queen), (CardSuit.Spades, CardFace.Ace), (CardSuit.Diamonds, CardFace.King)];

    /// <param name="width">Of the place in whose middle they are.</param>
    public static SceneObject Make(float width)
    {
        var place = new SceneObject("cards") { Size = new(width, 190) };
        for (var i = 0; i < Hand.Length; i++)
        {
            var angle = (i - ((Hand.Length - 1) / 2f)) * Turn;
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            var card = new SceneObject("card", place) { Size = new(110, 154), Rotation = -angle, Offset = new Vector2(sin, cos - 1) * Reach };
            card.Add(new Sprite { Artwork = Artworks.Of(Hand[i].Suit, Hand[i].Face, CardFaceSet.Classic, CardHalo.Shadow) });
        }
        return place;
    }
}
