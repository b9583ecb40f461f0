using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Zorvik.Cards.Content.CardContentConstants;

namespace Tavorin.Zorvik.Development;

/// <summary>
/// Shows all items that users can equip, on the inventory's page: a back, a
/// deck, a table and an avatar at a time, and the next ones after each press.
/// </summary>
internal static class InventoryItemsTestFlow
{
    /// <summary>Ends with Escape.</summary>
    public static async Task Execute(AppPass app, CancellationToken ct)
    {
        var (backs, fronts, tables, avatars) = (
            Find(app.Catalogs, BackTag, PackagedContent.Backs.Keys), Find(app.Catalogs, FrontTag, PackagedContent.Fronts.Keys),
            Find(app.Catalogs, TableTag, PackagedContent.Tables.Keys), Find(app.Catalogs, AvatarTag, PackagedContent.Avatars.Keys));
        await using var header = await app.Screens.Open(() => new LandingView(), ct);
        header.Collapse();
        header.SetNewTitle("All that can be equipped", ct).Forget();
        await using var page = await app.Screens.Open(
            () => new InventoryView(app.Screens.OpenBackground()), ct, page => page.Begin(enableTags: true));
        var hasSeenEnough = false;
        while (!hasSeenEnough)
        {
            await page.Hide(ct);
            var (back, front, table, avatar) = (backs.Next(), fronts.Next(), tables.Next(), avatars.Next());
            var content = await Busy.Cover(token => LoadContent(app.Art, back, front, table, avatar, token), ct);
            page.UpdateBacks(content.Back);
            page.UpdateFronts(content.Fronts);
            page.UpdateTable(content.Table);
            page.UpdateAvatar(content.Avatar);
            header.ShowSubtitle($"{back}   {front}   {table}   {avatar}", ct).Forget();
            await page.Show(ct);
            await AsyncFlow.Branch()
                .AddBranch(page.Selected.Select, _ => { })
                .AddBranch(header.SelectClose)
                // Of all waits for Escape, the newest one gets the key.
                .AddBranch(BackHandler.SelectBack, () => hasSeenEnough = true)
                .Await(ct);
            ct.ThrowIfCancellationRequested();
        }
    }

    private static async Task<InventoryTestData> LoadContent(
        RemoteContentLoader art, string backId, string frontId, string tableId, string avatarId, CancellationToken ct)
    {
        var (back, fronts, table, avatar) = (
            art.LoadBack(backId, ct), art.LoadFronts(frontId, ct), art.LoadTable(tableId, ct), art.LoadAvatar(avatarId, ct));
        return new(await back, await fronts, await table, await avatar);
    }

    /// <summary>
    /// The ids of all art of a kind: first the app's own, then those of the
    /// catalogs. A deck has a file for each card, so only its first card counts.
    /// </summary>
    private static IdList Find(ContentCatalogs catalogs, string tag, IEnumerable<string> packaged)
    {
        var firstCard = AsCardFrontId("", Cards.CardSuit.Clubs, Cards.CardFace.Ace);
        var added = catalogs.Keys.Where(key => key.StartsWith(tag + TagDivider, StringComparison.Ordinal));
        return new(packaged.Concat(tag == FrontTag
            ? added.Where(key => key.EndsWith(firstCard, StringComparison.Ordinal)).Select(key => key[..^firstCard.Length])
            : added));
    }

    private sealed record InventoryTestData(CardSide Back, CardFronts Fronts, Artwork Table, Artwork Avatar);
}
