using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>The balance while the store is open. The store freezes it for a purchase, and plays the change when its own show allows it.</summary>
public sealed class StoreWalletComponent : WalletComponent
{
    private bool isFrozen;

    /// <summary>The one that is on screen; null without a store.</summary>
    public static StoreWalletComponent? Instance =>
        GameLoop.Current.Scene.Root.FindAll<StoreWalletComponent>().FirstOrDefault(wallet => wallet.IsActive);

    /// <summary>Where coins fly to.</summary>
    public Vector2 Position => Object.ToWorld(Object.Area.Centre);

    public static new StoreWalletComponent Make() => Pill().Add(new StoreWalletComponent());

    /// <summary>Keeps the number as it is until <see cref="PlayAddition"/> or <see cref="UnFreezeAddition"/>.</summary>
    public void FreezeAddition() => isFrozen = true;

    /// <summary>Counts to the newest balance. However that ends, it is what the frozen number shows.</summary>
    public async Task PlayAddition(TimeSpan duration, CancellationToken ct)
    {
        var from = CurrentCurrency;
        SetHardCurrency(Balance);
        try
        {
            await CountFrom(from, duration.TotalSeconds).AwaitCompletion(ct);
        }
        finally
        {
            SetHardCurrency(Balance);
        }
    }

    public void UnFreezeAddition()
    {
        isFrozen = false;
        SetHardCurrency(Balance);
    }

    protected override void UpdateVisuals(Wallet wallet)
    {
        if (!isFrozen)
            SetHardCurrency(Balance);
    }
}
