/*
 * Fetches the artwork of store offers through the card, table and avatar loaders. Load picks the
 * loader by item type and gives pictures without a shadow, while the other methods serve the large
 * pictures. For a pack, Load keeps the order of the inventory items, and Highlight.Create relies
 * on that when it zips the two lists.
 */
using System.Collections.Concurrent;
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Loads the pictures of offers.</summary>
internal static class ItemPictures
{
    private const float TableRadius = 10;

    /// <summary>
    /// Keyed by the loaded table picture, so that a picture that was rounded before isn't rounded
    /// again.
    /// </summary>
    private static readonly ConcurrentDictionary<Artwork, Artwork> RoundTables = [];

    /// <summary>The pictures on the offer's card: one for each item in it, or a card of each suit of a deck. None has a shadow.</summary>
    public static async Task<IReadOnlyList<Artwork>> Load(StoreItem item, CancellationToken ct) => item.Type switch
    {
        ItemType.HardCoin => [CoinPiles.Of(item.TierId)],
        ItemType.Back => [(await FindBack(item, ct)).With(null)],
        ItemType.Front => InventoryFlow.GetSpecificFronts(await LoadFronts(item, ct), halo: null),
        ItemType.Table => [await LoadTable(item, ct)],
        _ => await Task.WhenAll(item.InventoryItems.Select(entry => LoadAvatar(entry.InventoryItem, ct))),
    };

    /// <summary>
    /// Keeps a shadow, unlike Load, because BackHighlight draws the cards just as they come.
    /// </summary>
    public static async Task<Artwork> LoadBack(StoreItem item, CancellationToken ct) =>
        (await FindBack(item, ct)).With(CardHalo.Shadow);

    public static Task<CardFronts> LoadFronts(StoreItem item, CancellationToken ct) =>
        DI.Get<ICardLoader>().LoadFronts(item.GetFirstRemoteContentId() ?? "", ct);

    /// <summary>
    /// GetOrAdd may round a picture twice if two calls race, but both get the one that was stored.
    /// </summary>
    public static async Task<Artwork> LoadTable(StoreItem item, CancellationToken ct) =>
        RoundTables.GetOrAdd(
            await DI.Get<ITableLoader>().LoadTable(item.GetFirstRemoteContentId() ?? "", ct), table => table.Rounded(TableRadius));

    public static Task<Artwork> LoadAvatar(InventoryItemData thing, CancellationToken ct) =>
        DI.Get<IAvatarLoader>().LoadAvatar(thing.RemoteContentId ?? "", ct);

    private static Task<CardSide> FindBack(StoreItem item, CancellationToken ct) =>
        DI.Get<ICardLoader>().LoadBack(item.GetFirstRemoteContentId() ?? "", ct);
}
