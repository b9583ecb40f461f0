/*
 * Runs the store as text with the wardrobe bar above it until the user closes the bar or goes
 * back. Show loads the store's items and the user's inventory, then Visit opens both views and
 * races Sell against the two ways out. Sell loops over choosing and buying and has no end of its
 * own.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The store in words, below what the user plays with.</summary>
internal static class StorePage
{
    public static async Task Show(CancellationToken ct)
    {
        try
        {
            await DI.Get<FindUser>()(ct);
            var listing = DI.Get<StoreManager>();
            await Task.WhenAll(listing.Refresh(ct), DI.Get<Inventory>().RefreshInventoryItems(ct));
            // The service is built from StoreItems, so the refresh has to be complete by now.
            await Visit(new StoreService(listing.StoreItems, DI.Get<SeenItemsPersistence<string>>()), ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    private static async Task Visit(StoreService store, CancellationToken ct)
    {
        var screens = ViewController.Instance!;
        // Opened before the wardrobe and therefore disposed after it.
        using var text = screens.OpenView<TextView>();
        // Keeps the first lines of text clear of the bar, which covers this height at the top.
        text.SetTopPadding(WardrobeView.Height);
        text.SetGround(Theme.Paper);
        await using var wardrobe = await screens.Open(() => new WardrobeView(DI.Get<UserManager>(), DI.Get<Inventory>(), DI.Get<Wallet>()), ct);
        await AsyncFlow.Branch()
            .AddBranch(token => Sell(DI.Get<Checkout>(), store, new DemoStoreView(text, DI.Get<Wallet>()), token))
            .AddBranch(wardrobe.SelectClose)
            .AddBranch(BackHandler.SelectBack)
            .Await(ct);
        // All of it was there to be read.
        store.MarkAsSeen([.. store.GetItems().Select(item => item.Id)]);
    }

    private static async Task Sell(Checkout checkout, StoreService store, IStoreView view, CancellationToken ct)
    {
        while (true)
        {
            // The items are marked again on each round, so that a purchase just made shows in the
            // list before the next choice.
            view.SetData(checkout.Mark(store.GetItems()));
            var choice = await view.SelectBuy(startItemId: null, ct);
            var result = await checkout.Buy(store.GetItem(choice.PurchasedItemId!), ct);
            await view.ProcessPurchaseResult(result, ct);
        }
    }
}
