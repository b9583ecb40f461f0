using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

namespace Tavorin.Zorvik.Development;

/// <summary>Shows all that can be put on where people put it on: a back, a deck, a table and a face at a time, and others after each press.</summary>
internal static class InventoryItemsTestFlow
{
    /// <summary>Ends with Escape.</summary>
    public static async Task Execute(CancellationToken ct)
    {
        var screens = DI.Get<ViewController>();
        var (backs, fronts, tables, avatars) = (
            Find(BackTag, PackagedContent.Backs.Keys), Find(FrontTag, PackagedContent.Fronts.Keys),
            Find(TableTag, PackagedContent.Tables.Keys), Find(AvatarTag, PackagedContent.Avatars.Keys));
        await using var header = await screens.Open(() => new LandingView(), ct);
        header.Collapse();
        header.SetNewTitle("All that can be put on", ct).Forget();
        await using var page = await screens.Open(() => new InventoryView(screens.OpenBackground()), ct, page => page.Begin(enableTags: true));
        var hasSeenEnough = false;
        while (!hasSeenEnough)
        {
            await page.Hide(ct);
            var (back, front, table, avatar) = (backs.Next(), fronts.Next(), tables.Next(), avatars.Next());
            var content = await Busy.Cover(token => LoadContent(back, front, table, avatar, token), ct);
            page.UpdateBacks(content.Back);
            page.UpdateFronts(content.Fronts);
            page.UpdateTable(content.Table);
            page.UpdateAvatar(content.Avatar);
            header.ShowSubtitle($"{back}   {front}   {table}   {avatar}", ct).Forget();
            await page.Show(ct);
            await AsyncFlow.Branch()
                .AddBranch(page.Selected.Select, _ => { })
                .AddBranch(header.SelectClose)
                // The newest wait has the key.
                .AddBranch(BackHandler.SelectBack, () => hasSeenEnough = true)
                .Await(ct);
            ct.ThrowIfCancellationRequested();
        }
    }

    private static async Task<InventoryTestData> LoadContent(string backId, string frontId, string tableId, string avatarId, CancellationToken ct)
    {
        var (cards, tables, avatars) = (DI.Get<ICardLoader>(), DI.Get<ITableLoader>(), DI.Get<IAvatarLoader>());
        var (back, fronts, table, avatar) = (
            cards.LoadBack(backId, ct), cards.LoadFronts(frontId, ct), tables.LoadTable(tableId, ct), avatars.LoadAvatar(avatarId, ct));
        return new(await back, await fronts, await table, await avatar);
    }

    /// <summary>The ids of all art of a kind: first what the app brings along, then what the catalogs add. Of a deck each card has a file.</summary>
    private static IdList Find(string tag, IEnumerable<string> packaged)
    {
        var firstCard = AsCardFrontId("", Cards.CardSuit.Clubs, Cards.CardFace.Ace);
        var added = DI.Get<ContentCatalogs>().Keys.Where(key => key.StartsWith(tag + TagDivider, StringComparison.Ordinal));
        return new(packaged.Concat(tag == FrontTag
            ? added.Where(key => key.EndsWith(firstCard, StringComparison.Ordinal)).Select(key => key[..^firstCard.Length])
            : added));
    }

    private sealed record InventoryTestData(CardSide Back, CardFronts Fronts, Artwork Table, Artwork Avatar);
}
