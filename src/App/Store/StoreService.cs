namespace Tavorin.Zorvik.App.Store;

/// <summary>
/// The offers during one visit to the store. They are copies, in which the
/// user's purchases are marked, and the offers that the user has seen.
/// </summary>
public sealed class StoreService
{
    private readonly SeenItemsPersistence<string> persistence;
    private List<StoreItem> storeItems = [];

    public StoreService(IEnumerable<StoreItem> items, SeenItemsPersistence<string> persistence)
    {
        this.persistence = persistence;
        Refresh(items);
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

    /// <summary>Replaces the offers by those that the backend sells now.</summary>
    public void Refresh(IEnumerable<StoreItem> items)
    {
        var listed = items.ToList();
        persistence.KeepOnly([.. listed.Select(item => item.Id)]);
        storeItems = [.. listed.Select(item => item.Copy() with { IsNew = persistence.IsNew(item.Id) })];
    }

    /// <summary>The list itself, and no copy: it changes with the store.</summary>
    public IReadOnlyList<StoreItem> GetItems() => storeItems;

    /// <exception cref="InvalidOperationException">There is no such offer.</exception>
    public StoreItem GetItem(string itemId) => storeItems.First(item => item.Id == itemId);

    public void ClearOwnedItems() => storeItems.RemoveAll(item => item.Owned);

    /// <summary>Coins that were taken stay in the list, since they can be taken again.</summary>
    public void ClearExpiredItems() => storeItems.RemoveAll(item => item.IsExpired && !item.ComesBack);

    public void MarkAsSeen(params IReadOnlyCollection<string> itemIds)
    {
        var fresh = itemIds.Select(GetItem).Where(item => item.IsNew).ToList();
        persistence.MarkAsSeen(fresh.Select(item => item.Id));
        foreach (var item in fresh)
            storeItems[storeItems.FindIndex(other => other.Id == item.Id)] = item.Copy() with { IsNew = false };
    }
}
