namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>How long an element wants to be along one axis: at least, if there is room, and its share of what is left over.</summary>
public readonly record struct Extent(float Min, float Preferred, float Flexible = 0)
{
    public static Extent operator +(Extent one, Extent other) =>
        new(one.Min + other.Min, one.Preferred + other.Preferred, one.Flexible + other.Flexible);

    public static Extent Largest(Extent one, Extent other) => new(
        MathF.Max(one.Min, other.Min), MathF.Max(one.Preferred, other.Preferred), MathF.Max(one.Flexible, other.Flexible));
}

/// <summary>
/// Implemented by components whose content decides how large their object wants to be: texts, pictures, rows of children.
/// When that changes they call <see cref="SceneObject.RequestLayout"/>.
/// </summary>
public interface IMeasured
{
    Extent MeasureWidth();

    /// <summary>Asked once the width is known, since a text that wraps grows in height.</summary>
    Extent MeasureHeight(float width);
}
