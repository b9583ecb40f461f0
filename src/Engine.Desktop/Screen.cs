using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>What a window's picture is drawn on.</summary>
internal abstract class Screen : IDisposable
{
    /// <summary>Draws one frame, that many pixels large, and shows it.</summary>
    public abstract void Show(int width, int height, Action<SKCanvas> draw);

    public abstract void Dispose();
}
