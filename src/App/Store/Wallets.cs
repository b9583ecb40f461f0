using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Pays for an offer.</summary>
public interface IWallet
{
    Task<PurchaseResult> Charge(ICost cost, CancellationToken ct);

    bool CanCharge(ICost cost);
}

/// <summary>The results of a purchase. Their numbers are part of the keys of their texts.</summary>
public enum ProcessResult : byte
{
    Success,

    /// <summary>There is no store on this platform.</summary>
    Editor,
    Failed,

    /// <summary>The backend has refused the purchase.</summary>
    ApiFailed,
}

/// <summary>The keys of the texts for failed purchases.</summary>
public static class StoreException
{
    public const string InsufficientHardCurrency = "storeexception.insufficient_hard_currency";

    /// <summary>The backend can't write to its disk.</summary>
    public const string NotSaved = "serviceexception.not_saved.message";

    public static string FromProcessResult(ProcessResult result) => $"storeexception.process_result{(int)result}";
}

/// <summary>How a purchase ended.</summary>
/// <param name="Succeeded">Whether the offer was paid.</param>
/// <param name="Cancelled">Whether the user has cancelled the purchase.</param>
/// <param name="Error">The key of a text for the user; empty if there is none.</param>
public sealed record PurchaseResult(bool Succeeded, bool Cancelled, string Error)
{
    public bool Failed => !Succeeded;

    public static PurchaseResult Ok() => new(true, false, "");

    public static PurchaseResult Cancel() => new(false, true, "");

    public static PurchaseResult Fail(string error = "") => new(false, false, error);

    public static PurchaseResult Fail(ProcessResult processResult) => Fail(StoreException.FromProcessResult(processResult));
}

/// <summary>Pays with the user's coins at the backend. The caller has to read the balance again afterwards.</summary>
public sealed class HardcoinWallet(ApiClient backend, Wallet wallet) : IWallet
{
    public int Currency => wallet.HardCurrency;

    public bool CanCharge(ICost? cost) => cost is HardCoinCost coins && Currency >= coins.Amount;

    /// <summary>Once the purchase was sent, it can't be cancelled. After an exception, it may have been made or not.</summary>
    public async Task<PurchaseResult> Charge(ICost? cost, CancellationToken ct)
    {
        if (cost is not HardCoinCost coins)
            return PurchaseResult.Fail();
        if (!CanCharge(coins))
            return PurchaseResult.Fail(StoreException.InsufficientHardCurrency);
        try
        {
            await backend.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = coins.StoreItemId }));
            return PurchaseResult.Ok();
        }
        catch (ApiException refusal)
        {
            if (refusal.Error is { } reason)
                Log.Error(reason);
            return PurchaseResult.Fail(refusal.Error switch
            {
                // The user may have spent the coins on another device since the balance was read.
                "NOT_ENOUGH_COINS" => StoreException.InsufficientHardCurrency,
                "NOT_SAVED" => StoreException.NotSaved,
                _ => StoreException.FromProcessResult(ProcessResult.ApiFailed),
            });
        }
    }
}

/// <summary>Pays each kind of cost with the wallet for that kind.</summary>
public sealed class CombinedWallet(IReadOnlyDictionary<CostType, IWallet> wallets) : IWallet
{
    /// <exception cref="KeyNotFoundException">No wallet can pay this kind of cost.</exception>
    public IWallet GetWallet(CostType type) => wallets[type];

    public bool CanCharge(ICost cost) => GetWallet(cost.Type).CanCharge(cost);

    public async Task<PurchaseResult> Charge(ICost cost, CancellationToken ct) => await GetWallet(cost.Type).Charge(cost, ct);
}
