namespace Tavorin.Zorvik.App.Store;

/// <summary>What the user has chosen in the store.</summary>
/// <param name="PurchasedItemId">The chosen offer.</param>
/// <param name="CloseStore">Whether the user leaves the store.</param>
/// <param name="Exit">Whether the lobby has to begin anew, too.</param>
/// <param name="EquipNow">Whether the user owns the offer already, and wants to equip it.</param>
public sealed record StoreViewResult(string? PurchasedItemId, bool CloseStore, bool Exit, bool EquipNow)
{
    public static StoreViewResult CreateExit() => new(null, true, true, false);

    public static StoreViewResult CreateCloseStore() => new(null, true, false, false);

    public static StoreViewResult CreateFromItemId(string? itemId) => new(itemId, false, false, false);

    public static StoreViewResult CreateEquipNowFromItemId(string? itemId) => new(itemId, false, false, true);
}

/// <summary>A screen of the store.</summary>
public interface IStoreView
{
    /// <summary>Raised with the id of an offer whose details the user opens.</summary>
    event Action<string>? OnItemHighlighted;

    void SetData(IEnumerable<StoreItem> items);

    /// <summary>Moves to a category. If it has no offers, the screen stays where it is.</summary>
    Task MoveToCategory(ItemType category, CancellationToken ct);

    Task MoveToItem(string itemId, CancellationToken ct);

    /// <param name="startItemId">The offer whose details are shown first, if any.</param>
    /// <param name="ct">Ends the wait.</param>
    Task<StoreViewResult> SelectBuy(string? startItemId, CancellationToken ct);

    Task ProcessPurchaseResult(PurchaseResult result, CancellationToken ct);
}
