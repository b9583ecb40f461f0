using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>
/// Hands what a mouse, a finger or a test does to the element under the pointer.
/// Places are in pixels from the window's lower left corner.
/// </summary>
public sealed class PointerInput(Scene scene)
{
    /// <summary>A press may shake this many pixels and still be a tap.</summary>
    private const float TapSlack = 6;

    /// <summary>Two presses in one place within this time are a double press, meant for the same element.</summary>
    internal const double DoublePressSeconds = 0.4;

    private PointerTarget? pressed;
    private PointerTarget? dragged;
    private Vector2 pressedAt;
    private double pressedTime = double.NegativeInfinity;
    private bool hasCoverChanged;

    public Vector2 Position { get; private set; }

    public bool IsDown { get; private set; }

    public double SecondsSincePress => Clock.Time - pressedTime;

    /// <summary>The element under the pointer.</summary>
    public PointerTarget? Hovered { get; private set; }

    public void Move(Vector2 to)
    {
        if (to == Position)
            return;
        var pointer = new PointerEvent(to, to - Position);
        Position = to;
        if (dragged is null && IsDown && Vector2.Distance(pressedAt, to) > TapSlack)
            BeginDrag(pointer);
        if (dragged.Exists())
            dragged.Dragged(pointer);
        Hover();
    }

    public void Press(Vector2 at)
    {
        // A finger may press while the mouse still does. Only the last press counts.
        if (IsDown)
            Interrupt();
        Move(at);
        hasCoverChanged &= SecondsSincePress < DoublePressSeconds && Vector2.Distance(pressedAt, at) <= TapSlack;
        (IsDown, pressedAt, pressedTime) = (true, at, Clock.Time);
        // The second press of a double press isn't meant for what has come to lie here since the first.
        if (hasCoverChanged)
            return;
        pressed = Topmost(at);
        Pressing?.Invoke(pressed);
        pressed?.Pressed(new PointerEvent(at, Vector2.Zero));
    }

    public void Release(Vector2 at)
    {
        Move(at);
        var (was, drag) = (pressed, dragged);
        (IsDown, pressed, dragged) = (false, null, null);
        var pointer = new PointerEvent(at, Vector2.Zero);
        if (was.Exists())
            was.Released(pointer);
        if (drag.Exists())
            drag.DragEnded(pointer);
        // A list that was dragged by one of its buttons has not pressed that button.
        if (was.Exists() && (drag is null || drag == was) && Topmost(at) == was)
            was.Tapped(pointer);
        Hover();
    }

    /// <summary>Press and release in one place: what a person does to a button.</summary>
    public void Tap(Vector2 at)
    {
        Press(at);
        Release(at);
    }

    /// <summary>Taps the middle of an element. If another one covers it there, that one is tapped.</summary>
    public void Tap(IScenePart part) => Tap(part.Object.ToWorld(part.Object.Area.Centre));

    public void Wheel(Vector2 turned) => Above(Hovered, target => target.TakesWheel)?.Scrolled(turned);

    /// <summary>Raised with the element under each new press, or with null. The focus follows it.</summary>
    public event Action<PointerTarget?>? Pressing;

    /// <summary>
    /// The element that a press at this place would meet. A disabled one keeps the press from those behind it, and the answer is null.
    /// </summary>
    public PointerTarget? Topmost(Vector2 at) => Topmost(scene.Root, at) is { } met && met.Object.IsReachable ? met : null;

    /// <summary>Looks again at what lies under the pointer; the scene may have moved below it.</summary>
    internal void Hover()
    {
        var now = Topmost(Position);
        // An element that takes drags keeps the pointer. A button that the pointer has left looks released, since it won't be tapped.
        if (IsDown && pressed.Exists() && now != pressed)
            now = pressed.TakesDrags ? pressed : null;
        if (now == Hovered)
            return;
        var before = Hovered;
        Hovered = now;
        if (before.Exists())
            before.PointerLeft();
        now?.PointerEntered();
    }

    /// <summary>A cover has opened or closed over other elements. When it opens, the element that is pressed or dragged may let go.</summary>
    internal void CoverChanged(bool opened)
    {
        hasCoverChanged = true;
        if (opened)
            Interrupt();
    }

    /// <summary>Finds the topmost target. It runs after every frame in which something has moved, so it allocates nothing.</summary>
    /// <param name="part">Where to look.</param>
    /// <param name="at">The place, in the space of the part's parent.</param>
    private static PointerTarget? Topmost(SceneObject part, Vector2 at)
    {
        if (!part.IsActive || part.LetsPressesThrough)
            return null;
        var inside = part.FromParent(at);
        if (part.Clips && !part.Opening.Contains(inside))
            return null;
        var children = part.ChildrenAsDrawn;
        for (var i = children.Count - 1; i >= 0; i--)
        {
            if (Topmost(children[i], inside) is { } target)
                return target;
        }
        for (var i = 0; i < part.Components.Count; i++)
        {
            if (part.Components[i] is PointerTarget { IsActive: true } target && target.Covers(inside))
                return target;
        }
        return null;
    }

    private static PointerTarget? Above(PointerTarget? from, Func<PointerTarget, bool> wanted)
    {
        for (var at = from.Exists() ? from.Object : null; at is not null; at = at.Parent)
        {
            if (at.Components.OfType<PointerTarget>().FirstOrDefault(target => target.IsActive && wanted(target)) is { } found)
                return found;
        }
        return null;
    }

    private void Interrupt()
    {
        var holding = dragged ?? pressed;
        if (holding.Exists() && holding.Interrupted())
            (pressed, dragged) = (null, null);
    }

    private void BeginDrag(PointerEvent pointer)
    {
        dragged = Above(pressed, target => target.TakesDrags);
        dragged?.DragBegan(pointer);
    }
}
