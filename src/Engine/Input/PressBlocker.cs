namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Keeps presses from what lies behind, and does nothing with them. What is held there when it opens may let go.</summary>
public sealed class PressBlocker : PointerTarget
{
    /// <summary>It stands before something else now. Whoever is just pressing twice has not seen that yet.</summary>
    public void Renew() => GameLoop.Current.Pointer.CoverChanged(opened: true);

    protected override void Activated() => Renew();

    protected override void Deactivated() => GameLoop.Current.Pointer.CoverChanged(opened: false);
}
