/*
 * Created adds one child per suit, and from then on a card's index in Suits is also its index
 * among the children, which Update and Place rely on. Activated restarts the clock, and Update
 * works out each height from the time elapsed since then, so no state builds up between frames.
 */
using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The four aces in a fan, which rise one after the other while the app is loading.</summary>
internal sealed class ShufflingCards : Component, IUpdated
{
    private const float Turn = 9, Step = 62, Rise = 16;
    private const double SecondsPerCard = 0.5;

    private static readonly CardSuit[] Suits = [CardSuit.Spades, CardSuit.Hearts, CardSuit.Clubs, CardSuit.Diamonds];

    private double start;

    public void Update()
    {
        for (var i = 0; i < Suits.Length; i++)
        {
            // Counted in half seconds, each card one behind the last. Rounding down wraps it into
            // 0 to 5: a card moves during the first two units and rests for three. After 1 second,
            // card 0 is down again, card 1 is at its peak and card 2 is about to start.
            var phase = ((Clock.Time - start) / SecondsPerCard) - i;
            var ownTurn = phase - (Math.Floor(phase / (Suits.Length + 1)) * (Suits.Length + 1));
            var height = phase > 0 && ownTurn < 2 ? Math.Pow(Math.Sin(ownTurn * Math.PI / 2), 2) : 0;
            Place(i, (float)height * Rise);
        }
    }

    protected override void Created()
    {
        foreach (var suit in Suits)
        {
            new SceneObject($"Ace of {suit}", Object) { Size = new(110, 154) }.Add<Sprite>().Artwork =
                Artworks.Of(suit, CardFace.Ace, CardFaceSet.Classic, CardHalo.Shadow);
            Place(Object.Children.Count - 1, 0);
        }
    }

    protected override void Activated() => start = Clock.Time;

    private void Place(int card, float rise)
    {
        // For four cards this gives -1.5, -0.5, 0.5 and 1.5, so the outer cards tilt by 13.5
        // degrees and sit 12 lower than the inner ones.
        var fromMiddle = card - ((Suits.Length - 1) / 2f);
        var part = Object.Children[card];
        part.Rotation = -fromMiddle * Turn;
        // Turned with the card, so that it slides along its own long axis instead of straight up.
        var up = Vector2.Transform(Vector2.UnitY * rise, Matrix3x2.CreateRotation(part.Rotation * MathF.PI / 180));
        part.Position = new Vector2(fromMiddle * Step, 30 - (fromMiddle * fromMiddle * 6)) + up;
    }
}
