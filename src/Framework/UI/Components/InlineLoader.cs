/*
 * Runs a wave through a row of pips. While one grows, the one before it shrinks, and the end of
 * the growth starts the next step. Activated starts this loop, and Deactivated stops the tweens
 * that carry it on.
 */
using Tavorin.Nimbrel.Engine.Tweens;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Dots that grow one after the other while the app waits for something.</summary>
public sealed class InlineLoader : Component
{
    private const float Small = 0.7f;
    private const float StepSeconds = 0.5f;

    private int currentIndex;

    public static InlineLoader Make(int pips = 3, float size = 16)
    {
        var row = Row(spacing: size * 0.6f);
        for (var i = 0; i < pips; i++)
        {
            var pip = new SceneObject("pip", row) { Size = new(size), Scale = new(Small) };
            pip.Add(new Box { Fill = Theme.Accent, Radius = size });
        }
        return row.Add(new InlineLoader());
    }

    protected override void Activated() => Grow();

    protected override void Deactivated()
    {
        foreach (var pip in Object.Children)
            pip.StopTweens();
    }

    private void Grow()
    {
        var pips = Object.Children;
        // Adding Count keeps the index from falling below 0: with 3 pips and currentIndex 0, (0 +
        // 3 - 1) % 3 gives 2, the last pip.
        pips[(currentIndex + pips.Count - 1) % pips.Count].ScaleTo(Small, StepSeconds).With(Ease.OutSine);
        pips[currentIndex].ScaleTo(1, StepSeconds).With(Ease.InSine).Then(() =>
        {
            currentIndex = (currentIndex + 1) % pips.Count;
            Grow();
        });
    }
}
