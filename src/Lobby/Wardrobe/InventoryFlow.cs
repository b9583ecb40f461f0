using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>What the user owns, as it is offered to be put on.</summary>
public static class InventoryFlow
{
    /// <summary>Finds a picture for each item, all at once. They come in the order of the items.</summary>
    public static Task<IReadOnlyList<InventoryItemUi.Data>> GetItems(
        IReadOnlyList<UserInventoryItemData> items, Func<string, CancellationToken, Task<Artwork>> loadAssets, CancellationToken ct) =>
        GetItems(items, async Task<IReadOnlyList<Artwork>> (id, token) => [await loadAssets(id, token)], ct);

    /// <inheritdoc cref="GetItems(IReadOnlyList{UserInventoryItemData}, Func{string, CancellationToken, Task{Artwork}}, CancellationToken)"/>
    public static async Task<IReadOnlyList<InventoryItemUi.Data>> GetItems(
        IReadOnlyList<UserInventoryItemData> items, Func<string, CancellationToken, Task<IReadOnlyList<Artwork>>> loadAssets,
        CancellationToken ct)
    {
        return await Task.WhenAll(items.Select(item => item.InventoryItem!).Select(Load));

        async Task<InventoryItemUi.Data> Load(InventoryItemData item) =>
            new(item.Id, item.Name ?? "", await loadAssets(item.RemoteContentId ?? "", ct), item.Type);
    }
}
