using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>A visit to the store, in which the user buys items and puts them on.</summary>
/// <param name="header">The header above the page, which shows the user's coins.</param>
public sealed class StoreFlow(AppPass app, IHeader header)
{
    /// <summary>Answers with the games; with no place if a guest has made an account, because the app begins anew then.</summary>
    /// <param name="start">May name a category or an offer to begin with.</param>
    /// <param name="ct">Ends the visit. A purchase that was begun is still finished.</param>
    public async Task<LandingSubFlowResult> Execute(Link.Store start, CancellationToken ct)
    {
        header.ShowStoreWallet();
        try
        {
            if (await FindStore(ct) is not { } store)
                return new(new Link.Games());
            await using var page = await app.Screens.Open(() => new StoreView(), ct);
            app.Art.OnChanged += page.LoadPictures;
            try
            {
                return new(await Visit(store, new StoreViewWrapper(app, page, header), start, ct));
            }
            finally
            {
                app.Art.OnChanged -= page.LoadPictures;
            }
        }
        finally
        {
            header.HideStoreWallet();
        }
    }

    /// <summary>Reads the offers and the user's items. Null if the user doesn't want to wait, or if that fails, which the user is told.</summary>
    private async Task<StoreService?> FindStore(CancellationToken ct)
    {
        try
        {
            // The loader covers the header before that answers. Otherwise the store could open in front of the side menu.
            return await Busy.CoverUntilBack(RefreshStore, null, ct, patience: 0.25, canCancel: true);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
            return null;
        }
    }

    /// <summary>The present offers, without expired ones and those that the user owns.</summary>
    private async Task<StoreService?> RefreshStore(CancellationToken ct)
    {
        await Task.WhenAll(app.Store.Refresh(ct), app.Inventory.RefreshInventoryItems(ct));
        // The host may have added art together with these offers.
        var things = app.Store.StoreItems.Where(item => !item.IsPresent).SelectMany(item => item.InventoryItems);
        if (things.Any(thing => thing.InventoryItem.RemoteContentId is { } art && app.Art.IsMissing(art)))
            await Patience.IsDoneSoon(app.Art.ReadCatalogs(), ct);
        app.SeenOffers.Begin(app.Store.StoreItems.Select(item => item.Id));
        var store = new StoreService(app.Checkout.Mark(app.Store.StoreItems), app.SeenOffers);
        store.ClearOwnedItems();
        store.ClearExpiredItems();
        return store;
    }

    /// <summary>Answers where the user goes next; null if a guest has made an account.</summary>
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
                // The offer goes back among the others, marked as bought if it was.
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

        // Turns to the link's category or offer. Answers with the offer's id if the link opens it, and if it can be bought.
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

    /// <summary>Puts the item on. If that fails, the user is told, and can try again later.</summary>
    private async Task Equip(StoreItem item, CancellationToken ct)
    {
        // The request isn't cancelled when the user leaves the store.
        var thing = item.GetFirstValidInventoryItem()!.Id;
        var failure = await Busy.Cover(AppManager.Try(() => app.Inventory.EquipItem(thing, CancellationToken.None)).WaitAsync, ct);
        if (failure is not null)
            await Dialog.ShowException(failure, ct);
    }

    /// <summary>Buys the offer. The purchase is finished even if the visit ends.</summary>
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
