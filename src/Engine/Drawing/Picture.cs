using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A picture in memory, ready to be drawn. After it is disposed of, it shows nothing.</summary>
public sealed class Picture(SKImage image) : IDisposable
{
    /// <summary>A small file can claim to hold a huge picture. No camera takes larger ones than this.</summary>
    public const int MostPixels = 40_000_000;

    private const int RowsAtOnce = 128;

    public SKImage Image { get; } = image;

    public int Width { get; } = image.Width;

    public int Height { get; } = image.Height;

    /// <summary>Reads a PNG or JPEG file. Null if it can't be read to its end, or has too many pixels.</summary>
    public static Picture? Decode(ReadOnlySpan<byte> file, int mostPixels = MostPixels)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is null || (long)codec.Info.Width * codec.Info.Height > mostPixels)
            return null;

        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKImageInfo.PlatformColorType, SKAlphaType.Premul);
        using var pixels = new SKBitmap();
        if (!pixels.TryAllocPixels(info) || codec.GetPixels(info, pixels.GetPixels()) != SKCodecResult.Success)
            return null;
        pixels.SetImmutable();
        return new Picture(codec.EncodedOrigin == SKEncodedOrigin.TopLeft ? SKImage.FromBitmap(pixels) : Upright(data));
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

    /// <summary>Reads a photo with the right side up: cameras store it as they were held, and note how that was.</summary>
    private static SKImage Upright(SKData data)
    {
        using var stored = SKImage.FromEncodedData(data);
        return stored.ToRasterImage(ensurePixelData: true);
    }

    private byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        using var data = Image.Encode(format, quality);
        return data.ToArray();
    }
}
