namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>An element that comes into view and goes away, animated or at once, and tells of both ends of each change.</summary>
public abstract class UiItemBase : Component
{
    private bool visible;

    /// <summary>An animated change begins.</summary>
    public event Action? OnShow, OnHide;

    /// <summary>A change has been completed, animated or not.</summary>
    public event Action? OnShowComplete, OnHideComplete;

    /// <summary>Groups that play their items in turn leave this one alone.</summary>
    public bool IgnoreInSequence { get; set; }

    /// <summary>What was asked for last; whether it has come to that already is told by <see cref="Animating"/>.</summary>
    public virtual bool Visible
    {
        get => visible;
        protected set => visible = value;
    }

    public bool Animating { get; protected set; }

    public void SetVisibility(bool visibility) => SetVisibility(visibility, instant: false);

    public void SetInstantVisibility(bool visibility) => SetVisibility(visibility, instant: true);

    public void ToggleVisibility() => SetVisibility(!Visible);

    public abstract void SetVisibility(bool visibility, bool instant);

    /// <summary>Whether the pointer reaches what is inside, or passes to what lies behind.</summary>
    public virtual void SetInteractable(bool interactable) => Object.LetsPressesThrough = !interactable;

    protected void RaiseStart(bool visibility) => (visibility ? OnShow : OnHide)?.Invoke();

    protected void RaiseComplete(bool visibility) => (visibility ? OnShowComplete : OnHideComplete)?.Invoke();
}
