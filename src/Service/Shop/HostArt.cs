using System.Text.Json;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>
/// The art that apps of one platform find in the operator's folder. Apps do without what they can't read, and show the usual art in its place,
/// also to users who have paid for it. So the service reads the catalogs when it starts, and reports the first mistake with its place.
/// </summary>
/// <param name="List">The file with the list of catalogs.</param>
/// <param name="Keys">The keys of all files.</param>
/// <param name="HasMore">Whether there are catalogs elsewhere on the web, which may have any key.</param>
internal sealed record HostArt(string List, IReadOnlySet<string> Keys, bool HasMore)
{
    /// <summary>Stands for the address of the folder.</summary>
    private static readonly Uri Place = new("http://host/content/");

    /// <exception cref="InvalidDataException">A catalog has a mistake.</exception>
    public static IReadOnlyList<HostArt> ReadAll(string folder) =>
        [.. MainRemoteContentCatalogPaths.Platforms.Select(MainRemoteContentCatalogPaths.FileFor)
            .Select(name => Path.Combine(folder, name)).Where(File.Exists).Select(list => Read(folder, list))];

    public bool Has(string key) => HasMore || Keys.Contains(key);

    private static HostArt Read(string folder, string list)
    {
        var catalogs = Try(list, () => (RemoteContentCatalogList.Read(HostFile.Read(File.ReadAllBytes(list), isForApps: true))?.Catalogs ?? [])
            .Where(catalog => catalog is { Active: true, Path: not null }).Select(catalog => new Uri(Place, catalog.Path)).ToList());
        var own = catalogs.Where(Place.IsBaseOf)
            .Select(index => Path.Combine(folder, Uri.UnescapeDataString($"{Place.MakeRelativeUri(index)}")));
        return new(list, own.SelectMany(KeysIn).ToHashSet(), catalogs.Any(index => !Place.IsBaseOf(index)));
    }

    private static IEnumerable<string> KeysIn(string index)
    {
        var files = Try(index, () => ContentCatalog.Read(HostFile.Read(File.ReadAllBytes(index), isForApps: true)).Files);
        foreach (var (name, size, keys) in files)
        {
            var path = Path.Combine(Path.GetDirectoryName(index)!, name);
            using var file = Try($"{path}, which {index} names,", () => File.OpenRead(path));
            // Apps keep a file for as long as its size stays the same.
            if (file.Length != size)
                throw new InvalidDataException($"{index} says that {name} has {size} bytes, but it has {file.Length}.");
        }
        return files.SelectMany(file => file.Keys);
    }

    private static T Try<T>(string file, Func<T> read)
    {
        try
        {
            return read();
        }
        catch (Exception error) when (error is JsonException or FormatException or IOException or UnauthorizedAccessException)
        {
            throw new InvalidDataException($"{file} can't be read: {Mistake.Locate(error)}", error);
        }
    }
}
