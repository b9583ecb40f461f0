namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>Changes a property of a target from what it is when the tween starts.</summary>
public sealed class Tween<TTarget, T>(TTarget target, Property<TTarget, T> property, T to, double seconds) : Tween(seconds)
    where TTarget : class
{
    private readonly IScenePart? part = target as IScenePart;
    private T from = default!;
    private bool hasFrom;
    private double shown = double.NaN;

    /// <summary>Begins at another value, which the target has from now on, even while the tween is still delayed.</summary>
    public Tween<TTarget, T> From(T start)
    {
        (from, hasFrom) = (start, true);
        property.Set(target, start);
        return this;
    }

    internal override void StopOn(IScenePart other, ReadOnlySpan<Property> only)
    {
        var same = part is not null && (part == other || part == other.Object || part.Object == other);
        if (same && (only.IsEmpty || only.Contains(property)))
            Stop();
    }

    private protected override bool? FindTarget() => part is null || part.Exists();

    private protected override void Apply(double done, bool tellsStart)
    {
        if (!hasFrom)
            (from, hasFrom) = (property.Get(target), true);
        // Another tween of a sequence may have gone on from here.
        if (done == shown)
            return;
        shown = done;
        property.Set(target, done == 1 ? to : property.Mix(from, to, (float)done));
    }
}
