/*
 * Runs a store screen as one cancellable flow. Execute loads the offers behind a busy cover, opens
 * the header and then the store view, and waits on two branches at once. One ends with the
 * header's close button, the other repeats BuyCard, which takes a single card from browsing to its
 * end. BuyCard works on the views that Execute holds open, so it can only run inside that wait.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Development;

/// <summary>The store with all its offers. Each purchase seems to work, but nothing is bought.</summary>
internal static class TestStoreFlow
{
    private const double PurchaseSeconds = 0.5;

    /// <summary>Ends with a press on the header's button or on Escape.</summary>
    public static async Task Execute(AppPass app, CancellationToken ct)
    {
        var (screens, listing) = (app.Screens, app.Store);
        await Busy.Cover(listing.Refresh, ct);
        screens.OpenBackground().SetDefaultBackground();
        await using var header = await screens.Open(() => new LandingView(), ct);
        header.UpdateProfilePicture(app.Users.UserProfile);
        header.BindWallet(app.Coins);
        header.ShowStoreWallet();
        header.Collapse();
        header.SetNewTitle("Free store!", ct).Forget();
        // Opened after the header, so it is disposed before it.
        await using var store = await screens.Open(() => new StoreView(), ct);
        store.SetData(new(StoreViewWrapper.Arrange(listing.StoreItems), new HashSet<long>()));
        await AsyncFlow.Branch()
            .AddBranch(header.SelectClose)
            .AddBranch(token => AsyncUtil.Repeat(end => BuyCard(app, store, header, end), token))
            .Await(ct);
    }

    private static async Task BuyCard(AppPass app, StoreView store, IHeader header, CancellationToken ct)
    {
        var item = await store.BrowseForCard(ct);
        await store.HighlightCard(item, ct);
        // Stays false when the background or the back button ends the wait, and then the card is
        // only closed again.
        var isBuying = false;
        await AsyncFlow.Branch()
            .AddBranch(store.SelectBuy, () => isBuying = true)
            .AddBranch(store.SelectBackground)
            .AddBranch(header.SelectBack)
            .On(store.SelectPreview, (thing, token) => new PreviewFlow(app, header).Execute(item, [thing], token))
            .Await(ct);
        // A cancelled wait must go on neither to the closing nor to the purchase.
        ct.ThrowIfCancellationRequested();
        if (!isBuying)
        {
            await store.CloseHighlight(ct);
            return;
        }
        store.SetPendingPurchase();
        await Clock.FrameDelay(PurchaseSeconds, ct);
        await store.ProcessPurchaseResult(PurchaseResult.Ok(), ct);
    }
}
