/*
 * Checks that repainting only the areas reported by FrameChanges gives exactly the pixels of a
 * full drawing. A red and a blue square are drawn into a lasting bitmap, one named change is made
 * to them, and DrawChanges brings the bitmap up to date. A second bitmap gets the whole scene at
 * once, and the two must be equal byte for byte.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class FrameChangesTests : IDisposable
{
    /// <summary>
    /// The test gets the key and looks up its action here. The squares are 100 wide and lie 40
    /// apart on both axes, so they overlap, and a change of order or a removal shows in the pixels.
    /// </summary>
    private static readonly Dictionary<string, Action<SceneObject, SceneObject>> Changes = new()
    {
        ["nothing"] = (_, _) => { },
        ["a move"] = (red, _) => red.Position += new System.Numerics.Vector2(300, 0),
        ["a colour"] = (red, _) => red.Get<Box>()!.Fill = Color.White,
        ["a shadow"] = (red, _) => red.Get<Box>()!.Shadow = Shadow.High,
        ["a fading parent"] = (red, _) => red.Parent!.Opacity = 0.5f,
        ["the order"] = (red, _) => red.Order = 1,
        ["the place among siblings"] = (red, _) => red.MoveToFront(),
        ["a square removed"] = (_, blue) => blue.Destroy(),
        ["a square hidden"] = (_, blue) => blue.Active = false,
        ["a square added"] = (red, _) => Square(red.Parent!, "#00FF00", 60),
        ["a cut"] = (red, _) => (red.Parent!.Clips, red.Parent.Size) = (true, new(110, 110)),
    };

    private readonly GameLoop loop = new(new ManualTime());
    private readonly FrameChanges changes = new();
    /// <summary>
    /// Never cleared as a whole between drawings, so a changed place that is not reported keeps its
    /// old pixels and fails the comparison.
    /// </summary>
    private readonly SKBitmap kept = new(800, 600);

    public static TheoryData<string> Names => [.. Changes.Keys];

    [Theory]
    [MemberData(nameof(Names))]
    public void Drawing_only_where_something_changed_gives_the_whole_frame(string change)
    {
        loop.Scene.Root.Size = new(800, 600);
        var parent = new SceneObject("parent", loop.Scene.Root) { Size = new(400, 400) };
        var (red, blue) = (Square(parent, "#FF0000", 0), Square(parent, "#0000FF", 40));
        DrawChanges();

        Changes[change](red, blue);
        DrawChanges();

        using var whole = new SKBitmap(800, 600);
        using var canvas = new SKCanvas(whole);
        SceneDrawing.Draw(loop.Scene, canvas);
        Assert.True(whole.GetPixelSpan().SequenceEqual(kept.GetPixelSpan()));
        // Only the case without a change may report no area. The width limit below keeps a repaint
        // of the whole 800 from passing: even the move by 300 spans just 400 from the old left
        // edge to the new right one.
        Assert.Equal(change == "nothing", changes.Areas.Count == 0);
        Assert.DoesNotContain(changes.Areas, area => area.Width > 500);
    }

    public void Dispose()
    {
        kept.Dispose();
        loop.Dispose();
    }

    private static SceneObject Square(SceneObject parent, string color, float at)
    {
        var square = new SceneObject(color, parent) { Size = new(100), Position = new(at) };
        square.Add(new Box { Fill = Color.Parse(color) });
        return square;
    }

    private void DrawChanges()
    {
        loop.Step();
        using var recorder = new SKPictureRecorder();
        // The areas are known only after the scene has been gone through, so the frame is recorded
        // first and then played into each area.
        SceneDrawing.Draw(loop.Scene, recorder.BeginRecording(new SKRect(0, 0, 800, 600)), changes);
        using var frame = recorder.EndRecording();
        using var canvas = new SKCanvas(kept);
        foreach (var area in changes.Areas)
        {
            // Clips intersect, so without Save and Restore a second area would be cut down to its
            // overlap with the first. Clear obeys the clip and leaves the rest of the bitmap
            // alone.
            canvas.Save();
            canvas.ClipRect(area);
            canvas.Clear();
            canvas.DrawPicture(frame);
            canvas.Restore();
        }
    }
}
