using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.App.Content;

/// <summary>A picture of a catalog.</summary>
public sealed record CatalogSprite(string Name, byte[] File)
{
    public CardSide Side => new(halo => Artworks.Of(File, halo));

    public Artwork Artwork => Artworks.Of(File);

    public Artwork Table => Artworks.TableOf(File);
}

/// <summary>Finds art and texts by key in all loaded catalogs. Each picture is loaded once.</summary>
public sealed class ContentCatalogs(MediaAssetManager media)
{
    /// <summary>The files of each catalog, by the address of its index.</summary>
    private readonly OrderedDictionary<Uri, IReadOnlyList<Entry>> catalogs = [];
    private readonly Dictionary<(Uri Place, long Size), Task<CatalogSprite?>> sprites = [];

    /// <summary>The first keys of all files, in the order of the catalogs.</summary>
    public IEnumerable<string> Keys => Entries.Select(entry => entry.File.Keys[0]);

    /// <summary>What tells whether two readings of the catalogs have brought the same files.</summary>
    internal IEnumerable<(Uri Place, long Size)> Files => Entries.Select(entry => entry.Id);

    private IEnumerable<Entry> Entries => catalogs.Values.SelectMany(entries => entries);

    /// <summary>Makes the keys of a catalog known, in place of those that it had before. Its files are loaded when they are needed.</summary>
    /// <param name="path">The file or address of the index.</param>
    public async Task Load(string path)
    {
        var index = AddressOf(path);
        var catalog = ContentCatalog.Read(await Read(index));
        catalogs[index] = [.. catalog.Files.Select(file => new Entry(new Uri(index, Uri.EscapeDataString(file.Name)), file))];
    }

    /// <summary>Forgets all other catalogs. The host may have published their art in another place, and a deck can't have each card twice.</summary>
    public void Keep(IEnumerable<string?> paths)
    {
        var kept = paths.OfType<string>().Select(AddressOf).ToHashSet();
        foreach (var index in catalogs.Keys.Where(index => !kept.Contains(index)).ToList())
            catalogs.Remove(index);
    }

    /// <summary>The first keys of all files with a certain key, in the order of the catalogs.</summary>
    public IReadOnlyList<string> GetLocations(string key) => [.. Find(key).Select(entry => entry.File.Keys[0])];

    /// <summary>Loads the picture with a key. Null if the file is no picture; it fails if no file has the key.</summary>
    public Task<CatalogSprite?> LoadSprite(string key) => Load(FindOne(key));

    /// <summary>All pictures with any of these keys, each once.</summary>
    public async Task<IReadOnlyList<CatalogSprite>> LoadSprites(IEnumerable<string> keys)
    {
        var wanted = keys.ToHashSet();
        var found = await Task.WhenAll(Entries.Where(entry => entry.File.Keys.Any(wanted.Contains)).Select(Load));
        return [.. found.OfType<CatalogSprite>()];
    }

    public async Task<string> LoadText(string key)
    {
        using var text = new StreamReader(new MemoryStream(await Read(FindOne(key))));
        return text.ReadToEnd();
    }

    /// <summary>Reads a file, in a folder or on the web. Without a size, a file on the web is fetched each time.</summary>
    internal Task<byte[]> Read(Uri address, long size = 0) =>
        address.IsFile ? File.ReadAllBytesAsync(address.LocalPath) : media.Load(address.AbsoluteUri, size);

    internal static Uri AddressOf(string path) => new(path.Contains("://", StringComparison.Ordinal) ? path : Path.GetFullPath(path));

    private Task<byte[]> Read(Entry entry) => Read(entry.Place, entry.File.Size);

    /// <summary>
    /// Loads a picture once, even if four players use it. If that
    /// failed, or if the file was no picture, the next call tries again.
    /// </summary>
    private Task<CatalogSprite?> Load(Entry entry)
    {
        if (!sprites.TryGetValue(entry.Id, out var sprite) || sprite.IsFaulted || sprite is { IsCompletedSuccessfully: true, Result: null })
            sprites[entry.Id] = sprite = LoadAnew(entry);
        return sprite;
    }

    private async Task<CatalogSprite?> LoadAnew(Entry entry)
    {
        var file = await Read(entry);
        return await Task.Run(() => IsPicture(file)) ? new CatalogSprite(entry.File.Keys[0], file) : null;
    }

    /// <summary>Decodes the file as a test, so that drawing it later can't fail.</summary>
    private static bool IsPicture(byte[] file)
    {
        using var picture = Picture.Decode(file);
        return picture is not null;
    }

    private IEnumerable<Entry> Find(string key) => Entries.Where(entry => entry.File.Keys.Contains(key));

    private Entry FindOne(string key) => Find(key).FirstOrDefault() ?? throw new KeyNotFoundException($"No catalog has anything under \"{key}\".");

    private sealed record Entry(Uri Place, CatalogFile File)
    {
        /// <summary>A changed file has another size.</summary>
        public (Uri Place, long Size) Id => (Place, File.Size);
    }
}
