/*
 * Keeps padding per edge and sums it by axis, so layout code can treat width and height alike.
 */
namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>Distances from the four edges of a rectangle, inward.</summary>
public readonly record struct Insets(float Left, float Top, float Right, float Bottom)
{
    public Insets(float sides, float topAndBottom)
        : this(sides, topAndBottom, sides, topAndBottom)
    {
    }

    /// <summary>
    /// A padding of 8 takes 16 from the room on either axis.
    /// </summary>
    public static implicit operator Insets(float all) => new(all, all);

    internal float Before(Axis axis) => axis == Axis.Horizontal ? Left : Top;

    internal float Both(Axis axis) => axis == Axis.Horizontal ? Left + Right : Top + Bottom;
}
