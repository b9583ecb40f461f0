/*
 * Keeps one opened offer on screen and turns presses on it into tasks that the caller can await.
 * AnimateIn fills the texts from the card's item, puts a Highlight on the stage and lets it grow;
 * AnimateOut reverses this and gives the card its picture back. In between, the Select methods
 * wait for a press, and a timer refreshes price and time each second. The state is split: "item"
 * feeds texts and timer and ends with the panel, while "current" is the picture and lasts until
 * AnimateOut.
 */
using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Store;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>One offer, opened: its large picture, its texts, and the buttons to buy it or try it on a table.</summary>
internal sealed class StoreHighlight : Component
{
    private const string Texts = "view.store.highlight.";
    /// <summary>
    /// The stage is made 164 less high and moved up by half of that, 82, which leaves this strip at
    /// the bottom to the texts.
    /// </summary>
    private const float WordsHeight = 164;
    /// <summary>
    /// Shorter than the second between two calls of ShowTime by the timer, so one pulse ends before
    /// the next begins.
    /// </summary>
    private const double PulseSeconds = 0.9;
    private const float PulseScale = 0.925f;

    private readonly SceneObject stage = Layer().Named("stage");
    private readonly Label name = Plain(TextStyle.Title).Centred();
    private readonly Label about = Plain(TextStyle.Small).Centred();
    private readonly Label time = Plain(TextStyle.Strong with { Color = Theme.Accent });
    private readonly TimerTag clock = TimerTag.Make();
    private readonly SceneObject limit = Row(spacing: 8);
    private readonly Button preview = Button($"{Texts}preview");
    private readonly Button buy = Button($"{Texts}buy", ButtonStyle.Primary);
    private readonly PriceTag price = PriceTag.Make(onButton: true);
    private readonly ClickZone beside = new() { TakesFocus = false };
    private readonly UiItem panel = new() { UiAnimation = UiAnimation.Fade(0.2f), BlockInteractable = true };
    private readonly Label bought = Label(TextStyle.Page with { Color = Theme.Accent }, $"{Texts}bought").OnOneLine();
    private readonly UiItem boughtPanel = new() { UiAnimation = UiAnimation.Scale().Lasting(0.4f) };
    private readonly UiItemBase glow = Glow.Make(620);
    /// <summary>
    /// Stops the growing of the picture. AnimateIn makes a new one for each opening, since a
    /// cancelled source can't be used again.
    /// </summary>
    private CancellationTokenSource showing = new();
    private Highlight? current;
    /// <summary>
    /// Null while the texts are hidden, which makes the timer's calls of ShowTime do nothing.
    /// </summary>
    private StoreItem? item;

    public static StoreHighlight Make() => Layer().Named("closely").Add(new StoreHighlight());

    public Task SelectBuy(CancellationToken ct) => buy.Select(ct);

    /// <summary>Answers with the id of the item that the user wants to see on a table.</summary>
    public async Task<long> SelectPreview(CancellationToken ct)
    {
        await preview.Select(ct);
        // Read only after the press, so a choice made in a pack while waiting counts. An offer
        // must be open by then.
        return current!.SelectedItemId;
    }

    /// <summary>Returns at a press beside the offer. At other times such a press does nothing.</summary>
    public async Task SelectBackground(CancellationToken ct)
    {
        beside.Interactable = true;
        try
        {
            await beside.Select(ct);
        }
        finally
        {
            beside.Interactable = false;
        }
    }

    /// <summary>Opens the offer out of its card. The method doesn't wait for the animation, so that the user can decide at once.</summary>
    public async Task AnimateIn(StoreCard card, IReadOnlySet<long> owned, CancellationToken ct)
    {
        SetData(card.Item);
        var highlight = await Highlight.Create(card, owned, ct);
        ct.ThrowIfCancellationRequested();
        // Set before the card gives up its picture, so AnimateOut can bring that back even if the
        // next step is cancelled.
        current = highlight;
        stage.With(highlight.Hidden());
        await highlight.TakeAway(card, ct);
        ct.ThrowIfCancellationRequested();
        highlight.Shown();
        if (highlight is PackHighlight pack)
            pack.OnSelected += ShowSelected;
        ShowSelected();
        panel.SetVisibility(true);
        showing = new CancellationTokenSource();
        // Runs on its own token instead of the caller's, because it goes on after this method has
        // returned. AnimateOut cancels it.
        highlight.Show(card.HighlightTransform, showing.Token).Forget();
    }

    /// <summary>Closes the offer, which shrinks back into its card.</summary>
    public async Task AnimateOut(StoreCard card, CancellationToken ct)
    {
        SetVisibility(false);
        boughtPanel.SetVisibility(false);
        glow.SetVisibility(false);
        if (current is not { } highlight)
            return;
        // Cleared before the first await, so a second call returns early and doesn't destroy the
        // picture twice.
        current = null;
        showing.Cancel();
        try
        {
            await highlight.Hide(card.HighlightTransform, ct);
        }
        finally
        {
            // Also reached if shrinking is cancelled or fails, so the large picture doesn't stay
            // on the stage.
            highlight.Object.Destroy();
            await highlight.BringBack(card, ct);
        }
    }

    public async Task CompletePurchaseAnimation(CancellationToken ct)
    {
        boughtPanel.SetVisibility(true);
        glow.SetVisibility(true);
        await (current?.AnimatePurchase(ct) ?? Task.CompletedTask);
    }

    /// <summary>Shows or hides the texts and the buttons.</summary>
    public void SetVisibility(bool visible)
    {
        panel.SetVisibility(visible);
        // Showing the panel again doesn't bring the offer back; SetData has to set it first.
        if (!visible)
            item = null;
    }

    protected override void Created()
    {
        beside.Interactable = false;
        var words = Column(spacing: 4, align: Align.Lower).At(Align.Lower);
        words.Add(new FocusScope());
        words.Add(panel).SetInstantVisibility(false);
        bought.Object.Add(boughtPanel).SetInstantVisibility(false);
        (stage.Offset, stage.SizeDelta) = (new(0, WordsHeight / 2), new(0, -WordsHeight));
        Object.With(
            Layer().Add(beside),
            stage.With(glow),
            Row().At(Align.Lower, 0, 56).With(bought),
            words.With(
                name,
                about,
                limit.With(clock, time),
                new SceneObject("gap") { Size = new(1, 8) },
                Row(spacing: 12).With(preview, buy.Object.With(price))));
        Every(1, ShowTime);
    }

    private void SetData(StoreItem shown)
    {
        item = shown;
        name.SetPlain(shown.Name);
        // Several items leave this empty until ShowSelected puts in the name of the selected one.
        about.SetPlain(shown.InventoryItems is [var only] ? only.InventoryItem.Description : "");
        preview.ShownIf(shown.Type != ItemType.HardCoin);
        // Being a present outranks the rest: a pack that is a present gets "take", while three
        // card fronts for a price get "buy_pack".
        buy.SetKey(Texts + (shown.IsPresent ? "take" : shown.Type == ItemType.Pack || shown.InventoryItems.Count > 1 ? "buy_pack" : "buy"));
        ShowTime();
    }

    private void ShowSelected()
    {
        // With the offer already cleared, the count is null and the comparison false, so a late
        // selection changes nothing.
        if (current?.SelectedName is { } selected && item?.InventoryItems.Count > 1)
            about.SetPlain(selected);
    }

    /// <summary>Shows the time that is left, and whether the offer can still be bought.</summary>
    private void ShowTime()
    {
        if (item is null)
            return;
        var canBeBought = !item.IsExpired && !item.Owned;
        buy.Interactable = canBeBought;
        // The button disappears after the user has got coins. For other offers it stays, and says why it is disabled.
        buy.ShownIf(canBeBought || !item.IsCoins);
        buy.Object.Find<Label>()!.ShownIf(canBeBought);
        price.SetData(item.Cost);
        limit.ShownIf(item.IsLimitedOffer && !item.Owned);
        if (!item.IsLimitedOffer)
            return;
        // Counts down to the end, or to the return of an expired offer that comes back: 30 minutes
        // before the end gives 30 minutes; once expired, with 20 hours until it returns, 20 hours.
        var left = (item is { IsExpired: true, ComesBack: true } ? item.NextPresent : item.End) - Clock.UtcNow.UtcDateTime;
        clock.SetData(item.End);
        clock.ShownIf(canBeBought);
        var texts = $"{Texts}limited_offer";
        time.SetPlain(
            OfferTime.Long(left) is not { } words ? $"{texts}.expired".Localise()
            : (item.IsExpired ? $"{texts}.again" : texts).LocaliseAndFormat(words));
        // Each call in the last hour starts a pulse from full size down to 0.925. The other branch
        // restores full size, as a pulse ends at the smaller one.
        if (canBeBought && left.TotalHours <= 1)
            time.ScaleTo(PulseScale, PulseSeconds).From(Vector2.One).With(Ease.OutCubic);
        else
            time.Object.Scale = Vector2.One;
    }
}
