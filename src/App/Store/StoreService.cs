namespace Tavorin.Zorvik.App.Store;

/// <summary>The offers during one visit to the store. They are copies, which tell what the user has bought and looked at in this visit.</summary>
public sealed class StoreService
{
    private readonly List<StoreItem> storeItems;

    /// <param name="items">What the backend sells now.</param>
    /// <param name="seen">What the user has seen before. From now on that is all of <paramref name="items"/>.</param>
    public StoreService(IEnumerable<StoreItem> items, SeenItemsPersistence<string> seen)
    {
        storeItems = [.. items.Select(item => item.Copy() with { IsNew = seen.IsNew(item.Id) })];
        seen.Replace(storeItems.Select(item => item.Id));
    }

    public static bool CanBeEquipped(ItemType type) => type is ItemType.Back or ItemType.Front or ItemType.Table or ItemType.Avatar;

    /// <summary>Buys an offer at its present cost. A refusal is a result, and changes nothing.</summary>
    public static async Task<PurchaseResult> Purchase(StoreItem storeItem, IWallet wallet, CancellationToken ct)
    {
        var result = await wallet.Charge(storeItem.Cost, ct);
        if (result.Succeeded)
            storeItem.Purchase();
        return result;
    }

    /// <summary>The list itself, and no copy: it changes with the store.</summary>
    public IReadOnlyList<StoreItem> GetItems() => storeItems;

    /// <exception cref="InvalidOperationException">There is no such offer.</exception>
    public StoreItem GetItem(string itemId) => storeItems.First(item => item.Id == itemId);

    public void ClearOwnedItems() => storeItems.RemoveAll(item => item.Owned);

    /// <summary>Coins stay in the list, since the user can have them again.</summary>
    public void ClearExpiredItems() => storeItems.RemoveAll(item => item.IsExpired && !item.ComesBack);

    /// <summary>Takes the mark of a new offer away, since the user has looked at it.</summary>
    public void MarkAsSeen(string itemId) => GetItem(itemId).IsNew = false;
}
