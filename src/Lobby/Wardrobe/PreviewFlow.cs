using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Collections;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>Shows an offer of the store on a table, together with the user's other items.</summary>
/// <param name="header">The header above the table, which leads back.</param>
public sealed class PreviewFlow(AppPass app, IHeader header)
{
    /// <summary>Returns when the user goes back. The store is then as it was before.</summary>
    /// <param name="item">The offer.</param>
    /// <param name="inventoryItemsToDisplay">The ids of the items to show. For a kind without one, a random item of the offer is shown.</param>
    /// <param name="ct">Ends the visit.</param>
    /// <exception cref="InvalidDataException">The offer has nothing to show on a table, such as coins.</exception>
    public async Task Execute(StoreItem item, IEnumerable<long>? inventoryItemsToDisplay, CancellationToken ct)
    {
        var shown = Choose(item, [.. inventoryItemsToDisplay ?? []]);
        var covered = PagesBelowHeader();
        try
        {
            await using var table = await app.Screens.Open(
                () => new InventoryView(app.Screens.OpenBackground()), ct, page => page.Begin(enableTags: false));
            foreach (var page in covered)
                page.Object.Active = false;
            await AsyncFlow.Branch().AddBranch(header.SelectBack).AddBranch(LayTable).Await(ct);
            await table.Hide(ct);

            async Task LayTable(CancellationToken token)
            {
                await Busy.Cover(end => new Dresser(app, table).Dress(shown, end), token);
                await table.Show(token);
                await AsyncUtil.Infinite(token);
            }
        }
        finally
        {
            foreach (var page in covered.Where(page => page.IsAlive))
                page.Object.Active = true;
            ZORAnalytics.ItemPreviewed(item, app.Users.UserProfile?.IsGuest == true);
        }
    }

    /// <summary>Decides what is on the table: the offer's item of each kind, or else the user's own.</summary>
    private Func<InventoryItemType, UserInventoryItemData?> Choose(StoreItem item, IReadOnlyCollection<long> wanted)
    {
        if (item.Type is ItemType.HardCoin or ItemType.Unknown)
            throw new InvalidDataException($"No preview possible for type {item.Type}");
        var chosen = item.InventoryItems.Select(entry => entry.InventoryItem)
            .Where(thing => item.Type == ItemType.Pack || item.Type == ItemTypeHelper.ToItemType(thing.Type))
            .GroupBy(thing => thing.Type)
            .ToDictionary(things => things.Key, things => things.FirstOrDefault(thing => wanted.Contains(thing.Id)) ?? things.GetRandom());
        return type => chosen.TryGetValue(type, out var thing)
            ? new(thing, IsEquiped: true, Amount: 1, IsNew: true)
            : app.Inventory.GetEquiped(type);
    }

    /// <summary>The pages that are hidden during the preview, because they would cover the table. Notices stay in sight.</summary>
    private List<View> PagesBelowHeader() =>
        [.. app.Screens.ViewStack.Reverse().TakeWhile(view => !view.DisableViewsUnderneath)
            .Where(view => view.Object.Active && !view.AlwaysOnTop)];
}
