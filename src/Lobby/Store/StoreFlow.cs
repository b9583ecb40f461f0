using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>A visit to the store: one thing after the other is bought or put on, until the user has seen enough.</summary>
/// <param name="header">Stands above the page, and has the coins.</param>
public sealed class StoreFlow(AppPass app, IHeader header)
{
    /// <summary>Leads to the games, or to a new beginning for a guest who has an account now.</summary>
    /// <param name="start">May lead to a category or an offer.</param>
    /// <param name="ct">Ends the visit. What is being paid for is bought all the same.</param>
    public async Task<LandingSubFlowResult> Execute(Link.Store start, CancellationToken ct)
    {
        header.ShowStoreWallet();
        try
        {
            if (await FindStore(ct) is not { } store)
                return new(new Link.Games());
            await using var page = await app.Screens.Open(() => new StoreView(), ct);
            return new(await Visit(store, new StoreViewWrapper(app, page, header), start, ct));
        }
        finally
        {
            header.HideStoreWallet();
        }
    }

    /// <summary>Null if nobody can tell what there is to be had. The user knows then why they are among the games again.</summary>
    private async Task<StoreService?> FindStore(CancellationToken ct)
    {
        try
        {
            return await Busy.Cover(RefreshStore, ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
            return null;
        }
    }

    /// <summary>What there is to be had now, without what the user has.</summary>
    private async Task<StoreService> RefreshStore(CancellationToken ct)
    {
        await Task.WhenAll(app.Store.Refresh(ct), app.Inventory.RefreshInventoryItems(ct));
        var listed = app.Store.StoreItems.Select(item => item.Id).ToList();
        app.SeenOffers.Begin(listed);
        var store = new StoreService(app.Checkout.Mark(app.Store.StoreItems), app.SeenOffers);
        // At the next visit, only offers that were added after this one are new.
        app.SeenOffers.MarkAsSeen(listed);
        store.ClearOwnedItems();
        store.ClearExpiredItems();
        return store;
    }

    /// <summary>Answers where the user goes next; null for a new beginning.</summary>
    private async Task<Link.Place?> Visit(StoreService store, IStoreView view, Link.Store start, CancellationToken ct)
    {
        view.OnItemHighlighted += NoteSeen;
        try
        {
            while (true)
            {
                ShowItems();
                var choice = await view.SelectBuy(await GoTo(start), ct);
                start = new Link.Store();
                if (choice.CloseStore)
                    return choice.Exit ? null : new Link.Games();
                var item = store.GetItem(choice.PurchasedItemId!);
                if (choice.EquipNow)
                {
                    await Equip(item, ct);
                    continue;
                }
                using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.None);
                var result = await Buy(item, ct);
                // It goes back among the others as what it is now.
                ShowItems();
                await view.ProcessPurchaseResult(result, ct);
            }
        }
        finally
        {
            view.OnItemHighlighted -= NoteSeen;
        }

        void ShowItems() => view.SetData(app.Checkout.Mark(store.GetItems()));

        void NoteSeen(string itemId)
        {
            ZORAnalytics.ItemHighlighted(store.GetItem(itemId), app.Users.UserProfile!.IsGuest);
            store.MarkAsSeen(itemId);
            ShowItems();
        }

        // Answers with the offer to look at closely, if there is one. What can't be bought leads nowhere.
        async Task<string?> GoTo(Link.Store place)
        {
            if (place.ItemId is null)
            {
                await view.MoveToCategory(place.Type ?? ItemType.Unknown, ct);
                return null;
            }
            var item = app.Checkout.Mark(store.GetItems())
                .FirstOrDefault(item => item.Id == $"{place.ItemId}" && item is { Owned: false, IsExpired: false });
            if (place.OpenInDetail || item is null)
                return item?.Id;
            await view.MoveToItem(item.Id, ct);
            return null;
        }
    }

    /// <summary>What can't be put on now stays where it is, and can be put on later.</summary>
    private async Task Equip(StoreItem item, CancellationToken ct)
    {
        // It is sent already when the user leaves.
        var thing = item.GetFirstValidInventoryItem()!.Id;
        var failure = await Busy.Cover(AppManager.Try(() => app.Inventory.EquipItem(thing, CancellationToken.None)).WaitAsync, ct);
        if (failure is not null)
            await Dialog.ShowException(failure, ct);
    }

    /// <summary>Whatever happens to the visit, the purchase is brought to its end.</summary>
    private async Task<PurchaseResult> Buy(StoreItem item, CancellationToken ct)
    {
        var purchase = app.Checkout.Buy(item, CancellationToken.None);
        var result = FeatureFlags.Enabled(FeatureFlagsConstants.PurchaseLoadingScreen)
            ? await Busy.Cover(purchase.WaitAsync, ct)
            : await purchase.WaitAsync(ct);
        if (result.Succeeded)
            ZORAnalytics.ItemPurchased(item, app.Users.UserProfile!.IsGuest);
        return result;
    }
}
