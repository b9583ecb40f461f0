using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Collections;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>A visit to a table with the user's cards, table cloth and avatar, each of which the user can change.</summary>
/// <param name="header">The header above the table, which ends the visit.</param>
public sealed class InventoryFlow(AppPass app, IHeader header)
{
    private const string Texts = "view.inventory.select.";

    /// <summary>The number of pictures of what the user can buy. For decks, there are never fewer.</summary>
    private const int Samples = 3;

    /// <summary>Answers with the games, or with the category of the store that the user wants to see.</summary>
    public async Task<LandingSubFlowResult> Execute(CancellationToken ct)
    {
        // If the store can't be read, the user still sees their own items.
        AppManager.Try(() => app.Store.Initialize(ct)).Forget();
        await using var table = await app.Screens.Open(
            () => new InventoryView(app.Screens.OpenBackground()), ct, page => page.Begin(enableTags: true));
        var dresser = new Dresser(app, table);
        Link.Place next = new Link.Games();
        app.Inventory.OnUpdated += ShowChanges;
        app.Art.OnChanged += DressAnew;
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(header.SelectClose)
                .AddBranch(token => Change(table, token), heading => next = new Link.Store(heading))
                .AddBranch(LayTable)
                .Await(ct);
        }
        finally
        {
            app.Inventory.OnUpdated -= ShowChanges;
            app.Art.OnChanged -= DressAnew;
        }
        await table.Hide(ct);
        return new(next);

        async Task LayTable(CancellationToken token)
        {
            await Busy.Cover(end => dresser.Dress(app.Inventory.GetEquiped, end), token);
            await table.Show(token);
            await AsyncUtil.Infinite(token);
        }

        void DressAnew()
        {
            dresser.Forget();
            ShowChanges();
        }

        void ShowChanges()
        {
            if (app.Users.LoggedIn)
                dresser.Dress(app.Inventory.GetEquiped, ct).Forget();
        }
    }

    /// <summary>Loads the pictures of all items at the same time. They come in the order of the items.</summary>
    public static Task<IReadOnlyList<InventoryItemUi.Data>> GetItems(
        IReadOnlyList<UserInventoryItemData> items, Func<string, CancellationToken, Task<Artwork>> loadAssets, CancellationToken ct) =>
        GetItems(items, async Task<IReadOnlyList<Artwork>> (id, token) => [await loadAssets(id, token)], ct);

    /// <inheritdoc cref="GetItems(IReadOnlyList{UserInventoryItemData}, Func{string, CancellationToken, Task{Artwork}}, CancellationToken)"/>
    public static async Task<IReadOnlyList<InventoryItemUi.Data>> GetItems(
        IReadOnlyList<UserInventoryItemData> items, Func<string, CancellationToken, Task<IReadOnlyList<Artwork>>> loadAssets,
        CancellationToken ct)
    {
        return await Task.WhenAll(items.Select(item => item.InventoryItem!).Select(Load));

        async Task<InventoryItemUi.Data> Load(InventoryItemData item) =>
            new(item.Id, item.Name ?? "", await loadAssets(item.RemoteContentId ?? "", ct), item.Type);
    }

    /// <summary>A random picture of each item. If these are too few, more pictures of the same items are added.</summary>
    public static async Task<IReadOnlyList<Artwork>> GetItemSprites(
        int minUniqueSpriteCount, IReadOnlyList<string> itemAssetIds, Func<string, CancellationToken, Task<IReadOnlyList<Artwork>>> loadAssets,
        CancellationToken ct)
    {
        var found = await Task.WhenAll(itemAssetIds.Select(id => loadAssets(id, ct)));
        var mixed = found.Select(sprites => sprites.ToList().Shuffle()).ToList();
        var firsts = mixed.SelectMany(sprites => sprites.Take(1)).ToList();
        var others = mixed.SelectMany(sprites => sprites.Skip(1)).ToList().Shuffle();
        return [.. firsts, .. others.Take(minUniqueSpriteCount - firsts.Count)];
    }

    /// <summary>A card of each suit, which show what a deck looks like.</summary>
    public static IReadOnlyList<Artwork> GetSpecificFronts(CardFronts fronts, CardHalo? halo) =>
    [
        .. new[]
        {
            fronts[CardSuit.Clubs, CardFace.King], fronts[CardSuit.Diamonds, CardFace.Seven],
            fronts[CardSuit.Hearts, CardFace.Eight], fronts[CardSuit.Spades, CardFace.Ace],
        }.OfType<CardSide>().Select(front => front.With(halo)),
    ];

    /// <summary>The content ids of what the user can still buy. Items are compared by name, because offers have other ids than items.</summary>
    public static IReadOnlyList<string> GetUnownedItemsOfType(
        IEnumerable<StoreItem> offers, ItemType type, IReadOnlyCollection<UserInventoryItemData> ownedItemsOfType) =>
    [
        .. offers.Where(offer => offer.Type == type && !offer.IsExpired && ownedItemsOfType.All(own => own.InventoryItem?.Name != offer.Name))
            .Select(offer => offer.GetFirstRemoteContentId()).OfType<string>(),
    ];

    /// <summary>Lets the user change one item after the other. Answers with a category when the user wants to see it in the store.</summary>
    private async Task<ItemType> Change(InventoryView table, CancellationToken ct)
    {
        while (true)
        {
            var type = await table.Selected.Select(ct);
            if (await Choose(type, ct))
                return ItemTypeHelper.ToItemType(type);
        }
    }

    /// <summary>Lets the user put on another of their items. Answers whether the user wants to see more in the store.</summary>
    private async Task<bool> Choose(InventoryItemType type, CancellationToken ct)
    {
        var data = await Busy.Cover(token => Describe(type, token), ct);
        await using var picker = await app.Screens.Open(() => new InventoryItemSelectView(), ct, page => page.SetData(data));
        if (type != InventoryItemType.Avatar)
            picker.OnItemInFocus += NoteSeen;
        var wantsMore = false;
        await AsyncFlow.Branch()
            .AddBranch(picker.SelectGone)
            .AddBranch(picker.SelectCallToAction, () => wantsMore = true)
            .AddBranch(token => Equip(picker, type, token))
            .Await(ct);
        return wantsMore;

        void NoteSeen(long id)
        {
            if (app.Users.LoggedIn)
                app.Inventory.SetAsSeen(id);
        }
    }

    /// <summary>Returns when the user has put on another item. The request isn't cancelled when the user leaves.</summary>
    private async Task Equip(InventoryItemSelectView picker, InventoryItemType type, CancellationToken ct)
    {
        var isDone = false;
        while (!isDone && !ct.IsCancellationRequested)
        {
            var id = await picker.Selected.Select(ct);
            picker.SetSelectedItem(id);
            isDone = await picker.Items.DoAndTell(() => app.Inventory.EquipItem(id, CancellationToken.None));
            if (!isDone && !ct.IsCancellationRequested)
                picker.SetSelectedItem(IdOfEquiped(type));
        }
    }

    private async Task<InventoryItemSelectView.Data> Describe(InventoryItemType type, CancellationToken ct)
    {
        var (heading, owned) = (ItemTypeHelper.ToItemType(type), app.Inventory.GetItemsOfType(type));
        var items = (await GetItems(owned, (id, token) => LoadPictures(type, id, wholeDeck: false, token), ct)).Reverse().ToList();
        var texts = $"{Texts}{heading}.".ToLowerInvariant();
        // The window with the avatars doesn't lead to the store.
        var locked = type == InventoryItemType.Avatar ? [] : await GetItemSprites(
            type == InventoryItemType.CardFront ? Samples : 0,
            // The store may have many decks, with a file for each card.
            [.. GetUnownedItemsOfType(app.Store.StoreItems, heading, owned).ToList().Shuffle().Take(Samples)],
            (id, token) => LoadPictures(type, id, wholeDeck: true, token),
            ct);
        return new($"{texts}title".Localise(), items, IdOfEquiped(type), locked.Count == 0
            ? null
            : new($"{texts}call_to_action.title".Localise(), $"{texts}call_to_action.button", locked, type));
    }

    private async Task<IReadOnlyList<Artwork>> LoadPictures(InventoryItemType type, string id, bool wholeDeck, CancellationToken ct) => type switch
    {
        InventoryItemType.CardBack => [(await app.Art.LoadBack(id, ct)).With(CardHalo.Shadow)],
        InventoryItemType.Table => [await app.Art.LoadTable(id, ct)],
        InventoryItemType.Avatar => [await app.Art.LoadAvatar(id, ct)],
        _ when wholeDeck => [.. (await app.Art.LoadFronts(id, ct)).Items.Select(front => front.Value.With(CardHalo.Shadow))],
        _ => GetSpecificFronts(await app.Art.LoadFronts(id, ct), CardHalo.Shadow),
    };

    private long IdOfEquiped(InventoryItemType type) => app.Inventory.GetEquiped(type)?.InventoryItem?.Id ?? -1;
}
