using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>The large picture of an offer. It grows out of the offer's card, and shrinks back into it.</summary>
internal abstract class Highlight : Component
{
    /// <summary>The id of the inventory item that a preview shows.</summary>
    public virtual long SelectedItemId { get; private set; }

    /// <summary>The name of the item in the middle, if the offer has several.</summary>
    public virtual string? SelectedName => null;

    /// <summary>Loads the pictures of an offer, and makes the large one.</summary>
    /// <param name="card">The card of the offer.</param>
    /// <param name="owned">The ids of all items that the user owns.</param>
    /// <param name="ct">Stops loading.</param>
    public static async Task<Highlight> Create(StoreCard card, IReadOnlySet<long> owned, CancellationToken ct)
    {
        var item = card.Item;
        Highlight highlight = item.Type switch
        {
            ItemType.Back => new BackHighlight(await ItemPictures.LoadBack(item, ct)),
            ItemType.Front => new FrontHighlight(await ItemPictures.LoadFronts(item, ct)),
            ItemType.Table => new TableHighlight(await ItemPictures.LoadTable(item, ct)),
            ItemType.HardCoin => new CoinHighlight(item.TierId, item.InventoryItems.Sum(entry => entry.Amount)),
            _ => new PackHighlight(
                [.. item.InventoryItems.Zip(await ItemPictures.Load(item, ct), (entry, face) => (entry.InventoryItem, face))], owned, card.Light),
        };
        highlight.SelectedItemId = item.GetFirstValidInventoryItem()?.Id ?? 0;
        return new SceneObject("highlight").Centred().Add(highlight);
    }

    /// <summary>Hides what is left of the offer's card.</summary>
    public virtual Task TakeAway(StoreCard card, CancellationToken ct)
    {
        card.Picture.Opacity = 0;
        return Task.CompletedTask;
    }

    public virtual Task BringBack(StoreCard card, CancellationToken ct)
    {
        card.Picture.Opacity = 1;
        return Task.CompletedTask;
    }

    /// <param name="from">The part of the offer's card out of which the large picture grows.</param>
    /// <param name="ct">Stops the animation where it is.</param>
    public virtual Task Show(SceneObject from, CancellationToken ct) => Object.ScaleFrom(from).AwaitCompletion(ct);

    public virtual Task Hide(SceneObject to, CancellationToken ct) => Object.ScaleTo(to).AwaitCompletion(ct);

    public virtual Task AnimatePurchase(CancellationToken ct) => Object.Punch().AwaitCompletion(ct);
}

/// <summary>A card back, shown on three cards in a fan.</summary>
internal sealed class BackHighlight(Artwork back) : Highlight
{
    private const float Spread = 14;

    private readonly PileLayout pile = new() { Radius = 420, SpaceBetweenCards = 0 };

    public override Task Show(SceneObject from, CancellationToken ct) => Task.WhenAll(base.Show(from, ct), Open(Spread, ct));

    public override Task Hide(SceneObject to, CancellationToken ct) => Task.WhenAll(base.Hide(to, ct), Open(0, ct));

    public override Task AnimatePurchase(CancellationToken ct) =>
        Object.Punch(spread: width => pile.SpaceBetweenCards = Spread * width).AwaitCompletion(ct);

    protected override void Created()
    {
        Object.Size = new Vector2(220, 308);
        for (var card = 0; card < 3; card++)
            new SceneObject("card", Object) { Size = Object.Size }.Add(new Sprite { Artwork = back });
        Object.Add(pile);
    }

    private Task Open(float spread, CancellationToken ct) =>
        Tween.To(pile, one => one.SpaceBetweenCards, (one, value) => one.SpaceBetweenCards = value, spread, HighlightAnimations.Seconds)
            .AwaitCompletion(ct);
}

internal sealed class TableHighlight(Artwork table) : Highlight
{
    protected override void Created()
    {
        Object.Size = new Vector2(576, 360);
        Object.Add(new Sprite { Artwork = table });
    }
}
