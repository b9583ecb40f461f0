using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// A card on the table. It has one movement at a time, and reacts to the pointer as its <see cref="Behaviour"/>
/// allows. Tab stops at every card that a tap would move. The table decides where the card lies.
/// </summary>
public sealed class CardVisual : PointerTarget, IKeyTarget
{
    private const double StraightenSeconds = 0.15;
    private const double TapSeconds = 0.5;

    /// <summary>Added to the order of a moving card, so that it is drawn above all cards that lie still.</summary>
    private const int RaisedOrder = 1000;

    private CardBody body = null!;
    private CardDeck? deck;
    private Tween? motion;
    private bool hasDeparted;
    private bool isHovered;
    private bool isFocused;
    private PointerEvent pressed;
    private double pressedAt;
    private bool hasMoved;
    private CardDrag? drag;

    /// <summary>Raised when the player has picked up the card, with those that it carries.</summary>
    internal event Action? OnPickedUp;

    /// <summary>Raised when the player has dropped the card, with those that it carries.</summary>
    internal event Action<CardVisual, IReadOnlyList<CardVisual>, PointerEvent>? OnDropped;

    /// <summary>Raised when a drag was interrupted, and the card has to return to its place.</summary>
    internal event Action? OnPutBack;

    /// <summary>Raised when the card was tapped, with the region to which the tap sends the card.</summary>
    internal event Action<CardVisual, byte, PointerEvent>? OnTapped;

    /// <summary>Raised when the card has arrived, or has turned over.</summary>
    internal event Action? OnSettled;

    /// <summary>The card as the last state has it.</summary>
    public Card Card { get; private set; }

    public bool IsFaceUp => Card.IsKnown;

    /// <summary>The region in which the card was last laid out.</summary>
    public byte Region { get; internal set; } = Card.NoRegion;

    /// <summary>The place where the card lies or to which it moves; null after it was dragged.</summary>
    public CardPosition? Place { get; private set; }

    /// <summary>The card's size in units of the table, at a scale of 1.</summary>
    public Vector2 Size => Object.Size;

    /// <summary>Whether the player is dragging the card.</summary>
    public bool IsHeld { get; private set; }

    public CardBehaviour Behaviour
    {
        get;
        set
        {
            field = value;
            body.Dim(!value.IsPlayable);
            ShowState();
        }
    } = new IgnoreBehaviour();

    /// <summary>Whether a light around the card draws attention to it.</summary>
    public bool Highlighted
    {
        get;
        set
        {
            field = value;
            ShowState();
        }
    }

    /// <summary>The colour of a band along the upper edge, which marks cards that belong together; clear for none.</summary>
    public Color Band
    {
        get => body.Band;
        set => body.Band = value;
    }

    public override bool TakesDrags => true;

    public override Cursor Cursor => Behaviour.Invites || IsHeld ? Cursor.Hand : Cursor.Arrow;

    public bool TakesText => false;

    public bool CanTakeFocus => IsActive && Object.IsReachable && Behaviour.Invites && !IsHeld;

    /// <summary>Whether the card neither moves nor turns.</summary>
    internal bool IsAtRest => !IsHeld && !IsMoving && !body.IsTurning;

    /// <summary>Whether the card's movement has a delay that still runs, as in a deal.</summary>
    internal bool HasToDepart => IsMoving && !hasDeparted;

    /// <summary>False for a card that is exactly covered by another one: drawing it would only make the edges look rough.</summary>
    internal bool IsDrawn { set => body.Object.Active = value; }

    /// <summary>Whether another card covers all but the upper edge of this one.</summary>
    internal bool IsCovered { set => body.IsCovered = value; }

    private bool IsMoving => motion is { IsRunning: true };

    /// <summary>The card's order within its region, and whether it is drawn above all cards that lie still.</summary>
    private (int Order, bool Raised) Height
    {
        get;
        set
        {
            field = value;
            Object.Order = value.Raised ? value.Order + RaisedOrder : value.Order;
        }
    }

    /// <summary>Sets what the state says about the card. <see cref="TurnOver"/> shows it.</summary>
    internal void Learn(Card card, CardDeck deck) => (Card, this.deck) = (card, deck);

    internal void TurnOver() => body.Show(IsFaceUp, deck!.Fronts[Card.Suit, Card.Face], deck.Back);

    /// <summary>Shows the back without a turn, for a card that isn't visible at the moment.</summary>
    internal void LayFaceDown() => body.LayFaceDown();

    /// <summary>A moving card can be pressed at its new place, not where it is on its way. So a fast player needn't wait for it.</summary>
    public override bool Covers(Vector2 point)
    {
        if (!IsMoving || Place is not { } place)
            return base.Covers(point);
        var away = Vector2.Abs(Object.Parent!.FromWorld(Object.ToWorld(point)) - place.Position);
        var reach = Size * place.Scale / 2;
        return away.X <= reach.X && away.Y <= reach.Y;
    }

    /// <summary>The card only shows the focus when it came by key.</summary>
    public void FocusChanged(bool focused)
    {
        isFocused = focused && GameLoop.Current.Keys.FocusCameByKey;
        ShowState();
    }

    public bool KeyPressed(Key key, Modifiers modifiers)
    {
        if (key is not (Key.Enter or Key.Space) || !CanTakeFocus)
            return false;
        OnTapped?.Invoke(this, Behaviour.TapTo, new PointerEvent(Object.WorldPosition, Moved: default));
        return true;
    }

    public bool LiesWith(IKeyTarget other) => other is CardVisual card && card.Region == Region;

    public void TextEntered(string text)
    {
    }

    /// <summary>Lifts the card off the table. It is drawn above the others until it is laid out again.</summary>
    internal void Hold(int order)
    {
        (IsHeld, Place, Height) = (true, null, (order, true));
        motion?.Stop();
        motion = this.TurnTo(0, StraightenSeconds);
        ShowState();
    }

    internal void LetGo()
    {
        IsHeld = false;
        ShowState();
    }

    /// <summary>Whether the card lies at this place, or is moving there.</summary>
    internal bool GoesTo(CardPosition place) =>
        Place is { } now && now with { Order = place.Order, Shadow = place.Shadow, Covered = place.Covered } == place;

    /// <summary>Takes over what changes at once about a place: the order, the shadow and whether it is covered.</summary>
    internal void Take(CardPosition place)
    {
        (Place, Height) = (place, Height with { Order = place.Order });
        ShowState();
    }

    /// <summary>Begins a movement to a place. An earlier one stops where the card is, and so does a drag.</summary>
    internal Tween Move(CardPosition to, Tween movement)
    {
        (IsHeld, drag) = (false, null);
        motion?.Stop();
        (motion, hasDeparted, Height) = (movement, false, default);
        Take(to);
        Object.Active = true;
        return movement
            .WhenStarted(() =>
            {
                hasDeparted = true;
                TurnOver();
            })
            .Then(() =>
            {
                Height = Height with { Raised = false };
                OnSettled?.Invoke();
            });
    }

    /// <summary>Draws the card above all that lie still until it has arrived.</summary>
    internal void FlyAbove() => Height = Height with { Raised = IsMoving };

    protected override void Created()
    {
        body = new SceneObject("body", Object).Fill().Add<CardBody>();
        body.OnTurned += () => OnSettled?.Invoke();
    }

    protected override void PointerEntered()
    {
        isHovered = true;
        ShowState();
    }

    protected override void PointerLeft()
    {
        isHovered = false;
        ShowState();
    }

    protected override void Pressed(PointerEvent pointer) => (pressed, pressedAt, hasMoved, drag) = (pointer, Clock.Time, false, null);

    protected override void Released(PointerEvent pointer)
    {
        // A long press on a card that can be dragged doesn't count as a tap: the player has changed their mind.
        if (!hasMoved && Behaviour.Invites && (!Behaviour.CanDrag || Clock.Time - pressedAt <= TapSeconds))
            OnTapped?.Invoke(this, Behaviour.TapTo, pointer);
    }

    /// <summary>The card stays at the pointer while it is dragged, even if new states arrive.</summary>
    protected override void DragBegan(PointerEvent pointer)
    {
        hasMoved = true;
        if (!Behaviour.CanDrag)
            return;
        drag = new CardDrag(this, Behaviour.Carried, pressed);
        OnPickedUp?.Invoke();
    }

    protected override void Dragged(PointerEvent pointer) => drag?.MoveTo(pointer);

    protected override void DragEnded(PointerEvent pointer)
    {
        if (drag is null)
            return;
        drag.MoveTo(pointer);
        OnDropped?.Invoke(this, drag.Carried, pointer);
    }

    protected override bool Interrupted()
    {
        if (IsHeld)
            OnPutBack?.Invoke();
        return true;
    }

    private void ShowState()
    {
        var invites = !IsHeld && Behaviour.Invites;
        body.RiseUp((isHovered || isFocused) && invites);
        body.Halo = (IsHeld, Highlighted || (isFocused && invites), Place) switch
        {
            (true, _, _) => CardHalo.HighShadow,
            (_, true, _) => CardHalo.Glow,
            (_, _, { Shadow: false }) => null,
            _ => CardHalo.Shadow,
        };
    }
}
