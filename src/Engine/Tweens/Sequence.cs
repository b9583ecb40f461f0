namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>Runs tweens one after the other or together, as one tween with its own delay, ease and passes.</summary>
public sealed class Sequence : Tween
{
    private readonly List<(double Start, Tween Tween)> steps = [];
    private double lastStart;
    private double reached;

    public Sequence()
        : base(0) => Ease = Ease.Linear;

    /// <summary>The tween begins when all before it have ended.</summary>
    public Sequence Append(Tween tween) => Insert(Length, tween);

    /// <summary>The tween begins together with the one added last.</summary>
    public Sequence Join(Tween tween) => Insert(lastStart, tween);

    /// <summary>The tween begins so many seconds after the sequence.</summary>
    public Sequence Insert(double start, Tween tween)
    {
        tween.IsStep = true;
        var place = steps.FindLastIndex(step => step.Start <= start) + 1;
        steps.Insert(place, (start, tween));
        lastStart = start;
        Length = Math.Max(Length, start + tween.Total);
        return this;
    }

    public Sequence Wait(double seconds) => Append(new Tween(seconds));

    /// <summary>Calls a step when all tweens before it have ended, and only once, even if the sequence goes back and forth.</summary>
    public Sequence Call(Action step) => Append(new Tween(0).Then(step));

    public override void Stop()
    {
        base.Stop();
        foreach (var (_, tween) in steps)
            tween.Stop();
    }

    internal override void StopOn(IScenePart part, ReadOnlySpan<Property> only)
    {
        foreach (var (_, tween) in steps)
            tween.StopOn(part, only);
        if (HasTarget == false)
            Stop();
    }

    private protected override bool? FindTarget()
    {
        bool? found = null;
        foreach (var (_, tween) in steps)
        {
            if (tween.HasTarget is not { } has)
                continue;
            if (has)
                return true;
            found = false;
        }
        return found;
    }

    private protected override void Apply(double done, bool tellsStart)
    {
        // When the sequence runs backward, the later steps are undone first.
        var time = done * Length;
        var forward = time >= reached;
        reached = time;
        for (var i = 0; i < steps.Count && !Stopped; i++)
        {
            var (start, tween) = steps[forward ? i : steps.Count - 1 - i];
            tween.Seek(time - start, tellsStart);
        }
    }
}
