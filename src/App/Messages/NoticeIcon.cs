using SkiaSharp;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>What notices show beside their words, where nothing has a picture of its own.</summary>
public static class NoticeIcon
{
    /// <summary>Twice as large as notices show it, for dense displays.</summary>
    private const int Size = 88;

    /// <summary>A sign in white on a coloured ground.</summary>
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
        // Signs are drawn on a square of 24 units, which leaves some air here.
        canvas.Translate(Size / 2f, Size / 2f);
        canvas.Scale(Size / 34f);
        canvas.Translate(-12, -12);
        canvas.DrawPath(shape, line);
    });
}
