using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>
/// A place that can be pressed and looks like whatever lies there: a picture, a menu entry, the page beside a panel.
/// Switched off, it lets presses through.
/// </summary>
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
