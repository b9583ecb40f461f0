using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table.Chat;

/// <summary>An emote or a phrase of a player. It pops up, stays long enough to be read, and removes itself.</summary>
public sealed class ChatBubble(float twist, float showDuration) : Component
{
    private const float AutoCloseTime = 2;
    private const float HideDuration = 0.4f;

    protected override void Created()
    {
        this.ScaleTo(1, showDuration).From(Vector2.Zero).With(Ease.OutBack);
        this.TurnTo(0, showDuration).From(Random.Shared.NextSingle() > 0.5f ? twist : -twist).With(Ease.OutBack);
        After(AutoCloseTime, Hide);
    }

    private void Hide()
    {
        this.StopTweens();
        this.ScaleTo(0, HideDuration).With(Ease.InSine).Then(Object.Destroy);
    }
}
