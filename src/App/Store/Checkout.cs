using Tavorin.Nimbrel.Flags;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Sells to the signed-in user, and knows what is theirs already.</summary>
/// <param name="purse">Pays.</param>
/// <param name="coins">What there is to pay with.</param>
/// <param name="inventory">Where it goes.</param>
public sealed class Checkout(IWallet purse, Wallet coins, Inventory inventory)
{
    /// <summary>
    /// Buys an offer. However that ends, the coins and the items are read anew before anybody hears of it: they tell whether the
    /// purchase was made, even if the answer got lost.
    /// </summary>
    public async Task<PurchaseResult> Buy(StoreItem item, CancellationToken ct)
    {
        if (item.Owned || item.IsExpired)
            return PurchaseResult.Fail(item.Owned ? "cost.owned.description" : "cost.expired.description");
        var (wasOwned, balance) = (IsOwned(item), coins.HardCurrency);
        var result = PurchaseResult.Fail(ProcessResult.Failed);
        await AppManager.Try(async () => result = await StoreService.Purchase(item, purse, ct));
        await AppManager.Try(() => inventory.RefreshInventoryItems(CancellationToken.None));
        ct.ThrowIfCancellationRequested();
        if (result.Succeeded || !HasCome())
            return result;
        item.Purchase();
        return PurchaseResult.Ok();

        bool HasCome() => item is { Type: ItemType.HardCoin, Price: HardCoinCost price }
            ? coins.HardCurrency == balance - price.Amount + item.InventoryItems.Sum(entry => entry.Amount)
            : !wasOwned && IsOwned(item);
    }

    /// <summary>Whether the user has enough coins for an offer.</summary>
    public bool CanPay(StoreItem item) => item.Cost is HardCoinCost cost && purse.CanCharge(cost);

    /// <summary>Copies of the offers that show which of them the user owns and plays with. The backend's list never tells.</summary>
    public IReadOnlyList<StoreItem> Mark(IEnumerable<StoreItem> items)
    {
        var ownedStay = FeatureFlags.Enabled(FeatureFlagsConstants.FrontendAllowOwnedItemsInShop);
        return
        [
            .. items.Select(item => item.Copy() with
            {
                Owned = item.Owned || (!ownedStay && IsOwned(item)),
                Equipped = StoreService.CanBeEquipped(item.Type) && Holds(item, onlyEquipped: true).Any(),
            }),
        ];
    }

    private bool IsOwned(StoreItem item) => item.InventoryItems.Count > 0 && Holds(item).Count() == item.InventoryItems.Count;

    /// <summary>What the user has of the things in an offer.</summary>
    private IEnumerable<long> Holds(StoreItem item, bool onlyEquipped = false) => item.InventoryItems
        .Select(entry => entry.InventoryItem.Id)
        .Where(id => inventory.Items.Any(own => own.InventoryItem?.Id == id && (own.IsEquiped || !onlyEquipped)));
}
