using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>
/// Remembers what the last frame showed, to tell where the next one differs: only there it has to be drawn.
/// For a canvas that keeps its pixels.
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
            // It looks different, or something that was above it is below it now.
            areas.Add(old.Area);
            areas.Add(shown.Area);
        }
        else
        {
            topmost = old.Index;
        }
    }

    /// <summary>What was not drawn again has gone.</summary>
    internal void End() => areas.AddRange(before.Values.Select(gone => gone.Area));

    private readonly record struct Look(int Version, SKRect Box, SKMatrix Matrix, SKRectI Clip, float Opacity);

    private readonly record struct Shown(Look Look, SKRectI Area, int Index);
}
