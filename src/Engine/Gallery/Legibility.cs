using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Text;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Gallery;

/// <summary>Finds texts that are hard to read. Texts that a dialog dims are left out.</summary>
public static class Legibility
{
    private const double LeastContrast = 4.5;

    /// <summary>In a window of 1280 x 720. Texts grow and shrink with the window.</summary>
    private const float LeastSize = 14;

    /// <summary>The share of a text's pixels that have its full colour. All others lie at the edges of its strokes.</summary>
    private const double StrokeShare = 0.1;

    /// <summary>
    /// The texts with too little contrast to what lies behind them, each with its contrast. The scene is drawn with its texts and without them,
    /// and the two pictures are compared. Disabled buttons may be faint, so they are left out.
    /// </summary>
    public static IReadOnlyList<(string Text, double Contrast)> FindFaint(Scene scene)
    {
        var labels = FindTexts(scene).Where(label => !IsOff(label.Object)).ToList();
        using var with = Draw(scene);
        var colors = labels.ConvertAll(label => label.Color);
        labels.ForEach(label => label.Color = Color.Clear);
        using var without = Draw(scene);
        foreach (var (label, color) in labels.Zip(colors))
            label.Color = color;
        return [.. labels.Select(label => (label.Text, Contrast(label, with, without))).Where(text => text.Item2 is > 0 and < LeastContrast)];
    }

    /// <summary>The texts that are too small, with their size.</summary>
    public static IReadOnlyList<(string Text, double Size)> FindSmall(Scene scene)
    {
        var window = scene.Root.Size / Canvas.ReferenceSize;
        var scale = MathF.Min(window.X, window.Y);
        return
        [
            .. FindTexts(scene).Select(label => (label.Text, Math.Round(label.FontSize * label.Object.WorldScale.Y / scale, 1)))
                .Where(text => text.Item2 is > 0 and < LeastSize),
        ];
    }

    /// <summary>The texts that end in an ellipsis, with the width that is missing to show each on one line.</summary>
    public static IReadOnlyList<(string Text, double Missing)> FindCut(Scene scene) =>
        [.. FindTexts(scene).Where(label => label.IsCut).Select(label => (label.Text, (double)(label.TextSize.X - label.Object.Width)))];

    /// <summary>The visible texts in front of the topmost veil.</summary>
    private static IEnumerable<Label> FindTexts(Scene scene) => scene.Root.FindAllAsDrawn<Graphic>()
        .Where(graphic => graphic.IsActive && IsSeen(graphic.Object)).Reverse()
        .TakeWhile(graphic => graphic is not Box box || box.Fill != Theme.Veil)
        .OfType<Label>().Where(label => label.Text.Length > 0).Reverse();

    private static bool IsSeen(SceneObject? part) => part is null || (part.Opacity > 0 && IsSeen(part.Parent));

    private static bool IsOff(SceneObject? part) => part is not null
        && (part.Get<Control>() is { CanBePressed: false } or { ShowAs: ControlState.Disabled } || IsOff(part.Parent));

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
