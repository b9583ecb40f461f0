using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.Layouts;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Store;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>The offers in a ring that can be turned, below their categories. One offer can be opened, for which the others move aside.</summary>
public sealed partial class StoreView : LobbyPage, IDataView<StoreView.Data>
{
    /// <summary>Enough cards to fill a very wide window, also while the ring turns.</summary>
    private const int MostCards = 9;
    private const float DragSpeed = 9;
    private const float MoveSeconds = 1;
    private const float StepSeconds = 0.25f;
    private const float RegularChildScale = 1;
    private const float SecondsBetweenTicks = 5;
    private const float Radius = 3000;
    private const float Gap = 20;
    private const float NavigationHeight = 48;

    private static readonly Property<StoreView, float> Progress = new(store => store.ring.Progress, (store, to) => store.UpdateProgress(to));

    private readonly TabStrip<ItemType> navigation = TabStrip<ItemType>.Make();
    private readonly UiItem navigationPanel = new() { UiAnimation = UiAnimation.Fade(0.2f) };
    private readonly SceneObject cards = new SceneObject("ring").At(Align.Lower, 0, 48);
    private readonly CircularLayout<StoreCard> ring;

    /// <summary>Cards that have left the ring. They are used again when the ring needs one.</summary>
    private readonly Stack<StoreCard> idle = new();
    private readonly DragZone drag = new();

    /// <summary>Casts the shadows of all pictures.</summary>
    private readonly UILight light = new() { FakedHeight = 400 };
    private readonly StoreHighlight highlight = StoreHighlight.Make();
    private readonly Choice<StoreCard> tapped = new();
    private readonly Label empty = Label(TextStyle.Subtitle, "view.store.empty").Centred();
    private State state;
    private Data data = new([], new HashSet<long>());
    private StoreCard? highlighted;

    /// <summary>The frame in which the ring turned last.</summary>
    private long lastTurned;

    public StoreView()
    {
        ring = new(TakeCard, PutAside, card => card.SetData(new(ItemAt(card.Index), data.Owned)))
        {
            Radius = Radius,
            Spacing = Gap,
            Curve = MakeRoomForMiddle,
        };
        navigation.CanPickAgain = true;
        drag.OnSideSwipe += Swipe;
    }

    private enum State
    {
        Empty,
        Spread,
        Highlight,
        Purchased,
    }

    public override string DisplayName => "Store";

    private IReadOnlyList<StoreItem> Items => data.Items;

    private StoreCard? Focused => ring.Children.FirstOrDefault(card => card.Object == GameLoop.Current.Keys.Focus?.Object);

    /// <summary>Shows the offers. Cards that are there already stay in their places, and are updated.</summary>
    public void SetData(Data newData)
    {
        data = newData;
        empty.ShownIf(Items.Count == 0);
        foreach (var category in Items.GroupBy(ItemTypeHelper.GetReoccurringType))
        {
            if (!navigation.Values.Contains(category.Key))
                navigation.Add(category.Key, $"view.store.navigation.{NameOf(category.Key)}", IconOf(category.Key));
            navigation.SetBadge(category.Key, category.Count(item => item.IsNew));
        }
        if (Items.Count == 0)
            return;
        ring.UpdateData();
        if (state != State.Empty)
            return;
        state = State.Spread;
        ring.Amount = Math.Min(MostCards, Items.Count);
        UpdateProgress(ring.Progress);
        navigationPanel.SetVisibility(true);
        MoveIn().Forget();
    }

    /// <summary>Loads the pictures of all offers anew, since there may be art that was missing.</summary>
    public void LoadPictures()
    {
        foreach (var card in ring.Children)
            card.LoadPictures(data.Owned);
    }

    /// <summary>Answers with the next pressed offer that can be bought or put on. Meanwhile, the user can choose a category.</summary>
    public async Task<StoreItem> BrowseForCard(CancellationToken ct)
    {
        StoreItem? chosen = null;
        await AsyncFlow.Branch()
            .AddBranch(Choose, item => chosen = item)
            .On(navigation.Picked.Select, MoveToCategory)
            .Await(ct);
        ct.ThrowIfCancellationRequested();
        return chosen!;

        async Task<StoreItem> Choose(CancellationToken token)
        {
            while (true)
            {
                if ((await tapped.Select(token)).Item is { } item && (!item.Owned || item.CanBeEquipped))
                    return item;
            }
        }
    }

    /// <summary>Turns to the first offer of a category, if there is one. Packs have no category, but a link can name them.</summary>
    public Task MoveToCategory(ItemType type, CancellationToken ct) =>
        MoveToFirst(item => item.Type == type || ItemTypeHelper.GetReoccurringType(item) == type, ct);

    public Task MoveTo(string itemId, CancellationToken ct) => MoveToFirst(item => item.Id == itemId, ct);

    /// <summary>Brings an offer to the middle, and opens it.</summary>
    public async Task HighlightCard(StoreItem item, CancellationToken ct)
    {
        this.StopTweens(Progress);
        if (ring.GetProgressOfItemWithIdClosestToCurrent(item.Id) is null)
            await MoveTo(item.Id, ct);
        var card = ring.GetChildWithIndex(ring.GetProgressOfItemWithIdClosestToCurrent(item.Id) ?? ring.CurrentIndex)!;
        (highlighted, state, drag.Interactable) = (card, State.Highlight, false);
        navigationPanel.SetVisibility(false);
        var move = ring.HighlightCard(card, ct);
        card.ScaleTo(StoreCard.LargestScale, HighlightAnimations.Seconds);
        await Task.WhenAll(move, card.AnimateHighlight(true, ct));
        await highlight.AnimateIn(card, data.Owned, ct);
    }

    /// <summary>Closes the open offer, and puts it back among the others.</summary>
    public async Task CloseHighlight(CancellationToken ct)
    {
        if (highlighted is not { } card)
            return;
        highlighted = null;
        await highlight.AnimateOut(card, ct);
        navigationPanel.SetVisibility(true);
        navigation.Select(ItemTypeHelper.GetReoccurringType(card.Item));
        state = State.Spread;
        UpdateScales();
        await MoveWithoutDrag(() => Task.WhenAll(ring.ReturnToNormal(ct), card.AnimateHighlight(false, ct)));
    }

    public Task SelectBuy(CancellationToken ct) => highlight.SelectBuy(ct);

    /// <summary>Answers with the id of the item that the user wants to see on a table.</summary>
    public Task<long> SelectPreview(CancellationToken ct) => highlight.SelectPreview(ct);

    public Task SelectBackground(CancellationToken ct) => highlight.SelectBackground(ct);

    /// <summary>Hides the buttons of the open offer while it is being paid for.</summary>
    public void SetPendingPurchase() => highlight.SetVisibility(false);

    /// <summary>Celebrates the purchase, or shows why it failed. Then it closes the offer.</summary>
    /// <exception cref="InvalidOperationException">No offer is open.</exception>
    public async Task ProcessPurchaseResult(PurchaseResult result, CancellationToken ct)
    {
        if (state != State.Highlight)
            throw new InvalidOperationException($"view is in invalid state : {state}");
        if (result.Succeeded)
        {
            state = State.Purchased;
            await highlight.CompletePurchaseAnimation(ct);
        }
        else if (!result.Cancelled)
        {
            const string Failed = "view.store.purchase_failed.";
            await Dialog.ShowMessage(
                $"{Failed}title".Localise(), (result.Error.Length > 0 ? result.Error : $"{Failed}body").Localise(), ct);
        }
        await CloseHighlight(ct);
    }

    protected override void Created()
    {
        base.Created();
        GameLoop.Current.Keys.Unused += Step;
    }

    protected override void Destroyed()
    {
        GameLoop.Current.Keys.Unused -= Step;
        base.Destroyed();
    }

    protected override SceneObject BuildPage()
    {
        navigation.Object.Add(navigationPanel).SetInstantVisibility(false);
        cards.Add(ring);
        var place = Layer().With(new SceneObject("light").At(Align.Upper).Add(light), cards);
        place.Add(drag);
        (place.Offset, place.SizeDelta) = (new(0, -NavigationHeight / 2), new(0, -NavigationHeight));
        var page = Layer().With(
            navigation.At(Align.Upper),
            place,
            highlight,
            empty.Hidden().Filling());
        drag.Every(SecondsBetweenTicks, () =>
        {
            foreach (var card in ring.Children)
                card.Tick();
        });
        return page;
    }

    /// <summary>The larger card in the middle pushes the others away.</summary>
    private static float MakeRoomForMiddle(float part)
    {
        const float EdgeAngle = 0.79f;
        var steps = ((2 * part) - 1) * EdgeAngle * Radius / (StoreCard.Size.X + Gap);
        return part + (Math.Clamp(steps, -1, 1) * (StoreCard.LargestScale - 1) * StoreCard.Size.X / 2 / Radius / (2 * EdgeAngle));
    }

    private static string NameOf(ItemType type) => type == ItemType.HardCoin ? "currency" : $"{type}".ToLowerInvariant();

    private static IconShape IconOf(ItemType type) => type switch
    {
        ItemType.Back => Icons.CardBack,
        ItemType.Front => Icons.CardFront,
        ItemType.Table => Icons.Table,
        ItemType.Avatar => Icons.Person,
        ItemType.HardCoin => Icons.Coin,
        _ => Icons.Pack,
    };

    private StoreCard MakeCard()
    {
        var card = StoreCard.Make(light);
        card.Object.Parent = cards;
        (card.Object.AnchorMin, card.Object.AnchorMax, card.Object.Pivot) = (Align.Centre, Align.Centre, Align.Lower);
        card.Clicked += tapped.Choose;
        return card;
    }

    private StoreCard TakeCard(int index)
    {
        var card = idle.TryPop(out var used) ? used.Shown() : MakeCard();
        card.Object.Scale = new Vector2(RegularChildScale);
        card.SetData(new(ItemAt(index), data.Owned));
        // The focus follows the order of the siblings, so the cards are kept in order from the left to the right.
        card.Object.MoveToFront();
        if (ring.Children.Where(other => other.Index > index).MinBy(other => other.Index) is { } next)
            card.Object.SiblingIndex = next.Object.SiblingIndex;
        return card;
    }

    private void PutAside(StoreCard card)
    {
        card.Hidden().Clear();
        idle.Push(card);
    }

    /// <summary>The offer at a place of the ring, which repeats them endlessly in both directions.</summary>
    private StoreItem ItemAt(int index) => Items[((index % Items.Count) + Items.Count) % Items.Count];

    private async Task MoveIn()
    {
        await MoveWithoutDrag(() => ring.MoveIn(Lifetime));
        await DrawAhead();
    }

    /// <summary>
    /// Draws the pictures of all offers while the ring rests, one offer a frame. If they were first drawn when they turn into sight, the
    /// ring would stutter.
    /// </summary>
    private async Task DrawAhead()
    {
        var (count, middle) = (Items.Count, ring.CurrentIndex);
        var outOfSight = StoreCard.MakePicture().At(Align.Centre, 0, -2 * Radius);
        outOfSight.Parent = cards;
        foreach (var step in Enumerable.Range(0, count).OrderBy(step => Math.Min(step, count - step)))
        {
            await Clock.NextFrameWhen(() => IsActive && state == State.Spread && Items.Count > 0 && Clock.Frame > lastTurned + 1, Lifetime);
            await StoreCard.ShowPictures(outOfSight, new(ItemAt(middle + step), data.Owned), Lifetime);
        }
        await Clock.NextFrame(Lifetime);
        outOfSight.Destroy();
    }

    /// <summary>
    /// Turns the ring. At a progress of 2, the offer with the index 2 is in the middle. If the focus was on the offer in the middle, it stays there.
    /// </summary>
    public void UpdateProgress(float progress)
    {
        if (Items.Count == 0)
            return;
        var isFocused = Focused?.Index == ring.CurrentIndex;
        lastTurned = Clock.Frame;
        ring.SetProgress(progress);
        if (isFocused)
            FocusMiddle();
        UpdateScales();
        navigation.Select(ItemTypeHelper.GetReoccurringType(ItemAt(ring.CurrentIndex)));
    }

    /// <summary>Turns the ring with the mouse. The focus goes to the offer in the middle if it would stay behind on another one.</summary>
    private void Swipe(float part)
    {
        var hadFocus = Focused is not null;
        this.StopTweens(Progress);
        UpdateProgress(ring.Progress - (DragSpeed * part));
        if (hadFocus)
            FocusMiddle();
    }

    private void FocusMiddle()
    {
        var keys = GameLoop.Current.Keys;
        keys.SetFocus(ring.GetChildWithIndex(ring.CurrentIndex)?.Object.Get<Button>(), keys.FocusCameByKey);
    }

    /// <summary>An arrow key moves the focus to the next offer, and turns that to the middle. Tab only reaches the offers in sight.</summary>
    private void Step(Key key, Modifiers modifiers)
    {
        var step = key switch
        {
            Key.Left => -1,
            Key.Right => 1,
            _ => 0,
        };
        var keys = GameLoop.Current.Keys;
        var from = Focused?.Index ?? ring.CurrentIndex;
        if (step == 0 || !drag.Interactable || ring.GetChildWithIndex(from + step)?.Object.Get<Button>() is not { } next || !keys.Reaches(next))
            return;
        keys.SetFocus(next, byKey: true);
        this.StopTweens(Progress);
        Tween.To(this, Progress, from + step, StepSeconds).With(Ease.OutSine);
    }

    private void UpdateScales()
    {
        foreach (var card in ring.Children)
            CircularLayoutHelpers.SetScale(ring.Progress, card.Index, card, StoreCard.LargestScale, RegularChildScale);
    }

    /// <summary>Turns the ring the shorter way to the first wanted offer.</summary>
    private async Task MoveToFirst(Predicate<StoreItem> wanted, CancellationToken ct)
    {
        var target = Items.ToList().FindIndex(wanted);
        if (target < 0)
            return;
        // If both ways are equally long, the ring stays within its present round.
        var round = MathF.Floor(ring.Progress / Items.Count);
        var rounds = round - MathF.Round(((target - ring.Progress) / Items.Count) + round);
        this.StopTweens(Progress);
        // If the caller stops waiting, the ring still turns to the end.
        await MoveWithoutDrag(() =>
            Tween.To(this, Progress, target + (rounds * Items.Count), MoveSeconds).With(Ease.OutSine).Ended(ct));
    }

    private async Task MoveWithoutDrag(Func<Task> move)
    {
        drag.Interactable = false;
        try
        {
            await move();
        }
        finally
        {
            drag.Interactable = state == State.Spread;
        }
    }

    /// <param name="Items">The offers in the order of the ring.</param>
    /// <param name="Owned">The ids of all items that the user owns.</param>
    public sealed record Data(IReadOnlyList<StoreItem> Items, IReadOnlySet<long> Owned);
}
