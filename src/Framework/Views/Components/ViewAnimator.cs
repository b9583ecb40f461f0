/*
 * Turns each request to show or hide the screen into an animation of the item, and keeps the
 * caller's callback until the item reports that it has finished.
 */
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Shows and hides a screen through an animated item.</summary>
public sealed class ViewAnimator : Component, IViewPresenter
{
    private Action? completeAction;

    /// <summary>The item that is animated, by default the one on the same object.</summary>
    public UiItemBase? UiItem { get; set; }

    public void Show(Action onComplete) => Change(visible: true, onComplete);

    public void Hide(Action onComplete) => Change(visible: false, onComplete);

    protected override void Created()
    {
        UiItem ??= Object.Get<UiItemBase>();
        if (UiItem is null)
        {
            Log.Warning($"No UiItemBase found, destroying ViewAnimator ({Object.Name})");
            Destroy();
            return;
        }
        UiItem.SetInstantVisibility(false);
        UiItem.OnShowComplete += Complete;
        UiItem.OnHideComplete += Complete;
    }

    private void Change(bool visible, Action onComplete)
    {
        // Stored before the animation starts, so that a change which completes at once still finds
        // its callback.
        completeAction = onComplete;
        UiItem!.SetVisibility(visible);
    }

    private void Complete()
    {
        var action = completeAction;
        // Cleared before the call, since the callback may begin another change, whose own callback
        // would otherwise be lost.
        completeAction = null;
        action?.Invoke();
    }
}
