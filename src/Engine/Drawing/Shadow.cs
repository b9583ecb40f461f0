using System.Collections.Concurrent;
using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A soft shadow: how far it is blurred, how far it falls below, and its colour.</summary>
public readonly record struct Shadow(float Blur, float Drop, Color Color)
{
    private static readonly ConcurrentDictionary<float, SKMaskFilter> Blurs = new();

    /// <summary>The shadow of elements that lie on the table or the page.</summary>
    public static readonly Shadow Soft = new(14, 5, new Color(0, 0, 0, 0.32f));

    /// <summary>The shadow of elements above all others: dialogs and menus.</summary>
    public static readonly Shadow High = new(40, 16, new Color(0, 0, 0, 0.45f));

    internal SKMaskFilter Filter => Blurs.GetOrAdd(Blur, blur => SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur / 2));
}
