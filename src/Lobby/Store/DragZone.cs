using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>A place in which things are moved sideways: with a pressed pointer, or with the wheel.</summary>
internal sealed class DragZone : PointerTarget
{
    /// <summary>A turn of the wheel is worth so much of the screen's width.</summary>
    private const float WheelStep = 0.04f;

    /// <summary>By how much of the screen's width the pointer has moved; below 0 to the left.</summary>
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
