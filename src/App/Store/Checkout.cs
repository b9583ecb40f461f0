using Tavorin.Nimbrel.Flags;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Sells offers to the signed-in user, and knows which of them the user owns.</summary>
/// <param name="purse">Pays for the offers.</param>
/// <param name="coins">Knows the user's balance.</param>
/// <param name="inventory">Holds the user's items.</param>
public sealed class Checkout(IWallet purse, Wallet coins, Inventory inventory)
{
    /// <summary>
    /// Buys an offer. Then it always reads the coins and the items again,
    /// since these tell whether the purchase was made if the answer got lost.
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

    /// <summary>Copies of the offers that tell which of them the user owns and has equipped. The backend's list doesn't tell that.</summary>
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

    /// <summary>The items of an offer that the user owns.</summary>
    private IEnumerable<long> Holds(StoreItem item, bool onlyEquipped = false) => item.InventoryItems
        .Select(entry => entry.InventoryItem.Id)
        .Where(id => inventory.Items.Any(own => own.InventoryItem?.Id == id && (own.IsEquiped || !onlyEquipped)));
}
