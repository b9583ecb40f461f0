namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>Changes a property of a target from what it is when the tween starts.</summary>
public sealed class Tween<TTarget, T>(TTarget target, Property<TTarget, T> property, T to, double seconds) : Tween(seconds)
    where TTarget : class
{
    private readonly IScenePart? part = target as IScenePart;
    private T from = default!;
    private bool hasFrom;
    private double shown = double.NaN;

    /// <summary>Begins at another value. The target gets it now, even if the tween starts later.</summary>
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
        // A value that was shown already isn't set again: another tween of the sequence may have changed it since.
        if (done == shown)
            return;
        shown = done;
        property.Set(target, done == 1 ? to : property.Mix(from, to, (float)done));
    }
}
