/*
 * Describes the inventory requests as data; nothing is sent until ApiClient gets one of them. No
 * path names a user, so a user's own items are those of the account in the client's configuration.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The items that users own, and which of them they play with.</summary>
public static class InventoryApi
{
    private static readonly Routes Routes = new(nameof(InventoryApi));

    public static readonly Operation<ActivateInventoryItemParamsDTO?, Nothing> ActivateInventoryItem =
        Routes.Put("/inventory/activate_inventory_item") with { BodyIsOptional = true };
    public static readonly Operation<Nothing> ClearInventory = Routes.Put("/inventory/clear_inventory");
    /// <summary>
    /// With None, the client fetches no token first, but one that it already holds is still sent.
    /// </summary>
    public static readonly Operation<List<InventoryItemDTO>> GetAllInventoryItems = Routes.Get("/inventory/list_all_inventory_items", None);
    public static readonly Operation<List<UserInventoryItemDTO>> GetUserInventoryItems = Routes.Get("/inventory/list_user_inventory_items");
}
