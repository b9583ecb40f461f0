namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>An open camera. It can be read from any thread, but not from two at a time. Disposing it closes it.</summary>
public interface ICamera : IDisposable
{
    /// <summary>Whether the camera was unplugged, or shows nothing for another reason.</summary>
    bool IsGone { get; }

    /// <summary>The middle of the newest frame, in this size. Null if there is none since the last call.</summary>
    Picture? Read(int width, int height);
}
