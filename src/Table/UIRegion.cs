namespace Tavorin.Zorvik.Table;

/// <summary>Marks an element of a screen as a region of the table, so that the screen's own layout decides where it lies.</summary>
/// <param name="data">The region but for its place.</param>
public sealed class UIRegion(RegionData data) : Component
{
    /// <summary>The region where it lies now, seen from the element that the table covers.</summary>
    public RegionData GetData(SceneObject reference)
    {
        var corners = Object.WorldCorners();
        var (min, max) = (reference.FromWorld(corners[0]), reference.FromWorld(corners[2]));
        return data with { Rect = new Area((min - reference.Area.Min) / reference.Size, (max - min) / reference.Size) };
    }
}
