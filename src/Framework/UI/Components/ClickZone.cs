using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>An invisible button over a picture, a menu entry, or the page beside a panel. When it is disabled, presses go through it.</summary>
public sealed class ClickZone : Control, IButton
{
    public event Action? Clicked;

    /// <summary>Whether a press counts only when it is released here; otherwise it counts at once.</summary>
    public bool RequireUp { get; init; } = true;

    public override bool Covers(Vector2 point) => Interactable && base.Covers(point);

    protected override void Press() => Clicked?.Invoke();

    protected override void Pressed(PointerEvent pointer)
    {
        base.Pressed(pointer);
        if (!RequireUp && CanBePressed)
            Press();
    }

    protected override void Tapped(PointerEvent pointer)
    {
        if (RequireUp)
            base.Tapped(pointer);
    }
}
