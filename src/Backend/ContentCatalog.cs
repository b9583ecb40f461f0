using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend;

/// <summary>The index of a catalog. The files lie beside it, in a folder on this device or on the web.</summary>
public sealed record ContentCatalog(IReadOnlyList<CatalogFile> Files)
{
    /// <exception cref="JsonException">The text is no index.</exception>
    /// <exception cref="FormatException">The index names a file that no app could use.</exception>
    public static ContentCatalog Read(byte[] index)
    {
        var catalog = JsonSerializer.Deserialize(index, CatalogJson.Default.ContentCatalog) ?? throw new FormatException("The index is empty.");
        foreach (var (name, _, keys) in catalog.Files)
        {
            if (keys is not [_, ..])
                throw new FormatException($"The file \"{name}\" has no key.");
            // A catalog can't name files in other folders.
            if (name is "" or "." or ".." || name.AsSpan().ContainsAny('/', '\\'))
                throw new FormatException($"\"{name}\" is no name of a file.");
        }
        return catalog;
    }
}

/// <summary>A picture or a text of a catalog.</summary>
/// <param name="Name">The file's name.</param>
/// <param name="Size">The file's size in bytes.</param>
/// <param name="Keys">The keys under which the file is found. The first is unique; the others, such as "Back", may belong to many files.</param>
public sealed record CatalogFile(string Name, long Size, IReadOnlyList<string> Keys);

/// <summary>The catalogs that have been published for a platform.</summary>
public sealed class RemoteContentCatalogList
{
    public IReadOnlyList<RemoteContentCatalog>? Catalogs { get; init; }

    public static RemoteContentCatalogList? Read(byte[] list) => JsonSerializer.Deserialize(list, CatalogJson.Default.RemoteContentCatalogList);
}

public sealed class RemoteContentCatalog
{
    /// <summary>Whether apps should load the catalog.</summary>
    public bool Active { get; init; }

    /// <summary>The address of the catalog's index, or its path beside the list.</summary>
    public string? Path { get; init; }
}

/// <summary>The JSON format of catalogs and their lists.</summary>
[JsonSourceGenerationOptions(
    PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, PropertyNameCaseInsensitive = true, WriteIndented = true,
    RespectRequiredConstructorParameters = true, RespectNullableAnnotations = true)]
[JsonSerializable(typeof(ContentCatalog))]
[JsonSerializable(typeof(RemoteContentCatalogList))]
public sealed partial class CatalogJson : JsonSerializerContext;
