using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>Which directions are animated; the other one happens at once.</summary>
public enum AnimationMode
{
    In,
    Out,
    Both,
}

/// <summary>
/// How an element gets from hidden to visible and back. It keeps nothing of the elements it moves,
/// so that one animation serves any number of them.
/// </summary>
public abstract partial class UiAnimation
{
    public AnimationMode Mode { get; init; } = AnimationMode.Both;

    public UiAnimationDefinition ShowConfiguration { get; set; } = UiAnimationDefinition.Default;

    public UiAnimationDefinition HideConfiguration { get; set; } = UiAnimationDefinition.Default;

    /// <summary>The same timing for both directions.</summary>
    public UiAnimation Lasting(float seconds, Ease ease = Ease.OutQuad, float delay = 0)
    {
        ShowConfiguration = HideConfiguration = new UiAnimationDefinition(seconds, delay, ease);
        return this;
    }

    public bool Animates(bool visible) => Mode == AnimationMode.Both || Mode == (visible ? AnimationMode.In : AnimationMode.Out);

    /// <summary>Puts the target into its end state at once.</summary>
    public abstract void Set(SceneObject target, bool visible);

    /// <summary>Moves the target from where it stands to its end state; tells when it got there, not when it was stopped.</summary>
    public abstract void Animate(SceneObject target, bool visible, Action? onComplete = null);

    /// <summary>Leaves the target where it stands.</summary>
    public abstract void KillAnimation(SceneObject target);

    protected UiAnimationDefinition Timing(bool visible) => visible ? ShowConfiguration : HideConfiguration;
}

/// <summary>Switches the target on and off.</summary>
public sealed class UiAnimationNull : UiAnimation
{
    public override void Set(SceneObject target, bool visible) => target.Active = visible;

    public override void Animate(SceneObject target, bool visible, Action? onComplete = null)
    {
        Set(target, visible);
        onComplete?.Invoke();
    }

    public override void KillAnimation(SceneObject target)
    {
    }
}
