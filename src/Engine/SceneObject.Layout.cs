using System.Numerics;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// How objects find their sizes: first all widths, from the top down, then all heights, since a text that wraps grows in height.
/// Objects that haven't changed since the last layout are skipped.
/// </summary>
public sealed partial class SceneObject
{
    /// <summary>A "size changed" callback may change sizes again, at most so many times within one frame.</summary>
    private const int MostRounds = 4;

    private bool layoutPending = true;
    private Extent? wantedWidth;
    private Extent? wantedHeight;
    private float wantedHeightAtWidth;

    /// <summary>The size that was set, even if a layout has changed it since; not a number where the content decides.</summary>
    private Vector2 ownSize = new(float.NaN);
    private Vector2 laidOutSize = new(float.NaN);

    /// <summary>Whether a layout of the parent has to find a place for this object.</summary>
    internal bool TakesRoom => Active && Get<LayoutItem>() is not { Ignore: true };

    /// <summary>Whether the parent's layout decides about this object's place and size.</summary>
    internal bool IsPlacedByParent => Parent?.Get<ILayout>() is Component { Enabled: true } && TakesRoom;

    /// <summary>Called by components whose content wants another size. The containers above are laid out before the next drawing.</summary>
    public void RequestLayout()
    {
        // If an object is marked already, so are all above it.
        for (var at = this; at is not null && !(at.layoutPending && at.wantedWidth is null && at.wantedHeight is null); at = at.Parent)
            (at.layoutPending, at.wantedWidth, at.wantedHeight) = (true, null, null);
    }

    /// <summary>How large the object wants to be; the height is asked for once the width is given.</summary>
    internal Extent Measure(Axis axis)
    {
        if (axis == Axis.Horizontal)
            return wantedWidth ??= Ask(axis);
        if (wantedHeight is null || wantedHeightAtWidth != Width)
            (wantedHeight, wantedHeightAtWidth) = (Ask(axis), Width);
        return wantedHeight.Value;
    }

    /// <summary>Gives the object its place and length along one axis, counted from the parent's left or upper edge.</summary>
    internal void Place(Axis axis, float from, float length)
    {
        var (min, max, offset) = (anchorMin, anchorMax, Offset);
        var i = (int)axis;
        min[i] = max[i] = i;
        offset[i] = axis == Axis.Horizontal ? from + (Pivot.X * length) : -from - ((1 - Pivot.Y) * length);
        Set(ref anchorMin, min);
        Set(ref anchorMax, max);
        Offset = offset;
        GiveLength(axis, length);
    }

    internal void GiveLength(Axis axis, float length)
    {
        var delta = sizeDelta;
        delta[(int)axis] = length - BetweenAnchors[(int)axis];
        Set(ref sizeDelta, delta);
    }

    /// <summary>Gives the object a size about the parent's middle.</summary>
    internal void GiveSizeInMiddle(Vector2 size)
    {
        // An object that is anchored to all corners notices when its parent's size changes.
        Set(ref anchorMin, Vector2.Zero);
        Set(ref anchorMax, Vector2.One);
        Pivot = Middle;
        Offset = Vector2.Zero;
        Set(ref sizeDelta, size - (Parent?.Size ?? Vector2.Zero));
    }

    internal void LayOut()
    {
        for (var round = 0; round < MostRounds && (layoutPending || Size != laidOutSize); round++)
        {
            var resized = new List<ISizeChanged>();
            LayOutWidths();
            LayOutHeights(resized);
            foreach (var component in resized)
                GameLoop.Guard(component.SizeChanged);
        }
    }

    private void LayOutWidths()
    {
        if (!layoutPending && Width == laidOutSize.X)
            return;
        PlaceAll(Axis.Horizontal);
        foreach (var child in children)
        {
            if (child.Active)
                child.LayOutWidths();
        }
    }

    private void LayOutHeights(List<ISizeChanged> resized)
    {
        if (!layoutPending && Size == laidOutSize)
            return;
        var width = Width;
        PlaceAll(Axis.Vertical);
        if (Width != width)
            LayOutWidths();
        foreach (var child in children)
        {
            if (child.Active)
                child.LayOutHeights(resized);
        }
        layoutPending = false;
        if (Size == laidOutSize)
            return;
        laidOutSize = Size;
        resized.AddRange(components.OfType<ISizeChanged>());
    }

    private void PlaceAll(Axis axis)
    {
        foreach (var component in components)
        {
            if (component is Fitter { Enabled: true } fitter)
                fitter.Fit(axis);
        }
        foreach (var component in components)
        {
            if (component is ILayout layout && component.Enabled)
                GameLoop.Guard(() => layout.Place(axis));
        }
    }

    /// <summary>Remembers a size that was set. An object that stretches with its parent has none of its own.</summary>
    private void Wish(Axis axis, Vector2 size)
    {
        var i = (int)axis;
        if (size[i] != sizeDelta[i])
            ownSize[i] = anchorMin[i] == anchorMax[i] ? size[i] : float.NaN;
    }

    private Extent Ask(Axis axis)
    {
        var own = ownSize[(int)axis];
        var wanted = float.IsNaN(own) || Get<FitContent>()?.Follows(axis) == true ? AskContent(axis) : new Extent(own, own);
        return Get<LayoutItem>()?.Override(axis, wanted) ?? wanted;
    }

    private Extent AskContent(Axis axis)
    {
        var wanted = default(Extent);
        foreach (var component in components)
        {
            if (component is not IMeasured measured)
                continue;
            GameLoop.Guard(() => wanted = Extent.Largest(
                wanted, axis == Axis.Horizontal ? measured.MeasureWidth() : measured.MeasureHeight(Width)));
        }
        return wanted;
    }
}
