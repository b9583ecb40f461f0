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

/// <summary>An offer's price, or the reason why it can't be bought.</summary>
public interface ICost
{
    CostType Type { get; }

    string Display { get; }
}

/// <summary>A price in coins, for an offer of the backend.</summary>
public sealed record HardCoinCost(long StoreItemId, int Amount) : ICost
{
    public CostType Type => CostType.HardCoin;

    public string Display => Amount.ToString(CultureInfo.InvariantCulture);
}

/// <summary>Makes the costs. All but coins are reasons why an offer can't be bought.</summary>
public static class CostGenerator
{
    public static ICost CreateHardCoin(long storeItemId, int amount) => new HardCoinCost(storeItemId, amount);

    public static ICost CreateOwned() => new NoCost(CostType.Owned, "cost.owned.description");

    public static ICost CreateOwnedAndEquipped() => new NoCost(CostType.Owned, "cost.equipped.description");

    public static ICost CreateExpired() => new NoCost(CostType.Expired, "cost.expired.description");

    /// <param name="paymentType">The backend's word for a payment that this app doesn't support.</param>
    public static ICost CreateUnknown(string paymentType) => new NoCost(CostType.Invalid, "cost.invalid.description", paymentType);

    /// <summary>The cost of an offer in the backend's list.</summary>
    public static ICost CreateCost(StoreItemDTO item) => item.PaymentType == PaymentTypeDTO.Hardcoin
        ? CreateHardCoin(item.Id, item.HardCoins)
        : CreateUnknown($"{item.PaymentType}");

    private sealed record NoCost(CostType Type, string Key, string Name = "") : ICost
    {
        public string Display => Key.LocaliseAndFormat(Name);
    }
}
