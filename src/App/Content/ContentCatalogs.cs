using System.Text.Json;
using System.Text.Json.Serialization;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.App.Content;

/// <summary>A catalog as its index tells it. The files lie beside the index, in a folder here or on the web.</summary>
public sealed record ContentCatalog(IReadOnlyList<CatalogFile> Files);

/// <summary>A picture or a text of a catalog.</summary>
/// <param name="Name">That of the file.</param>
/// <param name="Size">In bytes.</param>
/// <param name="Keys">What it is found under. The first key is its own; the others, such as "Back", may be those of many.</param>
public sealed record CatalogFile(string Name, long Size, IReadOnlyList<string> Keys);

/// <summary>A picture of a catalog. Its name says what it shows.</summary>
public sealed record CatalogSprite(string Name, byte[] File)
{
    public CardSide Side => new(halo => Artworks.Of(File, halo));

    public Artwork Artwork => Artworks.Of(File);

    public Artwork Backdrop => Artworks.BackdropOf(File);
}

/// <summary>Finds art and texts by key in all catalogs that have been loaded. What was loaded once stays.</summary>
public sealed class ContentCatalogs(MediaAssetManager media)
{
    private readonly List<Entry> entries = [];
    private readonly Dictionary<Uri, Task<CatalogSprite?>> sprites = [];

    /// <summary>The first keys of all files, in the order of the catalogs.</summary>
    public IEnumerable<string> Keys => entries.Select(entry => entry.File.Keys[0]);

    /// <summary>Makes the keys of a catalog known. Its files are loaded when they are needed.</summary>
    /// <param name="path">The index, in a folder or on the web.</param>
    public async Task Load(string path)
    {
        var index = AddressOf(path);
        var catalog = JsonSerializer.Deserialize(await Read(index), CatalogJson.Default.ContentCatalog)!;
        entries.AddRange(catalog.Files.Select(file => new Entry(PlaceOf(file.Name, index), file)).ToList());
    }

    /// <summary>The first keys of all that is found under a key, in the order of the catalogs.</summary>
    public IReadOnlyList<string> GetLocations(string key) => [.. Find(key).Select(entry => entry.File.Keys[0])];

    /// <summary>Null if the file is no picture. It fails if there is no file.</summary>
    public Task<CatalogSprite?> LoadSprite(string key) => Load(FindOne(key));

    /// <summary>All pictures that are found under any of these keys, each once.</summary>
    public async Task<IReadOnlyList<CatalogSprite>> LoadSprites(IEnumerable<string> keys)
    {
        var wanted = keys.ToHashSet();
        var found = await Task.WhenAll(entries.Where(entry => entry.File.Keys.Any(wanted.Contains)).Select(Load));
        return [.. found.OfType<CatalogSprite>()];
    }

    public async Task<string> LoadText(string key)
    {
        using var text = new StreamReader(new MemoryStream(await Read(FindOne(key))));
        return text.ReadToEnd();
    }

    /// <summary>What lies at an address, in a folder or on the web. Without a size it is what lies there now.</summary>
    internal Task<byte[]> Read(Uri address, long size = 0) =>
        address.IsFile ? File.ReadAllBytesAsync(address.LocalPath) : media.Load(address.AbsoluteUri, size);

    internal static Uri AddressOf(string path) => new(path.Contains("://", StringComparison.Ordinal) ? path : Path.GetFullPath(path));

    /// <summary>A catalog has files of its own folder only, whatever it says.</summary>
    private static Uri PlaceOf(string name, Uri index) => name is "" or "." or ".." || name.AsSpan().ContainsAny('/', '\\')
        ? throw new FormatException($"\"{name}\" is no name of a file.")
        : new Uri(index, Uri.EscapeDataString(name));

    private Task<byte[]> Read(Entry entry) => Read(entry.Place, entry.File.Size);

    /// <summary>Four players with the same deck load it once. What has failed, or was no picture, is tried again.</summary>
    private Task<CatalogSprite?> Load(Entry entry)
    {
        if (!sprites.TryGetValue(entry.Place, out var sprite) || sprite.IsFaulted || sprite is { IsCompletedSuccessfully: true, Result: null })
            sprites[entry.Place] = sprite = LoadAnew(entry);
        return sprite;
    }

    private async Task<CatalogSprite?> LoadAnew(Entry entry)
    {
        var file = await Read(entry);
        return await Task.Run(() => IsPicture(file)) ? new CatalogSprite(entry.File.Keys[0], file) : null;
    }

    /// <summary>Whoever draws it later has no time for surprises.</summary>
    private static bool IsPicture(byte[] file)
    {
        using var picture = Picture.Decode(file);
        return picture is not null;
    }

    private IEnumerable<Entry> Find(string key) => entries.Where(entry => entry.File.Keys.Contains(key));

    private Entry FindOne(string key) => Find(key).FirstOrDefault() ?? throw new KeyNotFoundException($"No catalog has anything under \"{key}\".");

    private sealed record Entry(Uri Place, CatalogFile File);
}

/// <summary>How catalogs and their lists are written.</summary>
[JsonSourceGenerationOptions(
    PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, PropertyNameCaseInsensitive = true, WriteIndented = true,
    RespectRequiredConstructorParameters = true, RespectNullableAnnotations = true)]
[JsonSerializable(typeof(ContentCatalog))]
[JsonSerializable(typeof(RemoteContentCatalogList))]
public sealed partial class CatalogJson : JsonSerializerContext;
