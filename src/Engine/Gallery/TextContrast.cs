using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>
/// Measures the contrast between each text of a scene and what lies behind it. It draws the scene with its texts and without them, and compares.
/// </summary>
public static class TextContrast
{
    private const double Least = 4.5;

    /// <summary>The share of a text's pixels that have its full colour. All others lie at the edges of its strokes.</summary>
    private const double StrokeShare = 0.1;

    /// <summary>The texts that are hard to read, with their contrast. Disabled buttons may be, so they are left out.</summary>
    public static IReadOnlyList<(string Text, double Contrast)> FindFaint(Scene scene)
    {
        var labels = scene.Root.FindAll<Label>().Where(label => label.IsActive && label.Text.Length > 0 && !IsOff(label.Object)).ToList();
        using var with = Draw(scene);
        var colors = labels.ConvertAll(label => label.Color);
        labels.ForEach(label => label.Color = Color.Clear);
        using var without = Draw(scene);
        foreach (var (label, color) in labels.Zip(colors))
            label.Color = color;
        return [.. labels.Select(label => (label.Text, Contrast(label, with, without))).Where(text => text.Item2 is > 0 and < Least)];
    }

    private static bool IsOff(SceneObject? part) => part is not null && (part.Get<Control>() is { CanBePressed: false } || IsOff(part.Parent));

    private static SKBitmap Draw(Scene scene)
    {
        var picture = new SKBitmap((int)scene.Root.Width, (int)scene.Root.Height);
        using var canvas = new SKCanvas(picture);
        SceneDrawing.Draw(scene, canvas);
        return picture;
    }

    /// <summary>The contrast of a text's strokes; 0 for a text that can't be seen.</summary>
    private static double Contrast(Label label, SKBitmap with, SKBitmap without)
    {
        var area = label.Object.Area;
        var corners = new[] { label.Object.ToWorld(area.Min), label.Object.ToWorld(area.Max) };
        var (left, right) = ((int)corners.Min(corner => corner.X), (int)corners.Max(corner => corner.X));
        var (top, bottom) = (with.Height - (int)corners.Max(corner => corner.Y), with.Height - (int)corners.Min(corner => corner.Y));
        var pixels = new List<double>();
        for (var y = Math.Max(0, top); y < Math.Min(with.Height, bottom); y++)
        {
            for (var x = Math.Max(0, left); x < Math.Min(with.Width, right); x++)
            {
                if (with.GetPixel(x, y) is var text && without.GetPixel(x, y) is var ground && text != ground)
                    pixels.Add(Read(text).ContrastTo(Read(ground)));
            }
        }
        return pixels.OrderDescending().ElementAtOrDefault((int)(pixels.Count * StrokeShare));
    }

    private static Color Read(SKColor pixel) => Color.FromBytes(pixel.Red, pixel.Green, pixel.Blue);
}
