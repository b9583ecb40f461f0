using QorvCommons.Async.Runtime.Flow;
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
            var user = await UserServices.Get(ct);
            await Task.WhenAll(user.Listing.Refresh(ct), user.Inventory.RefreshInventoryItems(ct));
            await Visit(user, new StoreService(user.Listing.StoreItems, user.SeenOffers), ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    private static async Task Visit(UserServices user, StoreService store, CancellationToken ct)
    {
        var screens = ViewController.Instance!;
        using var text = screens.OpenView<TextView>();
        text.SetTopPadding(WardrobeView.Height);
        text.SetGround(Theme.Paper);
        await using var wardrobe = await screens.Open(() => new WardrobeView(user), ct);
        await AsyncFlow.Branch()
            .AddBranch(token => Sell(user.Checkout, store, new DemoStoreView(text, user.Wallet), token))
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
            view.SetData(checkout.Mark(store.GetItems()));
            var choice = await view.SelectBuy(startItemId: null, ct);
            var result = await checkout.Buy(store.GetItem(choice.PurchasedItemId!), ct);
            await view.ProcessPurchaseResult(result, ct);
        }
    }
}
