namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Keeps the user from pressing anything on a screen while it is animated or inactive.</summary>
public sealed class ViewInteraction : Component
{
    public void EnableInteraction() => SetInteractable(true);

    public void DisableInteraction() => SetInteractable(false);

    public void SetInteractable(bool interactable) => Object.Interactive = interactable;

    protected override void Created()
    {
        var view = Object.Get<View>()!;
        view.OnVisualShow += DisableInteraction;
        view.OnVisualHide += DisableInteraction;
        view.OnDeactivate += DisableInteraction;
        view.OnVisualShowComplete += EnableInteraction;
        view.OnReactivate += EnableInteraction;
    }
}
