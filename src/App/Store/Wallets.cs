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

/// <summary>Why a purchase ended. The numbers stand in the keys of their texts.</summary>
public enum ProcessResult : byte
{
    Success,

    /// <summary>There is nobody to buy from.</summary>
    Editor,
    Failed,

    /// <summary>The backend has refused.</summary>
    ApiFailed,
}

/// <summary>The keys of what to say when nothing was bought.</summary>
public static class StoreException
{
    public const string InsufficientHardCurrency = "storeexception.insufficient_hard_currency";

    public static string FromProcessResult(ProcessResult result) => $"storeexception.process_result{(int)result}";
}

/// <summary>How a purchase ended.</summary>
/// <param name="Succeeded">It is paid.</param>
/// <param name="Cancelled">The person has thought better of it.</param>
/// <param name="Error">The key of a text; empty if there is nothing to say.</param>
public sealed record PurchaseResult(bool Succeeded, bool Cancelled, string Error)
{
    public bool Failed => !Succeeded;

    public static PurchaseResult Ok() => new(true, false, "");

    public static PurchaseResult Cancel() => new(false, true, "");

    public static PurchaseResult Fail(string error = "") => new(false, false, error);

    public static PurchaseResult Fail(ProcessResult processResult) => Fail(StoreException.FromProcessResult(processResult));
}

/// <summary>Pays with coins. The backend takes them; the balance is to be read anew afterwards.</summary>
public sealed class HardcoinWallet(ApiClient backend, Wallet wallet) : IWallet
{
    public int Currency => wallet.HardCurrency;

    public bool CanCharge(ICost? cost) => cost is HardCoinCost coins && Currency >= coins.Amount;

    /// <summary>Once sent it can't be called back. A failure of the task leaves open whether the purchase was made.</summary>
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
            var reason = (refusal.ErrorContent as ServiceExceptionDTO)?.Error;
            if (reason is not null)
                Log.Error(reason);
            // Another device may have spent them since the balance was read.
            return reason == "NOT_ENOUGH_COINS"
                ? PurchaseResult.Fail(StoreException.InsufficientHardCurrency)
                : PurchaseResult.Fail(ProcessResult.ApiFailed);
        }
    }
}

/// <summary>Leaves each kind of cost to the wallet that can pay it.</summary>
public sealed class CombinedWallet(IReadOnlyDictionary<CostType, IWallet> wallets) : IWallet
{
    /// <exception cref="KeyNotFoundException">Nobody pays such a cost.</exception>
    public IWallet GetWallet(CostType type) => wallets[type];

    public bool CanCharge(ICost cost) => GetWallet(cost.Type).CanCharge(cost);

    public async Task<PurchaseResult> Charge(ICost cost, CancellationToken ct) => await GetWallet(cost.Type).Charge(cost, ct);
}
