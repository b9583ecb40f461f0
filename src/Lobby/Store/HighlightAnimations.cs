using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>The animations of an offer's large picture. It rests upright, in the middle of its parent.</summary>
internal static class HighlightAnimations
{
    public const float Seconds = 0.5f;

    private const float RetractSeconds = 0.3f;
    private const float PopSeconds = 0.2f;
    private const float SettleSeconds = 0.5f;
    private const float Tilt = 15;

    /// <summary>Grows out of another element, whose size and place it has at first.</summary>
    public static Tween ScaleFrom(this SceneObject target, SceneObject from)
    {
        var (scale, place) = Fit(target, from);
        return new Sequence()
            .Join(target.ScaleTo(1, Seconds).From(scale))
            .Join(Tween.To(target, Property.Offset, Vector2.Zero, Seconds).From(place));
    }

    /// <summary>Shrinks into another element, from its present place and size.</summary>
    public static Tween ScaleTo(this SceneObject target, SceneObject to)
    {
        var (scale, place) = Fit(target, to);
        return new Sequence()
            .Join(target.ScaleTo(scale, Seconds))
            .Join(Tween.To(target, Property.Offset, place, Seconds));
    }

    /// <summary>Celebrates a purchase: the item shrinks, jumps at the user, and settles.</summary>
    /// <param name="target">The bought item.</param>
    /// <param name="rest">The item's scale at rest.</param>
    /// <param name="spread">Sets how far a fan is open meanwhile; 1 is as far as before.</param>
    public static Tween Punch(this SceneObject target, float rest = 1, Action<float>? spread = null)
    {
        target.StopTweens();
        (target.Scale, target.Rotation) = (new Vector2(rest), 0);
        var punch = new Sequence()
            .Append(target.ScaleTo(0.6f * rest, RetractSeconds).With(Ease.InSine))
            .Join(target.SpinTo(Random.Shared.Next(2) == 0 ? Tilt : -Tilt, RetractSeconds).With(Ease.OutCirc))
            .Append(target.ScaleTo(1.3f * rest, PopSeconds).With(Ease.OutCirc))
            .Join(target.SpinTo(0, PopSeconds).With(Ease.OutBack))
            .Append(target.ScaleTo(rest, SettleSeconds).With(Ease.InOutSine));
        if (spread is null)
            return punch;
        var width = 1f;
        return punch
            .Insert(0, Spread(0.5f, RetractSeconds).With(Ease.OutCirc))
            .Insert(RetractSeconds, Spread(1.2f, PopSeconds).With(Ease.OutBack))
            .Insert(RetractSeconds + PopSeconds, Spread(1, PopSeconds).With(Ease.InOutSine));

        Tween Spread(float to, float seconds) => Tween.To(target, _ => width, (_, value) => spread(width = value), to, seconds);
    }

    /// <summary>The scale and the place at which the target covers another element.</summary>
    private static (Vector2 Scale, Vector2 Place) Fit(SceneObject target, SceneObject other)
    {
        target.StopTweens();
        var place = target.Parent!.FromWorld(other.GetWorldRect().Centre) - target.Position + target.Offset;
        return (target.GetScaleDelta(other), place);
    }
}
