using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Finds the heading that something is sold under.</summary>
public static class ItemTypeHelper
{
    public static ItemType ToItemType(StoreItemTypeDTO itemType) => itemType switch
    {
        StoreItemTypeDTO.Hardcoin => ItemType.HardCoin,
        StoreItemTypeDTO.Carddeck => ItemType.Front,
        StoreItemTypeDTO.Cardback => ItemType.Back,
        StoreItemTypeDTO.Table => ItemType.Table,
        StoreItemTypeDTO.Pack => ItemType.Pack,
        StoreItemTypeDTO.Avatar => ItemType.Avatar,
        _ => ItemType.Unknown,
    };

    /// <summary>A pack of things of one kind stands among these.</summary>
    public static ItemType GetReoccurringType(StoreItem item) =>
        item.Type == ItemType.Pack && item.AreAllItemsOfSameInventoryItemType(out var type) ? ToItemType(type) : item.Type;

    /// <summary>Where things of a kind are sold. What has no heading of its own comes in packs.</summary>
    public static ItemType ToItemType(InventoryItemType type) => type switch
    {
        InventoryItemType.HardCoin => ItemType.HardCoin,
        InventoryItemType.CardFront => ItemType.Front,
        InventoryItemType.CardBack => ItemType.Back,
        InventoryItemType.Table => ItemType.Table,
        InventoryItemType.Avatar => ItemType.Avatar,
        _ => ItemType.Pack,
    };
}

/// <summary>Looks at what an offer contains.</summary>
public static class StoreItemExtensions
{
    /// <param name="storeItem">The offer. An empty one has things of one kind, too.</param>
    /// <param name="type">The kind; none if there are several.</param>
    public static bool AreAllItemsOfSameInventoryItemType(this StoreItem storeItem, out InventoryItemType type)
    {
        var types = storeItem.InventoryItems.Select(entry => entry.InventoryItem.Type).Distinct().ToList();
        type = types.Count == 1 ? types[0] : InventoryItemType.None;
        return types.Count <= 1;
    }

    public static InventoryItemData? GetFirstValidInventoryItem(this StoreItem storeItem) =>
        storeItem.InventoryItems.Select(entry => entry.InventoryItem).FirstOrDefault();

    /// <summary>The key of the offer's picture.</summary>
    public static string? GetFirstRemoteContentId(this StoreItem storeItem) => storeItem.GetFirstValidInventoryItem()?.RemoteContentId;
}
