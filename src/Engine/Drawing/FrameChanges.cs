using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// Finds the areas in which a frame differs from the last one, so that only these are drawn again. The canvas has to keep its pixels.
/// </summary>
public sealed class FrameChanges
{
    private readonly List<SKRectI> areas = [];
    private Dictionary<Graphic, Shown> before = [];
    private Dictionary<Graphic, Shown> now = [];
    private int topmost;

    /// <summary>Where the frame drawn last differs from the one before, in pixels. The areas may overlap and reach beyond the canvas.</summary>
    public IReadOnlyList<SKRectI> Areas => areas;

    internal void Begin()
    {
        (before, now) = (now, before);
        now.Clear();
        areas.Clear();
        topmost = -1;
    }

    internal void Add(Graphic graphic, SKCanvas canvas, SKRect box, float opacity)
    {
        var matrix = canvas.TotalMatrix;
        var look = new Look(graphic.Version, box, matrix, canvas.DeviceClipBounds, opacity);
        var shown = new Shown(look, SKRectI.Ceiling(matrix.MapRect(graphic.Reach(box)), outwards: true), now.Count);
        now.Add(graphic, shown);
        if (!before.Remove(graphic, out var old))
        {
            areas.Add(shown.Area);
        }
        else if (old.Look != look || old.Index < topmost)
        {
            // The graphic looks different, or an element that was above it is now below it.
            areas.Add(old.Area);
            areas.Add(shown.Area);
        }
        else
        {
            topmost = old.Index;
        }
    }

    /// <summary>Graphics that weren't drawn in this frame are gone, so their areas have changed, too.</summary>
    internal void End() => areas.AddRange(before.Values.Select(gone => gone.Area));

    private readonly record struct Look(int Version, SKRect Box, SKMatrix Matrix, SKRectI Clip, float Opacity);

    private readonly record struct Shown(Look Look, SKRectI Area, int Index);
}
