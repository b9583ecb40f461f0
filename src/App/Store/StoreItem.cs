using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Store;

/// <summary>The headings of the store.</summary>
public enum ItemType
{
    Pack,
    Back,
    Front,
    Table,

    /// <summary>Coins.</summary>
    HardCoin,
    Avatar,

    /// <summary>Something that this version of the app doesn't sell.</summary>
    Unknown,
}

/// <summary>An offer of the store.</summary>
/// <param name="Id">The backend's number of it.</param>
/// <param name="TierId">Tells how splendid coins look.</param>
/// <param name="Name">What people read.</param>
/// <param name="Type">Its heading.</param>
/// <param name="Price">What it costs whoever can buy it.</param>
/// <param name="InventoryItems">What the buyer gets.</param>
/// <param name="Index">Its place, as the backend sees it.</param>
/// <param name="End">Until when it can be had, in UTC. Both the first and the last of all times mean for ever.</param>
/// <param name="IsNew">Whether the user has yet to look at it.</param>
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
    /// <summary>Until when it can be had, in UTC. Both the first and the last of all times mean for ever.</summary>
    public DateTime End { get; set; } = End;

    public bool Owned { get; set; }

    /// <summary>Whether the user plays with it.</summary>
    public bool Equipped { get; set; }

    /// <summary>What it costs now, or why it can't be bought.</summary>
    public ICost Cost =>
        Owned ? Equipped ? CostGenerator.CreateOwnedAndEquipped() : CostGenerator.CreateOwned()
        : IsExpired ? CostGenerator.CreateExpired()
        : Price;

    public bool IsLimitedOffer => StoreLimitedOfferHelper.IsLimitedOffer(End) && !IsBack;

    public bool IsExpired => StoreLimitedOfferHelper.IsExpired(End) && !IsBack;

    /// <summary>When coins that were taken can be had again.</summary>
    public DateTime NextPresent => End.Date.AddDays(1);

    /// <summary>Coins are given away, each once a day.</summary>
    public bool IsPresent => Type == ItemType.HardCoin;

    /// <summary>Whether the store offers to put it on the table.</summary>
    public bool CanBeEquipped =>
        Owned && !Equipped && StoreService.CanBeEquipped(Type) && InventoryItems.Count <= 1
        && !FeatureFlags.Enabled(FeatureFlagsConstants.StoreEquipNowDisabled);

    /// <summary>Coins that were taken can be had again the next day, as if nobody had taken them.</summary>
    private bool IsBack => IsPresent && StoreLimitedOfferHelper.IsExpired(End) && NextPresent <= Clock.UtcNow.UtcDateTime;

    /// <summary>The user has bought it.</summary>
    public void Purchase()
    {
        if (IsPresent)
            End = Clock.UtcNow.UtcDateTime.Date;
        else if (Type != ItemType.Unknown)
            (Owned, Equipped) = (true, false);
    }

    /// <summary>A copy, whose price is what this one costs now. Presents come back.</summary>
    public StoreItem Copy() => this with { Price = IsPresent ? Price : Cost };
}

/// <summary>Tells whether the time of an offer is limited, and over.</summary>
public static class StoreLimitedOfferHelper
{
    /// <summary>What lasts longer is no reason to hurry.</summary>
    private const double LongestDays = 30;

    private static DateTime Now => Clock.UtcNow.UtcDateTime;

    public static bool IsLimitedOffer(DateTime end) =>
        end != DateTime.MinValue && end != DateTime.MaxValue && (end - Now).TotalDays <= LongestDays;

    public static bool IsExpired(DateTime end) => IsLimitedOffer(end) && end <= Now;
}
