using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.Layouts;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>An offer among others: what it looks like, its name, and what it costs.</summary>
public sealed class StoreCard : Component, ICircularLayoutChild, IDataView<StoreCard.Data>
{
    /// <summary>In the middle of the ring.</summary>
    public const float LargestScale = 1.4f;

    public static readonly Vector2 Size = new(200, 300);

    private const float Radius = 18;
    private const float Margin = 16;
    private const int MostFaces = 4;

    private static readonly Vector2 PictureSize = new(168, 180);

    private readonly Label name = Plain(TextStyle.Strong).Centred();
    private readonly PriceTag price = PriceTag.Make();
    private readonly TimerTag time = TimerTag.Make();
    private readonly UiItem fresh = new() { UiAnimation = UiAnimation.Scale() };
    private readonly SceneObject shade = Layer().Named("shade");
    private readonly SceneObject spinner = new SceneObject("spinner") { Size = new(36) }.Centred();
    private readonly Button whole = new();

    /// <summary>What the pictures are of, or will be.</summary>
    private (string Id, string Owned)? pictured;
    private bool isExpired;
    private bool isReady;

    /// <summary>Somebody wants to see the offer, or to use what is theirs.</summary>
    public event Action<StoreCard>? Clicked;

    public int Index { get; set; }

    public SceneObject UiRect => Object;

    /// <summary>Nothing before the card was first filled.</summary>
    public StoreItem Item { get; private set; } = null!;

    /// <summary>From here the offer grows when somebody looks at it closely.</summary>
    public SceneObject Picture { get; } = MakePicture().At(Align.Upper, 0, -Margin);

    /// <summary>Works also while the pictures are on their way.</summary>
    public Button EquipButton { get; } = Button("view.store.equip_now", ButtonStyle.Primary).Height(PriceTag.Height);

    public static StoreCard Make() => new SceneObject("offer") { Size = Size }.Add(new StoreCard());

    /// <summary>A place for pictures of offers, without a card.</summary>
    public static SceneObject MakePicture() => new("picture") { Size = PictureSize };

    /// <summary>Puts the pictures of an offer into such a place, instead of those that are there.</summary>
    public static async Task ShowPictures(SceneObject place, Data data, CancellationToken ct) =>
        Show(place, data, await ItemPictures.Load(data.Item, ct));

    /// <summary>The same offer keeps its pictures.</summary>
    public void SetData(Data data)
    {
        Item = data.Item;
        name.SetPlain(Item.Name);
        fresh.SetVisibility(Item.IsNew);
        ShowCost();
        ShowPictures(data).Forget();
    }

    /// <summary>Lets go of the offer, and of pictures that are still to come.</summary>
    public void Clear()
    {
        pictured = null;
        Picture.DestroyChildren();
        fresh.SetInstantVisibility(false);
        time.ShowIcon();
    }

    /// <summary>Time has passed.</summary>
    public void Tick()
    {
        ShowCost();
        if (time.IsActive)
            time.Swap();
    }

    protected override void Created()
    {
        Object.Add(new Box { Fill = Theme.Surface, Radius = Radius });
        Object.Add(whole);
        whole.Clicked += () => Choose(isReady);
        EquipButton.Clicked += () => Choose(true);
        EquipButton.TakesFocus = false;
        var sign = Bar(Theme.Accent, radius: 12, padding: new Insets(10, 0)).Height(24).At(Align.UpperRight, 6, 6).Named("new")
            .With(Label(TextStyle.Note with { Weight = FontWeight.Bold, Color = Theme.OnAccent, UpperCase = true }, "view.store.new").OnOneLine());
        sign.Add(fresh).SetInstantVisibility(false);
        spinner.Add(new Spinner { Color = Theme.Accent });
        shade.Add(new Box { Fill = Theme.Surface.Fade(0.6f), Radius = Radius });
        Object.With(
            Picture,
            shade,
            spinner.Hidden(),
            name.At(Align.Lower, 0, 60).Size(Size.X - Margin, 24),
            price.At(Align.Lower, 0, Margin),
            EquipButton.At(Align.Lower, 0, Margin),
            time.At(Align.UpperLeft, 14, -6),
            sign);
        // It folds about its own middle.
        time.Object.Pivot = Align.Centre;
        // An offer may end, and coins may come back, while somebody looks.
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
        var isTaken = isExpired && Item.IsPresent;
        price.SetData(Item.Cost, isTaken ? "view.store.again".LocaliseAndFormat(OfferTime.Short(Item.NextPresent - Clock.UtcNow.UtcDateTime)) : null);
        price.ShownIf(price.Object.Active && !Item.CanBeEquipped);
        EquipButton.ShownIf(Item.CanBeEquipped);
        shade.ShownIf(Item.Owned || isExpired);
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
        Show(Picture, data, found);
    }

    private static void Show(SceneObject place, Data data, IReadOnlyList<Artwork> found)
    {
        place.DestroyChildren();
        place.With(Arrange(data, found));
    }

    private static IEnumerable<SceneObject> Arrange(Data data, IReadOnlyList<Artwork> found)
    {
        switch (data.Item.Type)
        {
            case ItemType.Back:
                return [Place(found[0], new(124, 174)).Centred()];
            case ItemType.Table:
                return [Place(found[0], new(168, 106)).Centred()];
            case ItemType.Front:
                var fan = new SceneObject("fan").At(Align.Centre, 0, -4).With(found.Select(front => Place(front, new(92, 129))));
                fan.Add(new PileLayout { Radius = 150, SpaceBetweenCards = 14 });
                return [fan];
            case ItemType.HardCoin:
                var amount = Plain(TextStyle.Page with { Color = Theme.Accent }, $"+{data.Item.InventoryItems.Sum(entry => entry.Amount)}").Centred();
                return [Place(found[0], new(152, 152)).At(Align.Lower, 0, -8), amount.At(Align.Upper).Size(PictureSize.X, 40)];
            default:
                var faces = found.Zip(data.Item.InventoryItems, (face, entry) => (Face: face, Owned: data.Owned.Contains(entry.InventoryItem.Id)))
                    .OrderByDescending(one => one.Owned).Take(MostFaces).ToList();
                if (faces.Count == 1)
                    return [Place(faces[0].Face, new(148)).Centred()];
                return
                [
                    Column(spacing: 8, align: Align.Centre).Centred().With(faces.Chunk(2).Select(row =>
                        Row(spacing: 8).With(row.Select(one => AvatarPicture.Make(one.Face, one.Owned, size: 80))))),
                ];
        }
    }

    private static SceneObject Place(Artwork artwork, Vector2 size)
    {
        var place = new SceneObject("art") { Size = size };
        place.Add(new Sprite { Artwork = artwork, Growth = LargestScale });
        return place;
    }

    /// <param name="Item">The offer, which knows whether it belongs to the user.</param>
    /// <param name="Owned">The ids of all that the user owns: they may have a part of a pack.</param>
    public sealed record Data(StoreItem Item, IReadOnlySet<long> Owned);
}
