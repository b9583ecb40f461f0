using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>All cards of a deck as a fan that can be scrolled. The cards beyond its edges lie there in two heaps.</summary>
internal sealed class FrontHighlight(CardFronts deck) : Highlight
{
    /// <summary>The number of places between the edges of the fan.</summary>
    private const int Displayed = 7;

    /// <summary>The angle from the middle of the open fan to its edge, in degrees.</summary>
    private const float WidestAngle = 48;
    private const float Radius = 500;
    private const float DragSpeed = 9 * 2;

    private static readonly Vector2 CardSize = new(168, 235);

    private readonly DragZone drag = new();
    private readonly SceneObject cards = new("cards");

    /// <summary>The place of the first card in the fan. Below 0, that card lies in the heap.</summary>
    public float Progress { get; private set; }

    private float EdgeAngle { get; set; }

    /// <summary>The angle of a card, in degrees to the right.</summary>
    /// <param name="place">The card's number in the deck, plus how far the fan was scrolled.</param>
    /// <param name="edgeAngle">The angle from the middle of the fan to its edge.</param>
    public static float GetAngle(float place, float edgeAngle) => edgeAngle - (2 * edgeAngle * Math.Clamp(place / Displayed, 0, 1));

    public override async Task Show(SceneObject from, CancellationToken ct)
    {
        await Task.WhenAll(base.Show(from, ct), Open(WidestAngle, ct));
        if (ct.IsCancellationRequested)
            return;
        // Scrolls away and back once, to show that the deck has more cards.
        var more = -cards.Children.Count / 6f;
        await new Sequence().Append(Scroll(more)).Append(Scroll(0)).AwaitCompletion(ct);

        Tween Scroll(float to) => Tween.To(this, one => one.Progress, (one, value) => one.Lay(value, one.EdgeAngle), to, HighlightAnimations.Seconds);
    }

    public override async Task Hide(SceneObject to, CancellationToken ct)
    {
        this.StopTweens();
        drag.Interactable = false;
        await Open(0, ct);
        Lay(0, 0);
        await base.Hide(to, ct);
    }

    public override Task AnimatePurchase(CancellationToken ct) =>
        Object.Punch(spread: width => Lay(Progress, WidestAngle * width)).AwaitCompletion(ct);

    /// <summary>Scrolls the fan. A progress beyond the first or the last card is ignored.</summary>
    public void SetProgress(float progress)
    {
        if (progress >= -cards.Children.Count && progress <= Displayed)
            Lay(progress, EdgeAngle);
    }

    protected override void Created()
    {
        Object.Size = CardSize;
        Object.With(new SceneObject("drag") { Size = new(920, 330) }.Centred().Add(drag).With(cards.Centred()));
        // The suits take turns, so that the first cards show all colours of the deck.
        foreach (var (_, suit, face) in FrontDisplayData.WholeDeck.Order
            .SelectMany(suit => suit.Value.Select((face, turn) => (turn, suit.Key, face))).OrderBy(card => card.turn))
        {
            new SceneObject("card", cards) { Size = CardSize, Order = -cards.Children.Count }
                .Add(new Sprite { Artwork = deck[suit, face]?.With(CardHalo.Shadow) });
        }
        drag.OnSideSwipe += part => SetProgress(Progress - (DragSpeed * part));
        Lay(0, 0);
    }

    private Task Open(float angle, CancellationToken ct) =>
        Tween.To(this, one => one.EdgeAngle, (one, value) => one.Lay(one.Progress, value), angle, HighlightAnimations.Seconds).AwaitCompletion(ct);

    private void Lay(float progress, float edgeAngle)
    {
        (Progress, EdgeAngle) = (progress, edgeAngle);
        for (var number = 0; number < cards.Children.Count; number++)
        {
            var (card, place) = (cards.Children[number], number + progress);
            // Only the top card of each heap is shown.
            card.Active = number == 0 || place is > 0 and < Displayed + 1;
            var angle = GetAngle(place, edgeAngle);
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            (card.Position, card.Rotation) = (new Vector2(sin, cos - 1) * Radius, -angle);
        }
    }
}
