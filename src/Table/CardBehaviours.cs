using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Table;

/// <summary>Nothing happens to the card.</summary>
public sealed class IgnoreBehaviour : ICardBehaviour;

/// <summary>The card can't be played now, and shows it.</summary>
public sealed class DisabledBehaviour : ICardBehaviour
{
    public bool IsPlayable => false;
}

/// <summary>The card can't be moved, only chosen: that sends it to a region.</summary>
public sealed class SelectCardBehaviour(CardVisual card, byte region) : ICardBehaviour
{
    public bool Invites => true;

    public void Tap(PointerEvent pointer, double seconds) => card.Tap(pointer, region);
}

/// <summary>The card can be dragged, and carries others along.</summary>
public class BasicCardBehaviour(CardVisual card, params IReadOnlyList<CardVisual> carried) : ICardBehaviour
{
    /// <summary>Above all cards of a deck.</summary>
    private const int OrderOnDrag = 53;

    /// <summary>From each carried card to the next, as a part of its height.</summary>
    private const float CarriedStep = 0.2f;

    private const double GatherSeconds = 0.15;

    private Vector2 place;
    private Vector2 touchOffset;
    private Vector2[] steps = [];

    public virtual bool Invites => false;

    public virtual void Tap(PointerEvent pointer, double seconds)
    {
    }

    public void BeginDrag(PointerEvent pointer)
    {
        var all = carried.Prepend(card).ToList();
        steps = [.. carried.Select((next, i) => next.Object.Position - all[i].Object.Position)];
        for (var i = 0; i < all.Count; i++)
            all[i].Hold(OrderOnDrag + i);
        card.PickUp();

        place = card.Object.Position;
        touchOffset = place - Finger(pointer);
        for (var i = 0; i < carried.Count; i++)
            Gather(i, new(0, -CarriedStep * carried[i].Size.Y * carried[i].Object.Scale.Y));
    }

    public void Drag(PointerEvent pointer)
    {
        place = Finger(pointer) + touchOffset;
        Follow();
    }

    public void EndDrag(PointerEvent pointer)
    {
        Drag(pointer);
        card.Drop(pointer, carried);
    }

    /// <summary>Draws a carried card close to the one before it.</summary>
    private void Gather(int index, Vector2 step) => Tween.To(
        carried[index],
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
        for (var i = 0; i < carried.Count; i++)
            carried[i].Object.Position = next += steps[i];
    }

    private Vector2 Finger(PointerEvent pointer) => pointer.In(card.Object.Parent!);
}

/// <summary>The card can be dragged, or tapped, which sends it to a region.</summary>
public class TapCardBehaviour(CardVisual card, byte region, params IReadOnlyList<CardVisual> carried)
    : BasicCardBehaviour(card, carried)
{
    /// <summary>Who presses for longer has thought better of it.</summary>
    private const double TapSeconds = 0.5;

    private readonly CardVisual card = card;

    /// <summary>No region is a good one for some cards; they can only be dragged.</summary>
    public override bool Invites => region != Card.NoRegion;

    public override void Tap(PointerEvent pointer, double seconds)
    {
        if (Invites && seconds <= TapSeconds)
            card.Tap(pointer, region);
    }
}
