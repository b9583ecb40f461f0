using SkiaSharp;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>Draws the scene: the window's frames and pictures without a window come from the same code.</summary>
public static class SceneDrawing
{
    /// <param name="scene">What to draw.</param>
    /// <param name="canvas">What to draw on.</param>
    /// <param name="changes">Learns where the drawing differs from the last one it saw.</param>
    public static void Draw(Scene scene, SKCanvas canvas, FrameChanges? changes = null)
    {
        changes?.Begin();
        DrawnArtworks.Shared.BeginFrame(canvas.DeviceClipBounds.Size);
        using var painter = new Painter(canvas);
        canvas.Save();
        // The scene's y grows upward from the lower left corner, the canvas' downward from the upper left.
        canvas.Translate(0, scene.Root.Height);
        foreach (var child in scene.Root.ChildrenAsDrawn)
            Draw(child, painter, 1, clipped: false, changes);
        canvas.Restore();
        changes?.End();
    }

    /// <summary>Draws the scene as the window would show it at this size, and writes it as a PNG file, or as a JPEG if it is named so.</summary>
    public static void WritePicture(Scene scene, string path)
    {
        var (width, height) = ((int)scene.Root.Width, (int)scene.Root.Height);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.Clear(SKColors.Black);
        Draw(scene, surface.Canvas);
        using var pixels = surface.PeekPixels();
        // The strongest compression of a PNG would take most of the time.
        using var data = Path.GetExtension(path) == ".jpg"
            ? pixels.Encode(SKEncodedImageFormat.Jpeg, quality: 85)!
            : pixels.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, 4))!;
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        using var file = File.Create(path);
        data.SaveTo(file);
    }

    private static void Draw(SceneObject part, Painter painter, float opacity, bool clipped, FrameChanges? changes)
    {
        opacity *= part.Opacity;
        if (!part.IsActive || opacity <= 0)
            return;

        var canvas = painter.Canvas;
        var (place, scale, size) = (part.Position, part.Scale, part.Size);
        var left = -part.Pivot.X * size.X;
        var top = -(1 - part.Pivot.Y) * size.Y;
        var box = new SKRect(left, top, left + size.X, top + size.Y);

        canvas.Save();
        canvas.Translate(place.X, -place.Y);
        if (part.Rotation != 0)
            canvas.RotateDegrees(-part.Rotation);
        if (scale != System.Numerics.Vector2.One)
            canvas.Scale(scale.X, scale.Y);

        // In a scrolled view, elements out of sight are skipped. A layout group's children lie within it, so they are skipped with it.
        if (clipped && (part.Children.Count == 0 || part.Get<LayoutGroup>() is not null)
            && canvas.QuickReject(SKRect.Inflate(box, Graphic.Margin, Graphic.Margin)))
        {
            canvas.Restore();
            return;
        }
        foreach (var component in part.Components)
        {
            if (component is not Graphic { IsActive: true } graphic)
                continue;
            painter.Opacity = opacity;
            changes?.Add(graphic, canvas, box, opacity);
            graphic.Draw(painter, box);
        }
        if (part.Clips)
            canvas.ClipRect(new(box.Left, box.Top, box.Right + part.ClipsBeyond.X, box.Bottom + part.ClipsBeyond.Y), antialias: true);
        foreach (var child in part.ChildrenAsDrawn)
            Draw(child, painter, opacity, clipped || part.Clips, changes);
        canvas.Restore();
    }
}
