/*
 * Binds the store and inventory operations to Store and Items. The handlers take the user from
 * call.UserId, which Admit has set before they run.
 */
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Service.Handlers;

internal static class StoreHandlers
{
    public static void AddTo(HandlerTable table)
    {
        table.Add(StoreApi.GetStoreItems, call => Store.OffersFor(call, call.UserId));
        // A null offer ends in the same refusal as a null id, before Store.Buy runs.
        table.Add(StoreApi.BuyStoreItem, (call, offer) =>
            Store.Buy(call, call.UserId, offer?.StoreItemId ?? throw Refusal.Invalid("offer")));
        table.Add(InventoryApi.GetUserInventoryItems, call => Items.Of(call, call.UserId));
        table.Add(InventoryApi.ActivateInventoryItem, (call, item) =>
            Items.Activate(call, call.UserId, call.Stock.Get(item?.InventoryItemId ?? throw Refusal.Invalid("item"))));
    }
}
