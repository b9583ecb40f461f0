/*
 * Lays out a fixed hand of thirteen cards as a fan, in which cards sink and turn further the more
 * they are away from the middle one. Created makes one child for each card, and HeldCard then
 * lifts it under the pointer. Update turns the cards only while Waving is set, around the same
 * angles that Created gave them.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Client;

/// <summary>Thirteen cards held in a fan, as a player holds them.</summary>
internal sealed class HandFan : Component, IUpdated
{
    private const float Step = 60, TurnPerCard = -1.45f;

    private static readonly (CardSuit Suit, CardFace Face)[] Cards =
    [
        (CardSuit.Diamonds, CardFace.Ace), (CardSuit.Diamonds, CardFace.Nine), (CardSuit.Diamonds, CardFace.Five),
        (CardSuit.Clubs, CardFace.King), (CardSuit.Clubs, CardFace.Queen), (CardSuit.Clubs, CardFace.Seven),
        (CardSuit.Hearts, CardFace.Jack), (CardSuit.Hearts, CardFace.Ten), (CardSuit.Hearts, CardFace.Three),
        (CardSuit.Spades, CardFace.Ace), (CardSuit.Spades, CardFace.Jack), (CardSuit.Spades, CardFace.Eight), (CardSuit.Spades, CardFace.Six),
    ];

    /// <summary>Keeps all cards moving.</summary>
    public bool Waving { get; set; }

    protected override void Created()
    {
        for (var i = 0; i < Cards.Length; i++)
        {
            // Runs from -6 to 6, with 0 for the seventh card. The first card thus lies at x = -360
            // and y = 80 - 27 = 53, turned by 8.7 degrees.
            var fromMiddle = i - ((Cards.Length - 1) / 2f);
            var card = new SceneObject($"{Cards[i].Face} of {Cards[i].Suit}", Object)
            {
                Size = new(122, 171),
                Rotation = fromMiddle * TurnPerCard,
                Position = new Vector2(fromMiddle * Step, 80 - (fromMiddle * fromMiddle * 0.75f)),
            };
            card.Add<Sprite>().Artwork = Artworks.Of(Cards[i].Suit, Cards[i].Face, CardFaceSet.Classic, CardHalo.Shadow);
            // HeldCard remembers the position it finds at its creation as the place to fall back
            // to, so the card must have its position before.
            card.Add<HeldCard>();
        }
    }

    public void Update()
    {
        // Cards keep the angle of the last update when the waving ends, as nothing here turns them
        // back.
        if (!Waving)
            return;
        // Position.X / Step gives back the card's distance from the middle, and so its resting
        // angle. The swing is 3 degrees to each side, and neighbours are 60 / 200 = 0.3 radians
        // apart, which makes a wave run through the fan.
        foreach (var card in Object.Children)
            card.Rotation = (card.Position.X / Step * TurnPerCard) + (3 * MathF.Sin(((float)Clock.Time * 4) + (card.Position.X / 200)));
    }
}
