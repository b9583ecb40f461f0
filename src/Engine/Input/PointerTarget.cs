using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Where the pointer is, in the pixels of the window (the world's coordinates), and how far it has moved since last time.</summary>
public readonly record struct PointerEvent(Vector2 Position, Vector2 Moved)
{
    /// <summary>The same place in the space of an object, its pivot being the origin.</summary>
    public Vector2 In(SceneObject part) => part.FromWorld(Position);
}

/// <summary>
/// An element that the pointer can meet. Only the topmost one under the pointer gets its events. A pressed
/// element keeps getting them until the pointer is released, wherever the pointer moves.
/// </summary>
public abstract class PointerTarget : Component
{
    /// <summary>Whether this element can be dragged. If not, the drag goes to the nearest parent that can.</summary>
    public virtual bool TakesDrags => false;

    /// <summary>Whether this element handles the mouse wheel. If not, the nearest parent that does gets it.</summary>
    public virtual bool TakesWheel => false;

    /// <summary>What the mouse pointer looks like here.</summary>
    public virtual Cursor Cursor => Cursor.Arrow;

    /// <summary>Whether a point, seen from the pivot, lies on the element.</summary>
    public virtual bool Covers(Vector2 point) => Object.Area.Contains(point);

    protected internal virtual void PointerEntered()
    {
    }

    protected internal virtual void PointerLeft()
    {
    }

    protected internal virtual void Pressed(PointerEvent pointer)
    {
    }

    /// <summary>The pointer that was pressed here was released, here or elsewhere.</summary>
    protected internal virtual void Released(PointerEvent pointer)
    {
    }

    /// <summary>Pressed and released on this element.</summary>
    protected internal virtual void Tapped(PointerEvent pointer)
    {
    }

    protected internal virtual void DragBegan(PointerEvent pointer)
    {
    }

    protected internal virtual void Dragged(PointerEvent pointer)
    {
    }

    protected internal virtual void DragEnded(PointerEvent pointer)
    {
    }

    /// <summary>
    /// A cover has opened over the element while it was pressed or dragged, or another press has begun. If the element
    /// answers true, its own press is over: neither a release nor the end of a drag follows.
    /// </summary>
    protected internal virtual bool Interrupted() => false;

    protected internal virtual void Scrolled(Vector2 wheel)
    {
    }
}
