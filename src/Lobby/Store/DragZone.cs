using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>An area that the user scrolls sideways, by dragging or with the wheel.</summary>
internal sealed class DragZone : PointerTarget
{
    /// <summary>One step of the wheel counts like a drag over this part of the screen's width.</summary>
    private const float WheelStep = 0.04f;

    /// <summary>Raised with the distance as a part of the screen's width; below 0 to the left.</summary>
    public event Action<float>? OnSideSwipe;

    public bool Interactable { get; set; } = true;

    public override bool TakesDrags => Interactable;

    public override bool TakesWheel => Interactable;

    protected override void Dragged(PointerEvent pointer) => Swipe(pointer.Moved.X / GameLoop.Current.Scene.Root.Size.X);

    protected override void Scrolled(Vector2 wheel) => Swipe((wheel.X + wheel.Y) * WheelStep);

    private void Swipe(float part)
    {
        if (Interactable)
            OnSideSwipe?.Invoke(part);
    }
}
