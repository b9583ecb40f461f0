namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>A single element, moved by an exchangeable <see cref="UiAnimation"/>.</summary>
public sealed class UiItem : UiItemBase
{
    /// <summary>Whether the object is switched off once it is hidden.</summary>
    public bool DeactivateOnHide { get; set; } = true;

    /// <summary>Whether the element takes no presses while it hides and until it is shown again.</summary>
    public bool BlockInteractable { get; set; }

    /// <summary>What is moved; the own object unless set.</summary>
    public SceneObject Target
    {
        get => field ?? Object;
        set;
    }

    /// <summary>How it is moved; without one the element just appears and disappears.</summary>
    public UiAnimation UiAnimation { get; set; } = new UiAnimationNull();

    public override void SetVisibility(bool visibility, bool instant)
    {
        Animating = true;
        if (visibility && Visible)
        {
            Complete(visibility: true);
            return;
        }

        if (!visibility)
            SetInteractable(false);
        UiAnimation.KillAnimation(Target);
        if (visibility)
            Object.Active = true;

        if (instant || !UiAnimation.Animates(visibility))
        {
            UiAnimation.Set(Target, visibility);
            Complete(visibility);
        }
        else
        {
            // What comes in starts from its hidden place; what goes starts from where it stands.
            if (visibility)
                UiAnimation.Set(Target, visible: false);
            UiAnimation.Animate(Target, visibility, () => Complete(visibility));
            RaiseStart(visibility);
        }
        Visible = visibility;
    }

    public override void SetInteractable(bool interactable)
    {
        if (BlockInteractable)
            base.SetInteractable(interactable);
    }

    private void Complete(bool visibility)
    {
        if (!visibility && DeactivateOnHide)
            Object.Active = false;
        RaiseComplete(visibility);
        if (visibility)
            SetInteractable(true);
        Animating = false;
    }
}
