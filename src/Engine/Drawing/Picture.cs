using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A picture in memory, ready to be drawn.</summary>
public sealed class Picture(SKImage image) : IDisposable
{
    /// <summary>A file of a few kilobytes can say that it is as large as a house. No camera takes larger pictures than this.</summary>
    private const long MostPixels = 40_000_000;

    private const int RowsAtOnce = 128;

    /// <summary>Once it was disposed of, the library would take the whole app down with it.</summary>
    public SKImage Image => image.Handle != 0 ? image : throw new ObjectDisposedException(nameof(Picture));

    public int Width => Image.Width;

    public int Height => Image.Height;

    /// <summary>Reads a PNG or JPEG file. What cannot be read to its end, or would take too much memory, is no picture.</summary>
    public static Picture? Decode(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is null || (long)codec.Info.Width * codec.Info.Height > MostPixels)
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

    public void Dispose() => image.Dispose();

    /// <summary>Cameras store a photo as they were held and note which side is up; this reading follows the note.</summary>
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
