namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>An element that is shown and hidden, animated or at once. Events tell the beginning and the end of each change.</summary>
public abstract class UiItemBase : Component
{
    /// <summary>Raised when an animated change begins.</summary>
    public event Action? OnShow, OnHide;

    /// <summary>Raised when a change is complete, animated or not.</summary>
    public event Action? OnShowComplete, OnHideComplete;

    /// <summary>Whether groups that show their items in turn leave this one out.</summary>
    public bool IgnoreInSequence { get; set; }

    /// <summary>The state that was asked for last. While <see cref="Animating"/> is true, the element hasn't reached it yet.</summary>
    public virtual bool Visible { get; protected set; }

    public bool Animating { get; protected set; }

    public void SetVisibility(bool visibility) => SetVisibility(visibility, instant: false);

    public void SetInstantVisibility(bool visibility) => SetVisibility(visibility, instant: true);

    public void ToggleVisibility() => SetVisibility(!Visible);

    public abstract void SetVisibility(bool visibility, bool instant);

    /// <summary>Whether the pointer reaches this element's content, or passes through to what lies behind.</summary>
    public virtual void SetInteractable(bool interactable) => Object.LetsPressesThrough = !interactable;

    protected void RaiseStart(bool visibility) => (visibility ? OnShow : OnHide)?.Invoke();

    protected void RaiseComplete(bool visibility) => (visibility ? OnShowComplete : OnHideComplete)?.Invoke();
}
