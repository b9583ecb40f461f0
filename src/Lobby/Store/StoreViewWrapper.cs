/*
 * Runs the store as a loop that lets the user pick an offer, look at it closely and decide, and
 * turns the outcome into a StoreViewResult for the caller. SetData has to come first, because
 * offers are looked up by id in the list that it fills. SelectBuy only returns the decision to
 * buy; the outcome of the payment comes back through ProcessPurchaseResult, and the next SelectBuy
 * goes on from there. Those two share currentPurchaseId and failedPurchaseId, so that an offer the
 * user could not afford can be opened again later.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Leads the user from browsing the store to the decision to buy an offer.</summary>
/// <param name="page">The page with the offers.</param>
/// <param name="header">Shows the title of the open offer, and has the button that closes it.</param>
public sealed class StoreViewWrapper(AppPass app, StoreView page, IHeader header) : IStoreView
{
    private const string Title = "view.landing.label.store";

    /// <summary>
    /// Both a filter and a ranking: a type that is not listed is left out of the store. The rank
    /// comes from GetReoccurringType, so a pack of avatars gets 4, the index of Avatar, and not the
    /// 0 of Pack.
    /// </summary>
    private static readonly ItemType[] SortOrder =
        [ItemType.Pack, ItemType.Front, ItemType.Back, ItemType.Table, ItemType.Avatar, ItemType.HardCoin];

    private readonly PreviewFlow previewFlow = new(app, header);
    private IReadOnlyList<StoreItem> items = [];

    /// <summary>The offer that is being paid for.</summary>
    private string? currentPurchaseId;

    /// <summary>The offer for which the user had too few coins. It opens by itself as soon as there are enough.</summary>
    private string? failedPurchaseId;

    public event Action<string>? OnItemHighlighted;

    private enum Decision
    {
        /// <summary>
        /// Also the answer for an expired offer and for a press on the background.
        /// </summary>
        Back,
        Buy,
        CreateAccount,
    }

    /// <summary>The offers that the store can show, by category. Packs are among the avatars. Packs with other items are left out.</summary>
    public static IReadOnlyList<StoreItem> Arrange(IEnumerable<StoreItem> items) =>
    [
        .. items.Where(item => SortOrder.Contains(item.Type))
            .Where(item => item.Type != ItemType.Pack || ItemTypeHelper.GetReoccurringType(item) == ItemType.Avatar)
            .OrderBy(item => Array.IndexOf(SortOrder, ItemTypeHelper.GetReoccurringType(item))).ThenBy(item => item.Index),
    ];

    public void SetData(IEnumerable<StoreItem> items)
    {
        this.items = Arrange(items);
        // The owned ids are collected at the time of this call, and the page gets the arranged
        // list, the same one that Find searches.
        page.SetData(new(this.items, app.Inventory.Items.Select(own => own.InventoryItem!.Id).ToHashSet()));
    }

    public Task MoveToCategory(ItemType category, CancellationToken ct) => page.MoveToCategory(category, ct);

    public Task MoveToItem(string itemId, CancellationToken ct) => page.MoveTo(itemId, ct);

    public async Task<StoreViewResult> SelectBuy(string? startItemId, CancellationToken ct)
    {
        while (true)
        {
            // The requested offer wins. Without a match, the offer that failed earlier is tried,
            // but only if it can be paid by now; otherwise the user browses.
            var item = Find(startItemId) ?? Find(failedPurchaseId, canBePaid: true);
            // Used once. If it were kept, going back from the offer would open the same one again
            // on the next pass.
            startItemId = null;
            if (item is not null)
            {
                failedPurchaseId = null;
            }
            else
            {
                item = await Browse(ct);
                if (item is null)
                    return StoreViewResult.CreateCloseStore();
                // Only a browsed item is checked for this; one that was opened by its id goes on
                // to the close look.
                if (item.CanBeEquipped)
                    return StoreViewResult.CreateEquipNowFromItemId(item.Id);
            }
            var opening = Task.WhenAll(header.SetNewTitle(TitleOf(item.Type).Localise(), ct), page.HighlightCard(item, ct));
            // Raised once the title and the card have been started but before they are awaited, so
            // listeners need not wait for them to finish.
            OnItemHighlighted?.Invoke(item.Id);
            await opening;
            switch (await LookClosely(item, ct))
            {
                case Decision.Buy:
                    // PurchaseResult is not asked which offer it belongs to, so the id is kept
                    // here for ProcessPurchaseResult.
                    currentPurchaseId = item.Id;
                    page.SetPendingPurchase();
                    return StoreViewResult.CreateFromItemId(item.Id);
                // If registering does not succeed, the guard is false and the default case closes
                // the offer, after which the loop goes back to browsing.
                case Decision.CreateAccount when await Register(ct):
                    return StoreViewResult.CreateExit();
                default:
                    await Close(ct);
                    break;
            }
        }
    }

    public async Task ProcessPurchaseResult(PurchaseResult result, CancellationToken ct)
    {
        if (result.Error == StoreException.InsufficientHardCurrency)
        {
            // Browsing to a coin offer leaves this id in place. So after a failed purchase of a
            // card, the user can buy coins, and the next SelectBuy opens the card again if CanPay
            // then agrees.
            failedPurchaseId = currentPurchaseId;
            Dialog.Toast("view.store.insufficient_credits".Localise());
            await Close(ct);
            await page.MoveToCategory(ItemType.HardCoin, ct);
        }
        else
        {
            // Every other result ends here, errors included; the page decides what to show for it.
            await Task.WhenAll(header.SetNewTitle(Title.Localise(), ct), page.ProcessPurchaseResult(result, ct));
        }
    }

    /// <summary>
    /// HardCoin gives "view.store.highlight.title.diamonds"; other types use their own name in
    /// lower case, so Front ends in "front".
    /// </summary>
    private static string TitleOf(ItemType type) =>
        $"view.store.highlight.title.{(type == ItemType.HardCoin ? "diamonds" : $"{type}".ToLowerInvariant())}";

    private StoreItem? Find(string? id, bool canBePaid = false) =>
        items.FirstOrDefault(item => item.Id == id && (!canBePaid || app.Checkout.CanPay(item)));

    /// <summary>Answers with the offer that the user presses; null if the user leaves the store.</summary>
    private async Task<StoreItem?> Browse(CancellationToken ct)
    {
        StoreItem? chosen = null;
        await AsyncFlow.Branch().AddBranch(page.BrowseForCard, item => chosen = item).AddBranch(header.SelectClose).Await(ct);
        // Without this, a cancelled wait would leave chosen null and be taken for the user leaving
        // the store.
        ct.ThrowIfCancellationRequested();
        return chosen;
    }

    private async Task<Decision> LookClosely(StoreItem item, CancellationToken ct)
    {
        while (true)
        {
            var isBuying = false;
            long? preview = null;
            await AsyncFlow.Branch()
                .AddBranch(page.SelectBuy, () => isBuying = true)
                .AddBranch(page.SelectPreview, id => preview = id)
                .AddBranch(page.SelectBackground)
                .AddBranch(header.SelectBack)
                .Await(ct);
            // A cancelled wait sets neither variable and would otherwise count as Back.
            ct.ThrowIfCancellationRequested();
            if (preview is { } thing)
            {
                await previewFlow.Execute(item, [thing], ct);
                // The offer is still open after the preview, so the user gets the same choices
                // again.
                continue;
            }
            if (!isBuying)
                return Decision.Back;
            // Checked after the press, because an offer can run out while it is open.
            if (item.IsExpired)
            {
                const string Expired = "view.store.purchase_expired.";
                await Dialog.ShowMessage($"{Expired}title".Localise(), $"{Expired}body".Localise(), ct);
                return Decision.Back;
            }
            ZORAnalytics.BuyPressed(item, app.Users.UserProfile!.IsGuest);
            // Skips the confirmation, though the press has already been recorded.
            if (item.IsPresent)
                return Decision.Buy;
            // Any result without a case, such as Cancel, leaves the switch, is recorded as
            // cancelled and returns to the open offer. Choosing to create an account is not
            // recorded as a cancellation.
            switch (await Dialog.Show(AskFor(item.Cost), ct))
            {
                case DialogResult.Continue:
                    return Decision.Buy;
                case DialogResult.Other:
                    return Decision.CreateAccount;
            }
            ZORAnalytics.BuyCancelled(item, app.Users.UserProfile!.IsGuest, wasNative: false);
        }
    }

    /// <summary>
    /// Picks one of three questions. Users with an account get yes and no; guests get cancel and
    /// buy, plus an offer to create an account unless both feature flags are on. Only that last
    /// form can answer Other, and so lead to CreateAccount.
    /// </summary>
    private DialogData AskFor(ICost cost)
    {
        var isGuest = app.Users.UserProfile!.IsGuest;
        var isSimple = FeatureFlags.Enabled(FeatureFlagsConstants.InternationalLegal)
            && FeatureFlags.Enabled(FeatureFlagsConstants.SimplifiedGuestBuyConfirmation);
        // The start of each text key, for example "view.store.guest_purchase_confirmation." for a
        // guest without the simple form.
        var texts = $"view.store.{(!isGuest ? "full_access" : isSimple ? "simple_guest" : "guest")}_purchase_confirmation.";
        var question = DialogData.Create()
            .WithTitleAndMessage(
                $"{texts}title".Localise(), $"{texts}body".LocaliseAndFormat($"{cost.Display} {$"{texts}diamonds".Localise()}"))
            .AndBackgroundInteraction(DialogResult.Cancel);
        return !isGuest ? question.AndChoiceButtons(new("btn.no".Localise(), DialogResult.Cancel), new("btn.yes".Localise(), DialogResult.Continue))
            : isSimple ? question.AndChoiceButtons(
                new("btn.cancel".Localise(), DialogResult.Cancel), new($"{texts}purchase_anyway".Localise(), DialogResult.Continue))
            : question.AndOptionButtons(
                new($"{texts}cancel".Localise(), DialogResult.Cancel),
                new($"{texts}create_account".Localise(), DialogResult.Other),
                new($"{texts}purchase_anyway".Localise(), DialogResult.Continue));
    }

    private async Task<bool> Register(CancellationToken ct) =>
        RegisterFlow.HandleGuestConversion(await new RegisterFlow(app).ExecuteRegular(ct), "StoreSubFlow");

    private Task Close(CancellationToken ct) => Task.WhenAll(header.SetNewTitle(Title.Localise(), ct), page.CloseHighlight(ct));
}
