using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Store;

/// <summary>The categories of the store.</summary>
public enum ItemType
{
    Pack,
    Back,
    Front,
    Table,

    /// <summary>Coins.</summary>
    HardCoin,
    Avatar,

    /// <summary>An offer that this version of the app can't sell.</summary>
    Unknown,
}

/// <summary>An offer of the store.</summary>
/// <param name="Id">The backend's number for the offer.</param>
/// <param name="TierId">Selects one of several pictures for coins.</param>
/// <param name="Name">The name that users read.</param>
/// <param name="Type">The category.</param>
/// <param name="Price">The price while the offer can be bought.</param>
/// <param name="InventoryItems">The items that the buyer gets.</param>
/// <param name="Index">The offer's place in the backend's order.</param>
/// <param name="End">When the offer ends, in UTC. The lowest and the highest possible time both mean that it never ends.</param>
/// <param name="IsNew">Whether the user hasn't looked at the offer yet.</param>
public sealed record StoreItem(
    string Id,
    string? TierId,
    string Name,
    ItemType Type,
    ICost Price,
    IReadOnlyList<StoreInventoryItemData> InventoryItems,
    int Index = 0,
    DateTime End = default,
    bool IsNew = false)
{
    /// <summary>When the offer ends, in UTC. The lowest and the highest possible time both mean that it never ends.</summary>
    public DateTime End { get; set; } = End;

    public bool IsNew { get; set; } = IsNew;

    public bool Owned { get; set; }

    /// <summary>Whether the user has equipped the items of the offer.</summary>
    public bool Equipped { get; set; }

    /// <summary>The present price, or the reason why the offer can't be bought.</summary>
    public ICost Cost =>
        Owned ? Equipped ? CostGenerator.CreateOwnedAndEquipped() : CostGenerator.CreateOwned()
        : IsExpired ? CostGenerator.CreateExpired()
        : Price;

    public bool IsLimitedOffer => StoreLimitedOfferHelper.IsLimitedOffer(End) && !IsBack;

    public bool IsExpired => StoreLimitedOfferHelper.IsExpired(End) && !IsBack;

    /// <summary>Whether the user has had these coins, and can have them again the next day. Not if the offer ends before.</summary>
    public bool ComesBack { get; set; }

    /// <summary>When the user can have the same coins again.</summary>
    public DateTime NextPresent => End.Date.AddDays(1);

    /// <summary>The user can have each offer of coins once a day, and any other offer once.</summary>
    public bool IsCoins => Type == ItemType.HardCoin;

    /// <summary>Whether the offer costs nothing, as coins usually do.</summary>
    public bool IsPresent => Price is HardCoinCost { Amount: 0 };

    /// <summary>Whether the store offers to equip the item.</summary>
    public bool CanBeEquipped =>
        Owned && !Equipped && StoreService.CanBeEquipped(Type) && InventoryItems.Count <= 1
        && !FeatureFlags.Enabled(FeatureFlagsConstants.StoreEquipNowDisabled);

    /// <summary>Whether the user had these coins on an earlier day, and can have them again.</summary>
    private bool IsBack => ComesBack && StoreLimitedOfferHelper.IsExpired(End) && NextPresent <= Clock.UtcNow.UtcDateTime;

    /// <summary>Marks the offer as bought.</summary>
    public void Purchase()
    {
        var today = Clock.UtcNow.UtcDateTime.Date;
        if (IsCoins)
            (ComesBack, End) = (!IsLimitedOffer || End > today.AddDays(1), today);
        else if (Type != ItemType.Unknown)
            (Owned, Equipped) = (true, false);
    }

    /// <summary>A copy, whose price is the present cost. Coins keep their price, since the user can have them again.</summary>
    public StoreItem Copy() => this with { Price = IsCoins ? Price : Cost };
}

/// <summary>Tells whether an offer is limited in time, and whether its time is over.</summary>
public static class StoreLimitedOfferHelper
{
    /// <summary>An offer that lasts longer doesn't count as limited.</summary>
    private const double LongestDays = 30;

    private static DateTime Now => Clock.UtcNow.UtcDateTime;

    public static bool IsLimitedOffer(DateTime end) =>
        end != DateTime.MinValue && end != DateTime.MaxValue && (end - Now).TotalDays <= LongestDays;

    public static bool IsExpired(DateTime end) => IsLimitedOffer(end) && end <= Now;
}
