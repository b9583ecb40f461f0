using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>A control that does one thing.</summary>
public sealed class Button : Control, IButton
{
    /// <summary>Raised by a tap and by Enter. Handlers may be added and removed while it is raised.</summary>
    public event Action? Clicked;

    /// <summary>Does what a tap would do, if the button would take one.</summary>
    public void Click()
    {
        if (CanBePressed)
            Press();
    }

    protected override void Press() => Clicked?.Invoke();
}
