namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>A single element that is shown and hidden by a <see cref="UiAnimation"/>.</summary>
public sealed class UiItem : UiItemBase
{
    private int changes;
    private bool isWanted;

    /// <summary>Whether the object is switched off once it is hidden.</summary>
    public bool DeactivateOnHide { get; set; } = true;

    /// <summary>Whether the element takes no presses while it hides and until it is shown again.</summary>
    public bool BlockInteractable { get; set; }

    /// <summary>The object that is animated, by default the item's own.</summary>
    public SceneObject Target
    {
        get => field ?? Object;
        set;
    }

    /// <summary>The animation. Without one, the element just appears and disappears.</summary>
    public UiAnimation UiAnimation { get; set; } = new UiAnimationNull();

    public override void SetVisibility(bool visibility, bool instant)
    {
        Animating = true;
        if (visibility && isWanted)
        {
            Complete(visibility: true);
            return;
        }

        var change = ++changes;
        if (!visibility)
            SetInteractable(false);
        UiAnimation.KillAnimation(Target);
        if (visibility)
            Object.Active = true;

        isWanted = visibility;
        if (instant || !UiAnimation.Animates(visibility))
        {
            UiAnimation.Set(Target, visibility);
            Complete(visibility);
        }
        else
        {
            // Showing starts from the hidden state, hiding from the current one.
            if (visibility)
                UiAnimation.Set(Target, visible: false);
            UiAnimation.Animate(Target, visibility, () => Complete(visibility));
            RaiseStart(visibility);
        }
        // A handler of these events may have started another change.
        if (change == changes)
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
        var change = changes;
        RaiseComplete(visibility);
        if (change != changes)
            return;
        if (visibility)
            SetInteractable(true);
        Animating = false;
    }
}
