using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Disables the control on the same object for a moment after each use, so that a double press doesn't count twice.</summary>
public sealed class UICooldown : Component
{
    public float CooldownTime { get; init; } = 0.5f;

    protected override void Created()
    {
        var control = Object.Get<Control>();
        if (control is IButton button)
            button.Clicked += () => Rest(control).Forget();
        else if (control is Toggle toggle)
            toggle.Changed += _ => Rest(control).Forget();
    }

    private async Task Rest(Control control)
    {
        control.Interactable = false;
        await Clock.Delay(CooldownTime, Lifetime);
        control.Interactable = true;
    }
}
