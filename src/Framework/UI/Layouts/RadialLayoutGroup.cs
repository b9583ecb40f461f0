namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>How the children are spread over the circle. The names are fixed; on the screen, "clockwise" runs the other way.</summary>
public enum RadialFill
{
    None,
    Clockwise,
    CounterClockwise,
}

/// <summary>
/// Children on the ellipse that fills the rectangle, each about its own middle. Angles are in degrees, counter-clockwise from the right.
/// </summary>
public sealed class RadialLayoutGroup : LayoutGroup
{
    public float StartAngle { get; set => Set(ref field, value); }

    public RadialFill Fill { get; set => Set(ref field, value); }

    /// <summary>The angle between two children, if they aren't spread over the full circle.</summary>
    public float AngleBetweenChildren { get; set => Set(ref field, value); }

    public bool InvertLayout { get; set => Set(ref field, value); }

    /// <summary>The ring has a fixed size, which doesn't depend on its children.</summary>
    protected override Extent Measure(Axis axis) => default;

    protected override void Place(Axis axis)
    {
        var items = (InvertLayout ? Items.Reverse() : Items).ToArray();
        var step = Fill switch
        {
            RadialFill.Clockwise => 360f / items.Length,
            RadialFill.CounterClockwise => -360f / items.Length,
            _ => AngleBetweenChildren,
        };
        var radius = Room(axis) / 2;
        for (var i = 0; i < items.Length; i++)
        {
            var (sin, cos) = MathF.SinCos((StartAngle + (i * step)) * MathF.PI / 180);
            var length = Measure(items[i], axis).Preferred;
            Place(items[i], axis, radius + (radius * (axis == Axis.Horizontal ? cos : -sin)) - (length / 2), length);
        }
    }
}
