namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Keeps presses from the elements behind it. An element that is pressed or dragged when it opens may let go.</summary>
public sealed class PressBlocker : PointerTarget
{
    /// <summary>Tells that the cover shows something new: the second press of a double press isn't meant for that.</summary>
    public void Renew() => GameLoop.Current.Pointer.CoverChanged(opened: true);

    protected override void Activated() => Renew();

    protected override void Deactivated() => GameLoop.Current.Pointer.CoverChanged(opened: false);
}
