namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>Sets the size that an element wants, in place of its content. A value that isn't set here comes from the content.</summary>
public sealed class LayoutItem : LayoutPart
{
    public float? MinWidth { get; set => Set(ref field, value); }

    public float? MinHeight { get; set => Set(ref field, value); }

    public float? PreferredWidth { get; set => Set(ref field, value); }

    public float? PreferredHeight { get; set => Set(ref field, value); }

    /// <summary>The most width that the element asks for. Longer texts inside are cut from then on.</summary>
    public float? MaxWidth { get; set => Set(ref field, value); }

    /// <summary>The most height that the element asks for. A list inside scrolls from then on.</summary>
    public float? MaxHeight { get; set => Set(ref field, value); }

    /// <summary>The element's share of the room that is left over.</summary>
    public float? FlexibleWidth { get; set => Set(ref field, value); }

    public float? FlexibleHeight { get; set => Set(ref field, value); }

    /// <summary>Takes no room and is not moved by the layout above: a background, a badge on a corner.</summary>
    public bool Ignore { get; set => Set(ref field, value); }

    internal Extent Override(Axis axis, Extent wanted)
    {
        var (min, preferred, max, flexible) = axis == Axis.Horizontal
            ? (MinWidth, PreferredWidth, MaxWidth, FlexibleWidth)
            : (MinHeight, PreferredHeight, MaxHeight, FlexibleHeight);
        // If the preferred size is smaller than the content's least size, it becomes the least size.
        var least = min ?? MathF.Min(wanted.Min, preferred ?? wanted.Min);
        var most = max ?? float.PositiveInfinity;
        return new Extent(
            MathF.Min(most, least), MathF.Min(most, MathF.Max(least, preferred ?? wanted.Preferred)), flexible ?? wanted.Flexible);
    }
}
