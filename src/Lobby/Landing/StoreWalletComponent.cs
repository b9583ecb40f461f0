using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>The balance while the store is open. The store freezes it for a purchase, and lets it count up at the end of its animation.</summary>
public sealed class StoreWalletComponent : WalletComponent
{
    private bool isFrozen;

    /// <summary>The balance that is on the screen now; null while the store is closed.</summary>
    public static StoreWalletComponent? Instance =>
        GameLoop.Current.Scene.Root.FindAll<StoreWalletComponent>().FirstOrDefault(wallet => wallet.IsActive);

    /// <summary>The place to which coins fly.</summary>
    public Vector2 Position => Object.ToWorld(Object.Area.Centre);

    public static new StoreWalletComponent Make() => Pill().Add(new StoreWalletComponent());

    /// <summary>Keeps the number as it is until <see cref="PlayAddition"/> or <see cref="UnFreezeAddition"/>.</summary>
    public void FreezeAddition() => isFrozen = true;

    /// <summary>Counts to the newest balance. If that is cancelled, the balance is shown at once.</summary>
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
