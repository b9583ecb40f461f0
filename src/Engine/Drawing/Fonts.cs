using System.Collections.Concurrent;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>The app's own font, Open Sans, in all weights it is drawn in.</summary>
public static class Fonts
{
    private static readonly (int Weight, string Name)[] Weights =
        [(400, "Regular"), (500, "Medium"), (600, "SemiBold"), (700, "Bold"), (800, "ExtraBold")];

    private static readonly ConcurrentDictionary<string, SKTypeface> Loaded = new();

    /// <summary>The face whose weight (400 is regular, 700 bold) comes closest.</summary>
    public static SKTypeface Get(int weight = 400, bool italic = false)
    {
        var name = Weights.MinBy(face => Math.Abs(face.Weight - weight)).Name + (italic ? "Italic" : "");
        return Loaded.GetOrAdd(name == "RegularItalic" ? "Italic" : name, Load);
    }

    private static SKTypeface Load(string name)
    {
        using var file = typeof(Fonts).Assembly.GetManifestResourceStream($"Fonts/OpenSans-{name}.ttf")
            ?? throw new FileNotFoundException($"The font OpenSans-{name} is not part of the engine.");
        return SKTypeface.FromStream(file);
    }
}
