using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table;

/// <summary>Moves cards. A card has only one movement at a time: a new one stops the old one where it is.</summary>
public static class CardAnimations
{
    public const double DefaultDuration = 0.5;

    public static Tween AnimateCard(
        this CardVisual card, CardPosition to, double duration = DefaultDuration, double delay = 0, Action? onStart = null) =>
        card.Animate(card.Object.GlideTo(to.Position, duration), to, duration, delay, onStart);

    /// <summary>Moves the card from another place, where it appears at once.</summary>
    public static Tween AnimateCardFrom(
        this CardVisual card, Vector2 from, CardPosition to, double duration = DefaultDuration, double delay = 0, Action? onStart = null) =>
        card.Animate(card.Object.GlideTo(to.Position, duration).From(from), to, duration, delay, onStart);

    /// <summary>Moves the card to its place by way of another one. Each part takes the usual time.</summary>
    public static Tween AnimateCardVia(this CardVisual card, Vector2 via, CardPosition to, double delay, Action? onStart = null)
    {
        var glide = new Sequence()
            .Append(card.Object.GlideTo(via, DefaultDuration))
            .Append(card.Object.GlideTo(to.Position, DefaultDuration).WhenStarted(onStart));
        return card.Animate(glide, to, DefaultDuration, delay, onStart);
    }

    /// <summary>Puts the card in its place without a movement.</summary>
    public static void AnimateCardFast(this CardVisual card, CardPosition to) => card.AnimateCard(to, 0).CompleteQuietly();

    private static Tween Animate(this CardVisual card, Tween glide, CardPosition to, double duration, double delay, Action? onStart)
    {
        // A hidden joke: while F is held, some cards turn a somersault.
        var spins = GameLoop.Current.Keys.IsHeld(Key.F) && Random.Shared.NextSingle() > 0.8f;
        return card.Move(to, new Sequence()
            .Append(glide)
            .Join(spins ? card.SpinTo(to.Angle + 360, duration) : card.TurnTo(to.Angle, duration))
            .Join(card.ScaleTo(to.Scale, duration))
            .After(delay)
            .WhenStarted(onStart));
    }
}
