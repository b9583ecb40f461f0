using Tavorin.Nimbrel.Analytics;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Store;

/// <summary>The analytics events about items and offers.</summary>
public static class StoreAnalytics
{
    extension(ZORAnalytics)
    {
        /// <summary>The user has equipped an item.</summary>
        public static void ItemEquiped(InventoryItemData? item) => Send(() => ("inventory_item_equipped",
            [("inventory_item_id", item!.Id), ("name", item.Name), ("inventory_item_type", $"{item.Type}")]));

        /// <summary>The user has opened the details of an offer.</summary>
        public static void ItemHighlighted(StoreItem item, bool isGuest) => Send(() => ("store_item_highlight", Describe(item, isGuest)));

        public static void ItemPreviewed(StoreItem item, bool isGuest) => Send(() => ("store_item_preview", Describe(item, isGuest)));

        public static void BuyPressed(StoreItem item, bool isGuest) => Send(() => ("store_item_buy_pressed", Describe(item, isGuest)));

        public static void ItemPurchased(StoreItem item, bool isGuest) => Send(() => ("store_item_buy_completed", Describe(item, isGuest)));

        /// <param name="item">The offer that wasn't bought.</param>
        /// <param name="isGuest">Whether the user is a guest.</param>
        /// <param name="wasNative">Whether the user has cancelled in a dialog of the system, and not in one of the app.</param>
        public static void BuyCancelled(StoreItem item, bool isGuest, bool wasNative) => Send(() => (
            "store_item_buy_cancelled", [.. Describe(item, isGuest), ("step", wasNative ? "native" : "custom")]));
    }

    private static (string Name, object Value)[] Describe(StoreItem item, bool isGuest) =>
    [
        ("store_item_id", item.Id), ("name", item.Name), ("store_item_type", $"{item.Cost.Type}"),
        ("store_inner_item_type", GetInnerType(item)), ("is_guest", isGuest ? "yes" : "no"),
    ];

    /// <summary>The kind of the items in an offer. Items without a kind are ignored if they come before all others.</summary>
    private static string GetInnerType(StoreItem item)
    {
        var types = item.InventoryItems.Select(entry => entry.InventoryItem.Type)
            .SkipWhile(type => type == InventoryItemType.None).Distinct().ToList();
        return types.Count switch { 0 => $"{InventoryItemType.None}", 1 => $"{types[0]}", _ => "Mixed" };
    }

    /// <summary>Sends an event. A failure is only logged.</summary>
    private static void Send(Func<(string Name, (string, object)[] Parameters)> describe)
    {
        try
        {
            var (name, parameters) = describe();
            ZORAnalytics.Sink.Send(name, parameters);
        }
        catch (Exception error)
        {
            Log.Exception(new InvalidOperationException("Analytics failed", error));
        }
    }
}
