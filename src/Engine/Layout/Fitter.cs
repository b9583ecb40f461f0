using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>A component that decides about its own object's size, unless the parent's layout does.</summary>
public abstract class Fitter : LayoutPart
{
    internal abstract void Fit(Axis axis);
}

/// <summary>The object is as large as its content wants to be.</summary>
public sealed class FitContent : Fitter
{
    public bool Width { get; set => Set(ref field, value); } = true;

    public bool Height { get; set => Set(ref field, value); } = true;

    internal override void Fit(Axis axis)
    {
        if (Follows(axis) && !Object.IsPlacedByParent)
            Object.GiveLength(axis, Object.Measure(axis).Preferred);
    }

    internal bool Follows(Axis axis) => axis == Axis.Horizontal ? Width : Height;
}

/// <summary>The object keeps its proportions and stands in the middle of its parent.</summary>
public sealed class AspectFit : Fitter
{
    /// <summary>Width divided by height.</summary>
    public float Ratio { get; set => Set(ref field, value); } = 1;

    /// <summary>Whether the parent is filled and cuts off what overflows; otherwise the whole object lies inside.</summary>
    public bool Fills { get; set => Set(ref field, value); }

    internal override void Fit(Axis axis)
    {
        // Both lengths depend on the parent's width and height, and its height is known last.
        if (axis == Axis.Horizontal || Object.Parent is not { } parent || Object.IsPlacedByParent || !(Ratio > 0))
            return;
        if (Fills)
            parent.Clips = true;
        var atFullHeight = parent.Height * Ratio;
        var width = Fills ? MathF.Max(parent.Width, atFullHeight) : MathF.Min(parent.Width, atFullHeight);
        Object.GiveSizeInMiddle(new Vector2(width, width / Ratio));
    }
}
