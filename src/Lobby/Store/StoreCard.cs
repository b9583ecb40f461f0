using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.Layouts;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>The card of an offer in the store, with its pictures, name and price.</summary>
/// <param name="light">Casts the shadows of the pictures.</param>
public sealed partial class StoreCard(UILight? light) : Component, ICircularLayoutChild, IDataView<StoreCard.Data>
{
    /// <summary>The card's scale in the middle of the ring.</summary>
    public const float LargestScale = 1.4f;

    public static readonly Vector2 Size = new(200, 300);

    private const float Radius = 18;
    private const float Margin = 16;
    private const int MostFaces = 4;

    /// <summary>The angle between neighbours in a fan of card fronts, in degrees.</summary>
    private const float FanAngle = 12;

    private static readonly Vector2 PictureSize = new(168, 180);

    private static readonly Property<StoreCard, float> Fold = new(card => card.folded, (card, to) => card.SetFolded(to));

    private readonly Box ground = new() { Fill = Theme.Surface, Radius = Radius };

    /// <summary>All but the pictures.</summary>
    private readonly SceneObject words = Layer().Named("words");
    private readonly Label amount = Plain(TextStyle.Page with { Color = Theme.Accent }).Centred();
    private readonly Label name = Plain(TextStyle.Strong).Centred();
    private readonly PriceTag price = PriceTag.Make();
    private readonly TimerTag time = TimerTag.Make();
    private readonly UiItem fresh = new() { UiAnimation = UiAnimation.Scale() };
    private readonly SceneObject shade = Layer().Named("shade");
    private readonly SceneObject spinner = Spinner.Make(36).Centred();
    private readonly Button whole = new();

    /// <summary>The offer whose pictures are shown or being loaded, and which of its items the user owns.</summary>
    private (string Id, string Owned)? pictured;
    private bool isExpired;
    private bool isReady;

    /// <summary>At 1, only the picture is left of the card, and a fan of fronts has become one card. At 0, all is there.</summary>
    private float folded;

    /// <summary>Raised when the user wants to look at the offer, or to put on an item that they own.</summary>
    public event Action<StoreCard>? Clicked;

    public int Index { get; set; }

    public string Id => Item.Id;

    public SceneObject UiRect => Object;

    /// <summary>Null until <see cref="SetData"/> is called.</summary>
    public StoreItem Item { get; private set; } = null!;

    public UILight? Light => light;

    /// <summary>The offer's pictures.</summary>
    public SceneObject Picture { get; } = MakePicture().At(Align.Upper, 0, -Margin);

    /// <summary>The picture out of which the large one grows. Of a fan, it is the card on top.</summary>
    public SceneObject HighlightTransform => Picture.FindAll<Sprite>().LastOrDefault()?.Object ?? Picture;

    /// <summary>Can be pressed while the pictures are still being loaded.</summary>
    public Button EquipButton { get; } = Button("view.store.equip_now", ButtonStyle.Primary).Height(PriceTag.Height);

    public static StoreCard Make(UILight? light = null) => new SceneObject("offer") { Size = Size }.Add(new StoreCard(light));

    /// <summary>Makes an element for the pictures of an offer, without a card.</summary>
    public static SceneObject MakePicture() => new("picture") { Size = PictureSize };

    /// <summary>Shows the pictures of an offer in such an element, in place of earlier ones.</summary>
    public static async Task ShowPictures(SceneObject place, Data data, CancellationToken ct) =>
        Show(place, data, await ItemPictures.Load(data.Item, ct), light: null);

    /// <summary>Shows an offer. If the card had the same one before, its pictures stay.</summary>
    public void SetData(Data data)
    {
        Item = data.Item;
        name.SetPlain(Item.Name);
        amount.ShownIf(Item.IsCoins).SetPlain($"+{Item.InventoryItems.Sum(entry => entry.Amount)}");
        fresh.SetVisibility(Item.IsNew);
        ShowCost();
        ShowPictures(data).Forget();
    }

    /// <summary>Loads the pictures anew. The old ones stay until then.</summary>
    public void LoadPictures(IReadOnlySet<long> owned)
    {
        pictured = null;
        ShowPictures(new(Item, owned)).Forget();
    }

    /// <summary>Empties the card. Pictures that are still being loaded aren't shown any more.</summary>
    public void Clear()
    {
        pictured = null;
        Picture.DestroyChildren();
        fresh.SetInstantVisibility(false);
        time.ShowIcon();
    }

    /// <summary>
    /// Leaves only the picture of the card, and folds a fan to one card, before the large picture grows out of that. Or brings the card back.
    /// </summary>
    public Task AnimateHighlight(bool isHighlighted, CancellationToken ct) =>
        Tween.To(this, Fold, isHighlighted ? 1 : 0, HighlightAnimations.Seconds).AwaitCompletion(ct);

    /// <summary>Updates the price, and swaps the clock with the time that is left. The page calls this every few seconds.</summary>
    public void Tick()
    {
        ShowCost();
        if (time.IsActive)
            time.Swap();
    }

    protected override void Created()
    {
        Object.Add(ground);
        Object.Add(whole);
        whole.Clicked += () => Choose(isReady);
        EquipButton.Clicked += () => Choose(true);
        EquipButton.TakesFocus = false;
        var sign = Bar(Theme.Accent, radius: 12, padding: new Insets(10, 0)).Height(24).At(Align.UpperRight, 6, 6).Named("new")
            .With(Label(TextStyle.Note with { Weight = FontWeight.Bold, Color = Theme.OnAccent, UpperCase = true }, "view.store.new").OnOneLine());
        sign.Add(fresh).SetInstantVisibility(false);
        shade.Add(new Box { Fill = Theme.Surface.Fade(0.6f), Radius = Radius });
        words.With(
            amount.At(Align.Upper, 0, -Margin).Size(PictureSize.X, 40),
            shade,
            spinner.Hidden(),
            name.At(Align.Lower, 0, 60).Size(Size.X - Margin, 24),
            price.At(Align.Lower, 0, Margin),
            EquipButton.At(Align.Lower, 0, Margin),
            time.At(Align.UpperLeft, 14, -6),
            sign);
        // The button sets the opacity of the card's own children.
        Object.With(Layer().With(Picture, words));
        // The tag folds around its middle when it swaps.
        time.Object.Pivot = Align.Centre;
        // An offer may end while the card is shown, and coins may be there again.
        Every(1, () =>
        {
            if (Item.IsExpired != isExpired)
                ShowCost();
        });
    }

    private void Choose(bool counts)
    {
        if (counts)
            Clicked?.Invoke(this);
    }

    private void ShowCost()
    {
        isExpired = Item.IsExpired;
        var isTaken = isExpired && Item.ComesBack;
        price.SetData(Item.Cost, isTaken ? "view.store.again".LocaliseAndFormat(OfferTime.Short(Item.NextPresent - Clock.UtcNow.UtcDateTime)) : null);
        price.ShownIf(price.Object.Active && !Item.CanBeEquipped);
        EquipButton.ShownIf(Item.CanBeEquipped);
        shade.ShownIf(isExpired && !Item.Owned);
        time.ShownIf(Item.IsLimitedOffer && !Item.Owned && !isExpired);
        time.SetData(Item.End);
    }

    private async Task ShowPictures(Data data)
    {
        var wanted = (Item.Id, string.Join(' ', Item.InventoryItems.Select(entry => data.Owned.Contains(entry.InventoryItem.Id))));
        if (pictured == wanted)
            return;
        pictured = wanted;
        isReady = Item.Type == ItemType.HardCoin;
        spinner.Shown();
        var found = await ItemPictures.Load(data.Item, Lifetime);
        if (!IsAlive || pictured != wanted)
            return;
        isReady = true;
        spinner.Hidden();
        Show(Picture, data, found, light);
        SetFolded(folded);
    }

    private void SetFolded(float part)
    {
        folded = part;
        ground.Fill = Theme.Surface.Fade(1 - part);
        words.Opacity = 1 - part;
        Picture.Find<PileLayout>()?.SpaceBetweenCards = FanAngle * (1 - part);
    }

    private static void Show(SceneObject place, Data data, IReadOnlyList<Artwork> found, UILight? light)
    {
        place.DestroyChildren();
        place.With(Arrange(data, found, light));
    }

    private static IEnumerable<SceneObject> Arrange(Data data, IReadOnlyList<Artwork> found, UILight? light)
    {
        switch (data.Item.Type)
        {
            case ItemType.Back:
                return [LitPicture.Make(found[0], new(124, 174), light).Centred()];
            case ItemType.Table:
                return [LitPicture.Make(found[0], new(168, 106), light).Centred()];
            case ItemType.Front:
                var fan = new SceneObject("fan").At(Align.Centre, 0, -4).With(found.Select(front => LitPicture.Make(front, new(92, 129), light)));
                fan.Add(new PileLayout { Radius = 150, SpaceBetweenCards = FanAngle });
                return [fan];
            case ItemType.HardCoin:
                var pile = new SceneObject("pile") { Size = new(152) };
                pile.Add(new Sprite { Artwork = found[0], Growth = LargestScale });
                return [pile.At(Align.Lower, 0, -8)];
            default:
                var faces = found.Zip(data.Item.InventoryItems, (face, entry) => (Face: face, Owned: data.Owned.Contains(entry.InventoryItem.Id)))
                    .OrderByDescending(one => one.Owned).Take(MostFaces).ToList();
                if (faces.Count == 1)
                    return [LitPicture.Make(faces[0].Face, new(148), light, isRound: true).Centred()];
                return
                [
                    Column(spacing: 8, align: Align.Centre).Centred().With(faces.Chunk(2).Select(row =>
                        Row(spacing: 8).With(row.Select(one => AvatarPicture.Make(one.Face, one.Owned, size: 80, light))))),
                ];
        }
    }

    /// <param name="Item">The offer, marked if the user owns it.</param>
    /// <param name="Owned">The ids of all items that the user owns. They may own a part of a pack.</param>
    public sealed record Data(StoreItem Item, IReadOnlySet<long> Owned);
}
