using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>Dots that grow and shrink one after the other, while the app is busy. Fewer than three stay still.</summary>
public sealed class PulsatingDots : Component
{
    private const int MinDotsCount = 3;

    private int current;
    private bool isGoingRight;
    private ScheduledCall? next;

    /// <summary>Whether the pulse comes back from the last dot, in place of beginning anew with the first.</summary>
    public bool IsPingPongAnimation { get; init; } = true;

    /// <summary>Whether a dot at the end pulses only once when the pulse turns there.</summary>
    public bool SkipEndsOnLoop { get; init; } = true;

    /// <summary>Whether a dot begins before the one before it has ended.</summary>
    public bool IsZenAnimation { get; init; }

    /// <summary>How many seconds earlier it begins.</summary>
    public float ZenAnimationBeginTime { get; init; } = 0.3f;

    /// <summary>The seconds in which a dot grows, and those in which it shrinks.</summary>
    public float DotAnimationSpeed { get; init; } = 1;

    public float DotMaxScale { get; init; } = 3;

    /// <summary>Whether a dot shrinks slowly after it has grown. Otherwise it stays large until its next turn.</summary>
    public bool IsInOut { get; init; } = true;

    public int Count { get; init; } = MinDotsCount;

    /// <summary>The diameter of a small dot.</summary>
    public float Size { get; init; } = 6;

    private int Loops => IsInOut ? 2 : 1;

    protected override void Created()
    {
        for (var i = 0; i < Count; i++)
            new SceneObject("dot", Object) { Size = new(Size) }.Add(new Box { Fill = Theme.Accent, Radius = Size / 2 });
    }

    protected override void Activated()
    {
        (current, isGoingRight) = (0, true);
        if (Count >= MinDotsCount)
            Pulse();
    }

    protected override void Deactivated()
    {
        next?.Dispose();
        foreach (var dot in Object.Children)
            Rest(dot);
    }

    private static void Rest(SceneObject dot)
    {
        dot.StopTweens();
        dot.Scale = Vector2.One;
    }

    private void Pulse()
    {
        var dot = Object.Children[current];
        Rest(dot);
        dot.ScaleTo(DotMaxScale, DotAnimationSpeed).With(Ease.OutCubic).BackAndForth(Loops);
        next = After((DotAnimationSpeed * Loops) - (IsZenAnimation ? ZenAnimationBeginTime : 0), () =>
        {
            current = FindNext();
            Pulse();
        });
    }

    private int FindNext()
    {
        if (!IsPingPongAnimation)
            return (current + 1) % Count;
        var neighbour = current + (isGoingRight ? 1 : -1);
        if (neighbour >= 0 && neighbour < Count)
            return neighbour;
        isGoingRight = !isGoingRight;
        return !SkipEndsOnLoop ? current : isGoingRight ? 1 : Count - 2;
    }
}
