using System.Globalization;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Store;

public enum CostType
{
    HardCoin = 1,
    SoftCoin,
    Owned,
    Expired,
    Invalid,
}

/// <summary>What stands where a price is looked for.</summary>
public interface ICost
{
    CostType Type { get; }

    string Display { get; }
}

/// <summary>So many coins for an offer of the backend.</summary>
public sealed record HardCoinCost(long StoreItemId, int Amount) : ICost
{
    public CostType Type => CostType.HardCoin;

    public string Display => Amount.ToString(CultureInfo.InvariantCulture);
}

/// <summary>Makes the costs. All but coins only tell why there is nothing to pay.</summary>
public static class CostGenerator
{
    public static ICost CreateHardCoin(long storeItemId, int amount) => new HardCoinCost(storeItemId, amount);

    public static ICost CreateOwned() => new NoCost(CostType.Owned, "cost.owned.description");

    public static ICost CreateOwnedAndEquipped() => new NoCost(CostType.Owned, "cost.equipped.description");

    public static ICost CreateExpired() => new NoCost(CostType.Expired, "cost.expired.description");

    /// <param name="paymentType">How it would have to be paid.</param>
    public static ICost CreateUnknown(string paymentType) => new NoCost(CostType.Invalid, "cost.invalid.description", paymentType);

    /// <summary>What an entry of the backend's list costs.</summary>
    public static ICost CreateCost(StoreItemDTO item) => item.PaymentType == PaymentTypeDTO.Hardcoin
        ? CreateHardCoin(item.Id, item.HardCoins)
        : CreateUnknown($"{item.PaymentType}");

    private sealed record NoCost(CostType Type, string Key, string Name = "") : ICost
    {
        public string Display => Key.LocaliseAndFormat(Name);
    }
}
