using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Content;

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
                var list = text.Length == 0 ? null : RemoteContentCatalogList.Read(text);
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
