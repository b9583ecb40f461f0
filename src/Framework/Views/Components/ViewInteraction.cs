namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Keeps a screen from taking input while it comes in, goes out, or stands by.</summary>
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
