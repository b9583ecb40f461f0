using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>The timing of one direction of an animation, in seconds.</summary>
public sealed record UiAnimationDefinition(float Duration = 1, float Delay = 0, Ease Ease = Ease.InOutSine)
{
    public static readonly UiAnimationDefinition Default = new();
}
