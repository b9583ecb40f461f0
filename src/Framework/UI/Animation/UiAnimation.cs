using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>Which directions are animated; the other one happens at once.</summary>
public enum AnimationMode
{
    In,
    Out,
    Both,
}

/// <summary>An animation between hidden and visible. It holds no state of the elements that it moves, so one animation can serve many.</summary>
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

    /// <summary>Moves the target from its current state to its end state. It calls back on arrival, but not if it is stopped.</summary>
    public abstract void Animate(SceneObject target, bool visible, Action? onComplete = null);

    /// <summary>Stops the animation, and leaves the target as it is now.</summary>
    public abstract void KillAnimation(SceneObject target);

    protected UiAnimationDefinition Timing(bool visible) => visible ? ShowConfiguration : HideConfiguration;
}

/// <summary>Switches the target on and off, without an animation.</summary>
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
