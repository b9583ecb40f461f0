using System.Text.Json;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>
/// Reads the operator's items.json. It reports each mistake with its place, because users could pay for items that are never shown.
/// </summary>
internal static class HostItems
{
    /// <summary>Smaller ids belong to the program. Its next version may use more of them.</summary>
    private const long FirstId = 100_000;

    /// <exception cref="InvalidDataException">The file has a mistake.</exception>
    public static Stock AddTo(Stock stock, string? file)
    {
        if (!File.Exists(file))
            return stock;
        try
        {
            var added = DataFile.Read<Item>(File.ReadAllBytes(file));
            var art = FindArt(Path.GetDirectoryName(Path.GetFullPath(file))!, Path.GetFileName(file));
            foreach (var item in added)
            {
                if (FindMistake(item, [.. stock.Lines, .. added], art) is { } mistake)
                    throw new InvalidDataException($"{file}, item {item.Id}: {mistake}");
            }
            return new Stock([.. stock.Lines, .. added]);
        }
        catch (JsonException error)
        {
            throw new InvalidDataException($"{file}, line {error.LineNumber + 1}, {error.Path}: {error.Message.Split(" Path: ")[0]}", error);
        }
    }

    private static string? FindMistake(Item item, IReadOnlyList<Item> all, string art) =>
        item.Id < FirstId ? $"Ids before {FirstId} belong to the program."
        : all.Count(other => other.Id == item.Id) > 1 ? "There are two with this id."
        : item.Worn ? "It can't be \"worn\": new users begin with items of the program."
        : item.Contents?.Any(id => !all.Any(other => other.Id == id && other.Type == InventoryItemTypeDTO.Avatar)) == true
            ? "Its contents have to be ids of avatars: the store shows no other packs."
        : KeysOf(item).FirstOrDefault(key => !IsIn(art, key)) is { } key ? $"No catalog in this folder has \"{key}\"."
        : null;

    /// <summary>The keys of an item's art. Apps show a deck only if they find all of its cards.</summary>
    private static IReadOnlyList<string> KeysOf(Item item) =>
        item.ContentKey is not { } key ? []
        : item.Type == InventoryItemTypeDTO.Carddeck ? CardContentConstants.AllFrontsOfId(key)
        : [key];

    /// <summary>Whether a catalog has a key. A catalog on the web may have any.</summary>
    private static bool IsIn(string art, string key) =>
        art.Contains($"\"{key}\"", StringComparison.Ordinal) || art.Contains("://", StringComparison.Ordinal);

    /// <summary>The text of all catalogs in a folder.</summary>
    private static string FindArt(string folder, string items) => string.Concat(
        Directory.EnumerateFiles(folder, "*.json", SearchOption.AllDirectories)
            .Where(file => Path.GetFileName(file) != items).Select(File.ReadAllText));
}
