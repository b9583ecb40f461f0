using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>The end of an animation whose value is needed. An element may come in from another place than it goes out to.</summary>
public enum UiAnimationEnd
{
    Visible,
    HiddenBefore,
    HiddenAfter,
}

/// <summary>Changes one property between a visible and a hidden value.</summary>
/// <param name="part">Finds the part with the property: the target itself, or something on it.</param>
/// <param name="property">The property that is changed.</param>
/// <param name="value">The property's value at each end, read anew each time.</param>
/// <param name="stops">Properties whose tweens are stopped together with this one.</param>
public sealed class UiPropertyAnimation<TPart, T>(
    Func<SceneObject, TPart> part,
    Property<TPart, T> property,
    Func<SceneObject, UiAnimationEnd, T> value,
    params Property[] stops) : UiAnimation
    where TPart : class, IScenePart
{
    /// <summary>Whether the delay of the timing is left out.</summary>
    public bool BeginsAtOnce { get; init; }

    public override void Set(SceneObject target, bool visible) =>
        property.Set(part(target), value(target, visible ? UiAnimationEnd.Visible : UiAnimationEnd.HiddenBefore));

    public override void Animate(SceneObject target, bool visible, Action? onComplete = null)
    {
        var timing = Timing(visible);
        Tween.To(part(target), property, value(target, visible ? UiAnimationEnd.Visible : UiAnimationEnd.HiddenAfter), timing.Duration)
            .With(timing.Ease)
            .After(BeginsAtOnce ? 0 : timing.Delay)
            .Then(onComplete);
    }

    public override void KillAnimation(SceneObject target) => part(target).StopTweens([property, .. stops]);
}

/// <summary>Runs several animations on one target together. It is complete when the last one is.</summary>
public sealed class UiJoinedAnimation(params UiAnimation[] animations) : UiAnimation
{
    public override void Set(SceneObject target, bool visible) =>
        Array.ForEach(animations, animation => animation.Set(target, visible));

    public override void Animate(SceneObject target, bool visible, Action? onComplete = null) =>
        AnimateAll(animations.Select(animation => (animation, target)), visible, onComplete);

    public override void KillAnimation(SceneObject target) =>
        Array.ForEach(animations, animation => animation.KillAnimation(target));
}

/// <summary>Runs the same animation on each child of the target.</summary>
public sealed class UiChildrenAnimation(UiAnimation childAnimation) : UiAnimation
{
    public override void Set(SceneObject target, bool visible)
    {
        foreach (var child in target.Children)
            childAnimation.Set(child, visible);
    }

    public override void Animate(SceneObject target, bool visible, Action? onComplete = null) =>
        AnimateAll(target.Children.Select(child => (childAnimation, child)), visible, onComplete);

    public override void KillAnimation(SceneObject target)
    {
        foreach (var child in target.Children)
            childAnimation.KillAnimation(child);
    }
}
