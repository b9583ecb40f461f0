namespace Tavorin.Zorvik.App.Store;

/// <summary>What a person has chosen in the store.</summary>
/// <param name="PurchasedItemId">The chosen offer.</param>
/// <param name="CloseStore">The person has seen enough.</param>
/// <param name="Exit">The lobby is to begin anew, too.</param>
/// <param name="EquipNow">The offer is theirs already, and goes on the table.</param>
public sealed record StoreViewResult(string? PurchasedItemId, bool CloseStore, bool Exit, bool EquipNow)
{
    public static StoreViewResult CreateExit() => new(null, true, true, false);

    public static StoreViewResult CreateCloseStore() => new(null, true, false, false);

    public static StoreViewResult CreateFromItemId(string? itemId) => new(itemId, false, false, false);

    public static StoreViewResult CreateEquipNowFromItemId(string? itemId) => new(itemId, false, false, true);
}

/// <summary>A screen that sells.</summary>
public interface IStoreView
{
    /// <summary>Raised with the id of an offer that the person looks at closely.</summary>
    event Action<string>? OnItemHighlighted;

    void SetData(IEnumerable<StoreItem> items);

    /// <summary>Stays where it is for a category without offers.</summary>
    Task MoveToCategory(ItemType category, CancellationToken ct);

    Task MoveToItem(string itemId, CancellationToken ct);

    /// <param name="startItemId">The offer to show closely from the start, if any.</param>
    /// <param name="ct">Ends the wait.</param>
    Task<StoreViewResult> SelectBuy(string? startItemId, CancellationToken ct);

    Task ProcessPurchaseResult(PurchaseResult result, CancellationToken ct);
}
