/*
 * Describes the list of store items and the purchase of one, whose answer holds no data: success
 * shows only in that the call doesn't fail.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The store, in which users pay with coins.</summary>
public static class StoreApi
{
    private static readonly Routes Routes = new(nameof(StoreApi));

    public static readonly Operation<BuyStoreItemParamsDTO?, Nothing> BuyStoreItem =
        Routes.Put("/store/buy_store_item") with { BodyIsOptional = true };
    public static readonly Operation<List<StoreItemDTO>> GetStoreItems = Routes.Get("/store/list_store_items");
}
