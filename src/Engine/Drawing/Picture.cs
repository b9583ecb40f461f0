using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A picture in memory, ready to be drawn. After it is disposed of, it shows nothing.</summary>
public sealed class Picture(SKImage image) : IDisposable
{
    /// <summary>The most pixels that are held in memory. A small file can claim to hold a huge picture.</summary>
    public const int MostPixels = 40_000_000;

    /// <summary>No phone takes larger photos. Some JPEGs take up to 8 bytes of memory for each pixel, even if they are read smaller.</summary>
    private const int MostPixelsInFile = 250_000_000;

    private const int RowsAtOnce = 128;

    public SKImage Image { get; } = image;

    public int Width { get; } = image.Width;

    public int Height { get; } = image.Height;

    /// <summary>Reads a PNG or JPEG file. Null if it can't be read to its end, or has too many pixels.</summary>
    /// <param name="shorterSide">As many pixels are enough on the shorter side. A larger JPEG is read smaller, which takes less memory.</param>
    public static Picture? Decode(ReadOnlySpan<byte> file, int mostPixels = MostPixels, int shorterSide = int.MaxValue)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is null || (long)codec.Info.Width * codec.Info.Height > MostPixelsInFile)
            return null;

        // A JPEG can be read at any eighth of its size. The codec would take the nearest, which may be too small.
        var eighths = MathF.Ceiling(8f * shorterSide / Math.Min(codec.Info.Width, codec.Info.Height));
        var size = codec.GetScaledDimensions(MathF.Min(eighths / 8, 1));
        if ((long)size.Width * size.Height > mostPixels)
            return null;

        var info = new SKImageInfo(size.Width, size.Height, SKImageInfo.PlatformColorType, SKAlphaType.Premul);
        using var pixels = new SKBitmap();
        if (!pixels.TryAllocPixels(info) || codec.GetPixels(info, pixels.GetPixels()) != SKCodecResult.Success)
            return null;
        pixels.SetImmutable();
        return codec.EncodedOrigin == SKEncodedOrigin.TopLeft ? new Picture(SKImage.FromBitmap(pixels)) : Upright(pixels, codec.EncodedOrigin);
    }

    /// <summary>Draws once into a picture, which is then quick to show again and again.</summary>
    public static Picture Draw(int width, int height, Action<SKCanvas> draw)
    {
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(width, height)));
        using var drawing = recorder.EndRecording();
        using var pixels = new SKBitmap(new SKImageInfo(width, height, SKImageInfo.PlatformColorType, SKAlphaType.Premul));
        Tiles.Draw(drawing, pixels, Enumerable.Range(0, (height + RowsAtOnce - 1) / RowsAtOnce)
            .Select(band => SKRectI.Create(0, band * RowsAtOnce, width, Math.Min(RowsAtOnce, height - (band * RowsAtOnce)))));
        pixels.SetImmutable();
        return new Picture(SKImage.FromBitmap(pixels));
    }

    public byte[] EncodeJpeg(int quality) => Encode(SKEncodedImageFormat.Jpeg, quality);

    public byte[] EncodePng() => Encode(SKEncodedImageFormat.Png, 100);

    public void Dispose() => Image.Dispose();

    /// <summary>Turns a photo right side up: cameras store it as they were held, and note where its first row and its first column belong.</summary>
    private static Picture Upright(SKBitmap stored, SKEncodedOrigin origin)
    {
        var isTurned = origin >= SKEncodedOrigin.LeftTop;
        var (width, height) = isTurned ? (stored.Height, stored.Width) : (stored.Width, stored.Height);
        return Draw(width, height, canvas =>
        {
            if (origin is SKEncodedOrigin.TopRight or SKEncodedOrigin.BottomRight or SKEncodedOrigin.RightTop or SKEncodedOrigin.RightBottom)
                canvas.Scale(-1, 1, width / 2f, 0);
            if (origin is SKEncodedOrigin.BottomLeft or SKEncodedOrigin.BottomRight or SKEncodedOrigin.LeftBottom or SKEncodedOrigin.RightBottom)
                canvas.Scale(1, -1, 0, height / 2f);
            if (isTurned)
                canvas.Concat(new SKMatrix(0, 1, 0, 1, 0, 0, 0, 0, 1));
            canvas.DrawBitmap(stored, 0, 0, SKSamplingOptions.Default);
        });
    }

    private byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        using var data = Image.Encode(format, quality);
        return data.ToArray();
    }
}
