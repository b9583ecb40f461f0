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
            var user = await DI.Get<Task<UserServices>>();
            await Task.WhenAll(user.Listing.Refresh(ct), user.Inventory.RefreshInventoryItems(ct));
            user.Store.Refresh(user.Listing.StoreItems);
            await Visit(user, ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    private static async Task Visit(UserServices user, CancellationToken ct)
    {
        var screens = ViewController.Instance!;
        using var text = screens.OpenView<TextView>();
        text.SetTopPadding(WardrobeView.Height);
        text.SetGround(Theme.Paper);
        await using var wardrobe = await screens.Open(() => new WardrobeView(user), ct);
        await AsyncFlow.Branch()
            .AddBranch(token => Sell(user, new DemoStoreView(text, user.Wallet), token))
            .AddBranch(wardrobe.SelectClose)
            .AddBranch(BackHandler.SelectBack)
            .Await(ct);
        // All of it was there to be read.
        user.Store.MarkAsSeen([.. user.Store.GetItems().Select(item => item.Id)]);
    }

    private static async Task Sell(UserServices user, IStoreView store, CancellationToken ct)
    {
        while (true)
        {
            store.SetData(user.Checkout.Mark(user.Store.GetItems()));
            var choice = await store.SelectBuy(startItemId: null, ct);
            var result = await user.Checkout.Buy(user.Store.GetItem(choice.PurchasedItemId!), ct);
            await store.ProcessPurchaseResult(result, ct);
        }
    }
}
