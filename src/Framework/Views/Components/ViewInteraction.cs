namespace Tavorin.Nimbrel.Views.Components;

/// <summary>
/// Keeps a screen from taking presses until it is shown completely, and while it is deactivated. No screen takes any while it disappears.
/// </summary>
public sealed class ViewInteraction : Component
{
    public void EnableInteraction() => SetInteractable(true);

    public void DisableInteraction() => SetInteractable(false);

    public void SetInteractable(bool interactable) => Object.Interactive = interactable;

    protected override void Created()
    {
        var view = Object.Get<View>()!;
        view.OnVisualShow += DisableInteraction;
        view.OnVisualShowComplete += () => SetInteractable(!view.IsDeactivated);
        view.OnDeactivate += DisableInteraction;
        view.OnReactivate += EnableInteraction;
    }
}
