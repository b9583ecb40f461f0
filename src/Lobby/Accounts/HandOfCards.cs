using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Four cards in a fan, which decorate the first page and the goodbye.</summary>
internal static class HandOfCards
{
    private static readonly (CardSuit Suit, CardFace Face)[] Hand =
        [(CardSuit.Clubs, CardFace.Ten), (CardSuit.Hearts, CardFace.Queen), (CardSuit.Spades, CardFace.Ace), (CardSuit.Diamonds, CardFace.King)];

    /// <param name="width">The width of the element in whose middle the cards lie.</param>
    public static SceneObject Make(float width)
    {
        var place = new SceneObject("cards") { Size = new(width, 190) };
        foreach (var (suit, face) in Hand)
        {
            new SceneObject("card", place) { Size = new(110, 154) }
                .Add(new Sprite { Artwork = Artworks.Of(suit, face, CardFaceSet.Classic, CardHalo.Shadow) });
        }
        return place.Add(new PileLayout { Radius = 400, SpaceBetweenCards = 9 });
    }
}
