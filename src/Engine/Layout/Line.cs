namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>Children side by side, from left to right.</summary>
public sealed class Row : Line
{
    public Row()
        : base(Axis.Horizontal) => Alignment = Align.Left;
}

/// <summary>Children one below the other.</summary>
public sealed class Column() : Line(Axis.Vertical);

/// <summary>Children one after the other along an axis.</summary>
public abstract class Line(Axis along) : LayoutGroup
{
    /// <summary>Whether all children are as long as the room across the line; otherwise only the flexible ones are.</summary>
    public bool Stretch { get; set => Set(ref field, value); }

    protected override Extent Measure(Axis axis)
    {
        var (sum, count) = (default(Extent), 0);
        foreach (var item in Items)
        {
            var wanted = Measure(item, axis);
            sum = axis == along ? sum + wanted : Extent.Largest(sum, wanted);
            count++;
        }
        var gaps = axis == along ? Spacing * Math.Max(0, count - 1) : 0;
        return sum + new Extent(gaps, gaps);
    }

    protected override void Place(Axis axis)
    {
        if (axis == along)
            PlaceAlong();
        else
            PlaceAcross(axis);
    }

    /// <summary>Where room is short, all shrink alike towards their least size; what is left over goes to the flexible ones.</summary>
    private void PlaceAlong()
    {
        var (sum, room) = (Measure(along), Room(along));
        var shrink = sum.Preferred > sum.Min ? Math.Clamp((room - sum.Min) / (sum.Preferred - sum.Min), 0, 1) : 1;
        var spare = MathF.Max(0, room - sum.Preferred);
        var share = sum.Flexible > 0 ? spare / sum.Flexible : 0;
        var at = sum.Flexible > 0 ? 0 : spare * Before(along);
        foreach (var item in Items)
        {
            var wanted = Measure(item, along);
            var length = float.Lerp(wanted.Min, wanted.Preferred, shrink) + (wanted.Flexible * share);
            Place(item, along, at, length);
            at += length + Spacing;
        }
    }

    private void PlaceAcross(Axis axis)
    {
        var room = Room(axis);
        foreach (var item in Items)
        {
            var wanted = Measure(item, axis);
            var length = Stretch || wanted.Flexible > 0 ? room : MathF.Max(wanted.Min, MathF.Min(wanted.Preferred, room));
            Place(item, axis, (room - length) * Before(axis), length);
        }
    }
}
