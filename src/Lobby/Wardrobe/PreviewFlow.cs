using Tavorin.Nimbrel.Collections;
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>Shows an offer of the store on a table, among what the user plays with.</summary>
/// <param name="header">Has the way back, if there is one.</param>
public sealed class PreviewFlow(IHeader? header)
{
    private readonly Inventory inventory = DI.Get<Inventory>();

    /// <summary>Ends when the user has seen enough.</summary>
    /// <param name="item">The offer.</param>
    /// <param name="inventoryItemsToDisplay">Which things of a pack to show, by their ids. Of any other kind, chance picks one.</param>
    /// <param name="ct">Ends the visit.</param>
    /// <exception cref="InvalidDataException">There is nothing to see, as with coins.</exception>
    public async Task Execute(StoreItem item, IEnumerable<long>? inventoryItemsToDisplay, CancellationToken ct)
    {
        GetData(item, [.. inventoryItemsToDisplay ?? []]);
        await (header?.SelectBack(ct) ?? Task.CompletedTask);
    }

    /// <summary>What lies on the table: of each kind what the offer has, else what the user has put on.</summary>
    private EquippedItems GetData(StoreItem item, IReadOnlyCollection<long> wanted)
    {
        if (item.Type is ItemType.HardCoin or ItemType.Unknown)
            throw new InvalidDataException($"No preview possible for type {item.Type}");
        return new(
            Choose(InventoryItemType.Avatar, ItemType.Avatar),
            new GameCosmeticData(
                Choose(InventoryItemType.CardFront, ItemType.Front),
                Choose(InventoryItemType.CardBack, ItemType.Back),
                Choose(InventoryItemType.Table, ItemType.Table)));

        UserInventoryItemData? Choose(InventoryItemType type, ItemType heading)
        {
            var offered = item.Type == heading || item.Type == ItemType.Pack
                ? item.InventoryItems.Select(entry => entry.InventoryItem).Where(thing => thing.Type == type).ToList()
                : [];
            return offered.Count == 0
                ? inventory.GetEquiped(type)
                : new(offered.Find(thing => wanted.Contains(thing.Id)) ?? offered.GetRandom(), IsEquiped: true, Amount: 1, IsNew: true);
        }
    }
}
