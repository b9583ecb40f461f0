using System.Text.Json;

namespace Tavorin.Zorvik.App.Content;

/// <summary>The catalogs that have been published for a platform.</summary>
public sealed class RemoteContentCatalogList
{
    public IReadOnlyList<RemoteContentCatalog>? Catalogs { get; init; }
}

public sealed class RemoteContentCatalog
{
    /// <summary>Whether apps should load the catalog.</summary>
    public bool Active { get; init; }

    /// <summary>The address of the catalog's index, or its path beside the list.</summary>
    public string? Path { get; init; }
}

/// <summary>Reads the list of catalogs.</summary>
public static class ContentCatalogLoader
{
    /// <summary>The indexes of the active catalogs. A list that can't be read is reported, and counts as empty.</summary>
    /// <param name="catalogs">Reads the list.</param>
    /// <param name="pathToMain">The list's file or address; null if there is none.</param>
    public static async Task<IReadOnlyList<string?>> LoadPaths(ContentCatalogs catalogs, string? pathToMain)
    {
        var paths = new List<string?>();
        if (pathToMain is not null)
        {
            await AppManager.Try(async () =>
            {
                var place = ContentCatalogs.AddressOf(pathToMain);
                var text = await catalogs.Read(place);
                var list = text.Length == 0 ? null : JsonSerializer.Deserialize(text, CatalogJson.Default.RemoteContentCatalogList);
                foreach (var catalog in (list?.Catalogs ?? []).Where(catalog => catalog is { Active: true }))
                {
                    // A catalog with an impossible path is reported, and the others are used all the same.
                    await AppManager.Try(() =>
                    {
                        paths.Add(Resolve(catalog.Path, place));
                        return Task.CompletedTask;
                    });
                }
            });
        }
        return paths;
    }

    private static string? Resolve(string? path, Uri list)
    {
        if (path is null)
            return null;
        var address = new Uri(list, path);
        return address.IsFile && !list.IsFile
            ? throw new FormatException($"A list on the web can't name files of this device: {path}")
            : address.AbsoluteUri;
    }
}
