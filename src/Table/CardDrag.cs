using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table;

/// <summary>A card that the player drags, with the cards that it carries.</summary>
internal sealed class CardDrag
{
    /// <summary>The drawing order, above all 52 cards of a deck.</summary>
    private const int OrderOnDrag = 53;

    /// <summary>The distance from each carried card to the next, as a part of its height.</summary>
    private const float CarriedStep = 0.2f;

    private const double GatherSeconds = 0.15;

    private readonly CardVisual card;
    private readonly Vector2 touchOffset;
    private readonly Vector2[] steps;
    private Vector2 place;

    /// <param name="card">The card.</param>
    /// <param name="carried">The cards that it carries, the nearest first.</param>
    /// <param name="pressed">The press with which the drag began.</param>
    public CardDrag(CardVisual card, IReadOnlyList<CardVisual> carried, PointerEvent pressed)
    {
        (this.card, Carried) = (card, carried);
        var all = carried.Prepend(card).ToList();
        steps = [.. carried.Select((next, i) => next.Object.Position - all[i].Object.Position)];
        for (var i = 0; i < all.Count; i++)
            all[i].Hold(OrderOnDrag + i);

        place = card.Object.Position;
        touchOffset = place - Finger(pressed);
        for (var i = 0; i < carried.Count; i++)
            Gather(i, new(0, -CarriedStep * carried[i].Size.Y * carried[i].Object.Scale.Y));
    }

    public IReadOnlyList<CardVisual> Carried { get; }

    public void MoveTo(PointerEvent pointer)
    {
        place = Finger(pointer) + touchOffset;
        Follow();
    }

    /// <summary>Moves a carried card closer to the one before it.</summary>
    private void Gather(int index, Vector2 step) => Tween.To(
        Carried[index],
        _ => steps[index],
        (_, now) =>
        {
            steps[index] = now;
            if (card.IsHeld)
                Follow();
        },
        step,
        GatherSeconds);

    private void Follow()
    {
        card.Object.Position = place;
        var next = place;
        for (var i = 0; i < Carried.Count; i++)
            Carried[i].Object.Position = next += steps[i];
    }

    private Vector2 Finger(PointerEvent pointer) => pointer.In(card.Object.Parent!);
}
