using System.Text.Json;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Content;

/// <summary>Writes the files of one catalog into a folder, and their index at last.</summary>
internal sealed class CatalogWriter(string folder)
{
    public const string IndexName = "index.json";

    private const int JpegQuality = 90;

    private readonly List<CatalogFile> files = [];

    public int Count => files.Count;

    /// <summary>Adds a picture as PNG, which can have transparent parts.</summary>
    public void AddPicture(string key, int width, int height, Action<SKCanvas, SKRect> draw, params string[] labels)
    {
        using var picture = Draw(width, height, draw);
        Add(key, ".png", picture.EncodePng(), labels);
    }

    /// <summary>Adds a large picture without transparent parts as JPEG, which takes a tenth of the room.</summary>
    public void AddPhoto(string key, int width, int height, Action<SKCanvas, SKRect> draw)
    {
        using var picture = Draw(width, height, draw);
        Add(key, ".jpg", picture.EncodeJpeg(JpegQuality));
    }

    public void Add(string key, string ending, byte[] content, params string[] labels)
    {
        Directory.CreateDirectory(folder);
        File.WriteAllBytes(Path.Combine(folder, key + ending), content);
        files.Add(new CatalogFile(key + ending, content.Length, [key, .. labels]));
    }

    public void WriteIndex() => File.WriteAllBytes(
        Path.Combine(folder, IndexName), JsonSerializer.SerializeToUtf8Bytes(new ContentCatalog(files), CatalogJson.Default.ContentCatalog));

    private static Picture Draw(int width, int height, Action<SKCanvas, SKRect> draw) =>
        Picture.Draw(width, height, canvas => draw(canvas, SKRect.Create(width, height)));
}
