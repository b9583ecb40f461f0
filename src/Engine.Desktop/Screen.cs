using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The part of a window that draws its picture and shows it.</summary>
internal abstract class Screen : IDisposable
{
    /// <summary>Draws one frame, that many pixels large, and shows it.</summary>
    /// <param name="width">In pixels.</param>
    /// <param name="height">In pixels.</param>
    /// <param name="draw">Draws the whole frame, and notes the changes if it is asked to.</param>
    public abstract void Show(int width, int height, Action<SKCanvas, FrameChanges?> draw);

    /// <summary>Called when the window has lost its picture, such as after another window lay over it.</summary>
    public virtual void Uncovered()
    {
    }

    public abstract void Dispose();
}
