using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A made-up camera that sees a ball moving from left to right: for tests, and for machines without a camera.</summary>
public sealed class BallCamera(SKColor ball) : ICamera
{
    private const double SecondsAcross = 3;
    private const int FramesInOneSecond = 15;

    private readonly GameLoop loop = GameLoop.Current;
    private long lastFrame = -1;

    /// <summary>Whether it wasn't disposed of yet.</summary>
    public bool IsOpen { get; private set; } = true;

    public bool IsGone { get; set; }

    public Picture? Read(int width, int height)
    {
        var seconds = loop.WallTime.TotalSeconds;
        var frame = (long)(seconds * FramesInOneSecond);
        if (frame == lastFrame || IsGone || !IsOpen)
            return null;
        lastFrame = frame;
        return Picture.Draw(width, height, canvas =>
        {
            canvas.Clear(SKColors.DarkSlateGray);
            using var paint = new SKPaint { Color = ball, IsAntialias = true };
            canvas.DrawCircle((float)(seconds / SecondsAcross % 1) * width, height / 2f, height / 4f, paint);
        });
    }

    public void Dispose() => IsOpen = false;
}
