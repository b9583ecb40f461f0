using SkiaSharp;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>Draws icons for notices that have no picture of their own.</summary>
public static class NoticeIcon
{
    /// <summary>Twice the size at which notices show the icon, for dense displays.</summary>
    private const int Size = 88;

    /// <summary>A white icon on a coloured ground.</summary>
    public static Picture Of(IconShape icon, Color ground) => Picture.Draw(Size, Size, canvas =>
    {
        canvas.Clear(new SKColor((byte)(ground.R * 255), (byte)(ground.G * 255), (byte)(ground.B * 255)));
        using var shape = SKPath.ParseSvgPathData(icon.Path);
        using var line = new SKPaint
        {
            Color = SKColors.White,
            IsStroke = true,
            StrokeWidth = 2,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
            IsAntialias = true,
        };
        // Icons are drawn on a square of 24 units. Here they get a margin of 5 units.
        canvas.Translate(Size / 2f, Size / 2f);
        canvas.Scale(Size / 34f);
        canvas.Translate(-12, -12);
        canvas.DrawPath(shape, line);
    });
}
