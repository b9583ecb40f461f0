using System.Text.Json;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>
/// Reads the items that the operator adds beside their art. It reports each mistake with its place, because users could pay for items that are
/// never shown.
/// </summary>
internal static class HostItems
{
    /// <summary>Smaller ids belong to the program. Its next version may use more of them.</summary>
    private const long FirstId = 100_000;

    /// <param name="stock">The items of the program.</param>
    /// <param name="folder">The operator's folder. It need not have items.</param>
    /// <exception cref="InvalidDataException">A file in the folder has a mistake.</exception>
    public static Stock AddTo(Stock stock, string? folder)
    {
        if (folder is null)
            return stock;
        var art = HostArt.ReadAll(folder);
        var file = Path.Combine(folder, "items.json");
        if (!File.Exists(file))
        {
            return art.Count > 0 ? stock
                : throw new InvalidDataException($"{folder} has neither a list of catalogs, such as catalogs_linux.json, nor items.json.");
        }
        try
        {
            var added = DataFile.Read<Item>(HostFile.Read(File.ReadAllBytes(file)));
            foreach (var item in added)
            {
                if (FindMistake(item, [.. stock.Lines, .. added], art) is { } mistake)
                    throw new InvalidDataException($"{file}, item {item.Id}: {mistake}");
            }
            return new Stock([.. stock.Lines, .. added]);
        }
        catch (JsonException error)
        {
            var place = error.Path is null ? "" : $", {error.Path}";
            throw new InvalidDataException($"{file}, line {error.LineNumber + 1}{place}: {Explain(error)}", error);
        }
    }

    private static string Explain(JsonException error) =>
        error.Path?.EndsWith(".type", StringComparison.Ordinal) == true ? Item.Types : Mistake.Explain(error);

    private static string? FindMistake(Item item, IReadOnlyList<Item> all, IReadOnlyList<HostArt> art) =>
        item.Id < FirstId ? $"Ids before {FirstId} belong to the program."
        : all.Count(other => other.Id == item.Id) > 1 ? "There are two with this id."
        : item.Worn ? "It can't be \"worn\": new users begin with items of the program."
        : item.Contents?.Any(id => !all.Any(other => other.Id == id && other.Type == InventoryItemTypeDTO.Avatar)) == true
            ? "Its contents have to be ids of avatars: the store shows no other packs."
        : FindMissing(KeysOf(item), art);

    private static string? FindMissing(IReadOnlyList<string> keys, IReadOnlyList<HostArt> art) =>
        keys.Count == 0 ? null
        : art.Count == 0 ? "This folder has no list of catalogs, such as catalogs_linux.json, so apps find no art in it."
        : keys.SelectMany(key => art.Where(list => !list.Has(key)).Select(list => $"No catalog of {list.List} has \"{key}\".")).FirstOrDefault();

    /// <summary>The keys of an item's art. Apps show a deck only if they find all of its cards.</summary>
    private static IReadOnlyList<string> KeysOf(Item item) =>
        item.ContentKey is not { } key ? []
        : item.Type == InventoryItemTypeDTO.Carddeck ? CardContentConstants.AllFrontsOfId(key)
        : [key];
}
