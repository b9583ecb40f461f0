using System.Collections.Concurrent;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>The app's font. A face is read when it is first asked for, so a server that draws nothing loads nothing.</summary>
public static class Fonts
{
    private static readonly ConcurrentDictionary<(FontWeight, bool), SKTypeface> Loaded = new();

    /// <summary>The font's face of a weight. Only Regular and Bold have their own italic; the other weights use that of Bold.</summary>
    public static SKTypeface Get(FontWeight weight, bool italic = false)
    {
        if (italic && weight != FontWeight.Regular)
            weight = FontWeight.Bold;
        return Loaded.GetOrAdd((weight, italic), face => Load($"{face.Item1}{(face.Item2 ? "Italic" : "")}.ttf"));
    }

    private static SKTypeface Load(string resource)
    {
        using var stream = typeof(Fonts).Assembly.GetManifestResourceStream(resource)
            ?? throw new InvalidOperationException($"The font {resource} is not part of the engine.");

        return SKTypeface.FromStream(stream);
    }
}
