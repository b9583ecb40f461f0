using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// A card on the table. It follows one movement at a time, and does with the pointer what its <see cref="Behaviour"/> allows. The keys
/// come to every card that a tap would move. Where it lies is for the table to say.
/// </summary>
public sealed class CardVisual : PointerTarget, IKeyTarget
{
    private const double StraightenSeconds = 0.15;
    private const double TapSeconds = 0.5;

    /// <summary>Lifts a moving card above all that lie still.</summary>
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

    /// <summary>The card was picked up, with all that it carries.</summary>
    internal event Action? OnPickedUp;

    /// <summary>The card was let go of, with those that it carries.</summary>
    internal event Action<CardVisual, IReadOnlyList<CardVisual>, PointerEvent>? OnDropped;

    /// <summary>Something came between, and the card is to lie where it was.</summary>
    internal event Action? OnPutBack;

    /// <summary>The card was tapped, to go to a region.</summary>
    internal event Action<CardVisual, byte, PointerEvent>? OnTapped;

    /// <summary>The card has arrived, or has turned over.</summary>
    internal event Action? OnSettled;

    /// <summary>The card as the last state told it.</summary>
    public Card Card { get; private set; }

    public bool IsFaceUp => Card.IsKnown;

    /// <summary>The region it was last laid out in.</summary>
    public byte Region { get; internal set; } = Card.NoRegion;

    /// <summary>Where it lies or is going to; nowhere after it was dragged.</summary>
    public CardPosition? Place { get; private set; }

    /// <summary>In units of the table, at a scale of 1.</summary>
    public Vector2 Size => Object.Size;

    /// <summary>Held by the pointer.</summary>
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

    /// <summary>Light around the card: look here.</summary>
    public bool Highlighted
    {
        get;
        set
        {
            field = value;
            ShowState();
        }
    }

    /// <summary>A colour along the upper edge, to show what belongs together; clear for none.</summary>
    public Color Band
    {
        get => body.Band;
        set => body.Band = value;
    }

    public override bool TakesDrags => true;

    public override Cursor Cursor => Behaviour.Invites || IsHeld ? Cursor.Hand : Cursor.Arrow;

    public bool TakesText => false;

    public bool CanTakeFocus => IsActive && Object.IsReachable && Behaviour.Invites && !IsHeld;

    /// <summary>Neither moves nor turns.</summary>
    internal bool IsAtRest => !IsHeld && !IsMoving && !body.IsTurning;

    /// <summary>Waits for its turn to move, as in a deal.</summary>
    internal bool HasToDepart => IsMoving && !hasDeparted;

    /// <summary>Off for a card that lies right below another one: drawing it would only roughen its edges.</summary>
    internal bool IsDrawn { set => body.Object.Active = value; }

    private bool IsMoving => motion is { IsRunning: true };

    /// <summary>The order within the region, and whether the card is above all that lie still.</summary>
    private (int Order, bool Raised) Height
    {
        get;
        set
        {
            field = value;
            Object.Order = value.Raised ? value.Order + RaisedOrder : value.Order;
        }
    }

    /// <summary>Learns what a state says about the card, which is shown by <see cref="TurnOver"/>.</summary>
    internal void Learn(Card card, CardDeck deck) => (Card, this.deck) = (card, deck);

    internal void TurnOver() => body.Show(IsFaceUp, deck!.Fronts[Card.Suit, Card.Face], deck.Back);

    /// <summary>Where nobody sees it, a card needs no turn to lie on its face.</summary>
    internal void LayFaceDown() => body.LayFaceDown();

    /// <summary>A card on its way counts as arrived, so that somebody quick need not wait for it, nor meets it where it was.</summary>
    public override bool Covers(Vector2 point)
    {
        if (!IsMoving || Place is not { } place)
            return base.Covers(point);
        var away = Vector2.Abs(Object.Parent!.FromWorld(Object.ToWorld(point)) - place.Position);
        var reach = Size * place.Scale / 2;
        return away.X <= reach.X && away.Y <= reach.Y;
    }

    /// <summary>Only who moves by keys has to be told where they are.</summary>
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

    public void TextEntered(string text)
    {
    }

    /// <summary>Lifts the card off the table. It stays above the others until it is laid out again.</summary>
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

    /// <summary>Whether the card lies there already or is on its way.</summary>
    internal bool GoesTo(CardPosition place) => Place is { } now && now with { Order = place.Order, Shadow = place.Shadow } == place;

    /// <summary>Takes the order and the shadow of a place, which change at once.</summary>
    internal void Take(CardPosition place)
    {
        (Place, Height) = (place, Height with { Order = place.Order });
        ShowState();
    }

    /// <summary>Begins a movement to a place; the one before it stops where it is.</summary>
    internal Tween Move(CardPosition to, Tween movement)
    {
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

    /// <summary>Keeps the card above all that lie still until it has arrived.</summary>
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
        // Who presses a card for long that could be dragged has thought better of it.
        if (!hasMoved && Behaviour.Invites && (!Behaviour.CanDrag || Clock.Time - pressedAt <= TapSeconds))
            OnTapped?.Invoke(this, Behaviour.TapTo, pointer);
    }

    /// <summary>The card hangs at the point where it was pressed, whatever states come meanwhile.</summary>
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
