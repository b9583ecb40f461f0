/*
 * Puts the store into the states that the gallery shows, with sample offers. The helpers build on
 * one another: Open makes a signed-in app with a header and a store page, Show fills that page and
 * sets its progress, ShowClosely highlights one offer, and Buy plays a purchase that succeeds. The
 * empty store uses Open alone and passes no offers. Offers are picked by id, so the ids in Pages
 * have to match those in Items, case included.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Store;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>The store with offers of each kind, at rest and during a purchase.</summary>
internal sealed class StorePages : IGalleryPages
{
    /// <summary>The items that the user owns.</summary>
    internal static readonly HashSet<long> Owned = [31, 33];

    public IEnumerable<GalleryPage> Pages =>
    [
        new("store/browse", _ => Show(0)) { Seconds = 1.5 },
        new("store/turning", _ => Show(1.4f)) { Seconds = 1.5 },
        new("store/coins", _ => Show(-3f)) { Seconds = 1.5 },
        .. new[] { "Front", "Back", "Table", "Avatar", "Pack", "HardCoin", "Taken", "Offer" }.Select(id =>
            new GalleryPage($"store/closely-{id.ToLowerInvariant()}", _ => ShowClosely(id)) { Seconds = 4 }),
        new("store/bought", _ => Buy("Back")) { Seconds = 1.9 },
        new("store/coins-taken", _ => Buy("HardCoin")) { Seconds = 3 },
        new("store/empty", async _ => (await Open()).SetData(new([], Owned))) { Seconds = 1 },
    ];

    /// <summary>An offer of each kind and in each state.</summary>
    internal static IReadOnlyList<StoreItem> Items
    {
        get
        {
            // One reading of the clock serves all the end times, and each read of Items takes a
            // new one, so Lagoon has 50 minutes left whenever the list is built. The coins already
            // taken end at the start of today in UTC: at 15:00 that is 15 hours past.
            var now = Clock.UtcNow.UtcDateTime;
            return StoreViewWrapper.Arrange(
            [
                Offer("Front", ItemType.Front, 150, "Four Colours", "A colour of its own for each suit.", "Front_FourColours") with { IsNew = true },
                Offer("Worn", ItemType.Front, 150, "Large Classic", "The usual colours, in large print.", "Front_LargeClassic")
                    with { Owned = true, Equipped = true },
                Offer("Back", ItemType.Back, 80, "Ruby", "Deep red, for big hearts.", "Back_Ruby") with { IsNew = true },
                Offer("Owned", ItemType.Back, 80, "Copper", "Warm metal, freshly polished.", "Back_Copper") with { Owned = true },
                Offer("Offer", ItemType.Back, 80, "Lagoon", "Clear water over white sand.", "Back_Lagoon") with { End = now.AddMinutes(50) },
                Offer("Ended", ItemType.Back, 80, "Plum", "Ripe, dark and a little sweet.", "Back_Plum") with { End = now.AddDays(-1) },
                Offer("Table", ItemType.Table, 300, "Walnut", "Old wood that has seen many tricks.", "Table_Walnut") with { End = now.AddDays(3) },
                Offer("Avatar", ItemType.Avatar, 60, "Ingrid", "Bids low and takes it all.", "Avatar_Ingrid"),
                Offer("Pack", ItemType.Pack, 180, "Bright Sparks", "", "Avatar_Mei", "Avatar_Priya", "Avatar_Zuri", "Avatar_Yuki"),
                Coins("HardCoin", 3, "Small Change", "standard"),
                Coins("Taken", 5, "A Handful", "mid") with { End = now.Date, ComesBack = true },
                Coins("Premium", 7, "A Purse", "premium"),
                Coins("Top", 10, "A Treasury", "top"),
            ]);
        }
    }

    /// <summary>
    /// Each thing becomes one inventory item, numbered from 30 and named by what follows its last
    /// underscore. The pack of four gets 30 to 33, so Owned, with 31 and 33, covers Priya and Yuki;
    /// an offer of one thing gets 30, which isn't in Owned.
    /// </summary>
    private static StoreItem Offer(string id, ItemType type, int price, string name, string about, params string[] things) => new(
        id, null, name, type, CostGenerator.CreateHardCoin(1, price),
        [
            .. things.Select((thing, i) => new StoreInventoryItemData(
                new(30 + i, thing.Split('_')[^1], about, thing, KindOf(thing)), 1)),
        ]);

    private static StoreItem Coins(string id, int amount, string name, string tier)
    {
        var offer = Offer(id, ItemType.HardCoin, 0, name, "A present for you, every day.", "");
        // One thing makes one inventory item, so index 0 exists. A copy of it takes the amount,
        // such as 3 for Small Change.
        return offer with { TierId = tier, InventoryItems = [offer.InventoryItems[0] with { Amount = amount }] };
    }

    /// <summary>
    /// Goes by the part before the divider, in exact case. A prefix that isn't listed raises no
    /// error but counts as coins.
    /// </summary>
    private static InventoryItemType KindOf(string thing) => thing.Split(CardContentConstants.TagDivider)[0] switch
    {
        CardContentConstants.BackTag => InventoryItemType.CardBack,
        CardContentConstants.FrontTag => InventoryItemType.CardFront,
        "Table" => InventoryItemType.Table,
        "Avatar" => InventoryItemType.Avatar,
        _ => InventoryItemType.HardCoin,
    };

    private static async Task<StoreView> Open()
    {
        var app = LobbyStage.Open();
        // Only a signed-in user has coins.
        await AppManager.Initialize(app, default);
        await app.Users.LoginGuest(default);
        var (screens, header) = LobbyStage.OpenHeader("view.landing.label.store", app);
        screens.OpenBackground().SetSprite(Artworks.Night);
        header.BindWallet(app.Coins);
        header.ShowStoreWallet();
        var store = new StoreView();
        // The opening isn't awaited: the caller gets the store at once and has to give it data.
        // Show therefore waits a little before it sets the progress.
        screens.Open(() => store, default).Forget();
        return store;
    }

    private static async Task<StoreView> Show(float progress)
    {
        var store = await Open();
        store.SetData(new(Items, Owned));
        await Clock.FrameDelay(0.6);
        store.UpdateProgress(progress);
        return store;
    }

    private static async Task<StoreView> ShowClosely(string id)
    {
        var store = await Show(0);
        // Items is built anew here, so this offer comes from another list than the one that the
        // page got. Single throws unless exactly one offer has the id.
        await store.HighlightCard(Items.Single(item => item.Id == id), default);
        return store;
    }

    private static async Task Buy(string id)
    {
        var store = await ShowClosely(id);
        // No purchase is requested: the page is told that one is pending, then gets a ready-made
        // success.
        store.SetPendingPurchase();
        await store.ProcessPurchaseResult(PurchaseResult.Ok(), default);
    }
}
