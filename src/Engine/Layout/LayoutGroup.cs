using System.Numerics;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>
/// Places the children of its object, and wants as much room as they need. Destroyed and inactive children do not count.
/// A disabled group leaves them where they are.
/// </summary>
public abstract class LayoutGroup : LayoutPart, IMeasured, ILayout
{
    public Insets Padding { get; set => Set(ref field, value); }

    /// <summary>The gap between neighbours.</summary>
    public float Spacing { get; set => Set(ref field, value); }

    /// <summary>Where the children stand in room they do not fill; see <see cref="Align"/>.</summary>
    public Vector2 Alignment { get; set => Set(ref field, value); } = Align.UpperLeft;

    /// <summary>The children that take room, in tree order.</summary>
    protected IEnumerable<SceneObject> Items => Object.Children.Where(child => child.TakesRoom);

    public Extent MeasureWidth() => Padded(Axis.Horizontal);

    public Extent MeasureHeight(float width) => Padded(Axis.Vertical);

    void ILayout.Place(Axis axis) => Place(axis);

    /// <summary>How much room the children want, without the padding. The widths are settled before the first height is asked for.</summary>
    protected abstract Extent Measure(Axis axis);

    /// <summary>Gives all children their place and length along one axis.</summary>
    protected abstract void Place(Axis axis);

    /// <summary>How much room there is for the children.</summary>
    protected float Room(Axis axis) => MathF.Max(0, Object.Size[(int)axis] - Padding.Both(axis));

    /// <summary>How large a child wants to be.</summary>
    protected static Extent Measure(SceneObject item, Axis axis) => item.Measure(axis);

    /// <summary>Places a child, counted from the left or upper edge of the room.</summary>
    protected void Place(SceneObject item, Axis axis, float from, float length) =>
        item.Place(axis, Padding.Before(axis) + from, length);

    /// <summary>Which part of the spare room lies before the children.</summary>
    protected float Before(Axis axis) => axis == Axis.Horizontal ? Alignment.X : 1 - Alignment.Y;

    private Extent Padded(Axis axis)
    {
        var padding = Padding.Both(axis);
        return Measure(axis) + new Extent(padding, padding);
    }
}
