using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>A control that runs an action when it is pressed.</summary>
public sealed class Button : Control, IButton
{
    /// <summary>Raised by a tap and by Enter. Handlers may be added and removed while it is raised.</summary>
    public event Action? Clicked;

    /// <summary>Whether this is the answer that most people want here. Enter presses it while nothing else has a ring or a caret.</summary>
    public bool IsMain { get; set; }

    /// <summary>Presses the button from code, unless it is disabled or hidden.</summary>
    public void Click()
    {
        if (CanBePressed)
            Press();
    }

    protected override void Press() => Clicked?.Invoke();
}
