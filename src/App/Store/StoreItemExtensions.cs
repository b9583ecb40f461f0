using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Finds the store's category for items and offers.</summary>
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

    /// <summary>The category of an offer. A pack with items of one kind only belongs to the category of that kind.</summary>
    public static ItemType GetReoccurringType(StoreItem item) =>
        item.Type == ItemType.Pack && item.AreAllItemsOfSameInventoryItemType(out var type) ? ToItemType(type) : item.Type;

    /// <summary>The category of a kind of item. Kinds without a category are sold in packs.</summary>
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

/// <summary>Tells what an offer contains.</summary>
public static class StoreItemExtensions
{
    /// <param name="storeItem">The offer. For an empty one, the result is true.</param>
    /// <param name="type">The kind of all items; none if there are several kinds.</param>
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
