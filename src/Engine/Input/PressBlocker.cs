namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Keeps presses from what lies behind, and does nothing with them. What is held there when it opens may let go.</summary>
public sealed class PressBlocker : PointerTarget
{
    protected override void Activated() => GameLoop.Current.Pointer.CoverChanged(opened: true);

    protected override void Deactivated() => GameLoop.Current.Pointer.CoverChanged(opened: false);
}
