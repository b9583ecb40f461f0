using System.Numerics;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>One of the user's items, which can be put on. A frame marks the one that the user has on.</summary>
public sealed class InventoryItemUi : Component, IDataView<InventoryItemUi.Data>, IUpdated
{
    private const float Padding = 16;
    private const float FrameWidth = 4;

    private static readonly StateColors StaysBright = StateColors.Default with { Disabled = Color.White };

    private readonly Box ground = new() { Fill = Color.White.Fade(0.08f), Radius = 16, BorderColor = Theme.Accent };
    private readonly SceneObject pictures = new("pictures");
    private readonly Label title = Plain(TextStyle.Strong).Centred();
    private readonly ClickZone zone = new() { Colors = StaysBright };

    private bool isMet;

    public event Action<long>? Pressed;

    /// <summary>Raised when the pointer or the focus comes to the item.</summary>
    public event Action<long>? Met;

    /// <summary>The id of the item in the user's inventory.</summary>
    public long Id { get; private set; } = long.MaxValue;

    public static InventoryItemUi Make() =>
        Column(spacing: 8, padding: Padding, align: Align.Upper).Named("item").Add(new InventoryItemUi());

    /// <summary>Shows pictures of one kind side by side, each over the one before.</summary>
    public static void Show(SceneObject place, InventoryItemType type, IReadOnlyList<Artwork> sprites, float scale = 1)
    {
        var (width, height, step) = type switch
        {
            InventoryItemType.Table => (208, 117, 72),
            InventoryItemType.Avatar => (84, 84, 0),
            _ => (92, 129, 34),
        };
        place.DestroyChildren();
        place.Size = new Vector2(width + (step * (sprites.Count - 1)), height) * scale;
        for (var number = 0; number < sprites.Count; number++)
        {
            place.With(new SceneObject("picture") { Size = new Vector2(width, height) * scale }
                .At(Align.Left, number * step * scale).Add(new Sprite { Artwork = sprites[number] }));
        }
    }

    public void SetData(Data data)
    {
        Id = data.Id;
        title.SetPlain(data.Title);
        Show(pictures, data.Type, data.Sprites);
    }

    /// <summary>Marks the item that the user has on, and switches it off.</summary>
    public void SetSelected(bool selected)
    {
        ground.BorderWidth = selected ? FrameWidth : 0;
        zone.Interactable = !selected;
    }

    public void Update()
    {
        var isMetNow = GameLoop.Current.Pointer.Hovered == zone || GameLoop.Current.Keys.Focus == zone;
        if (isMetNow && !isMet)
            Met?.Invoke(Id);
        isMet = isMetNow;
    }

    protected override void Created()
    {
        Object.Add(ground);
        // The ring of the focus lies within the frame, because a list cuts off what is beyond.
        var press = Layer().Filling(FrameWidth + 1).Floating().Add(zone);
        press.Picture = ground;
        Object.With(pictures, title, press);
        zone.Clicked += () => Pressed?.Invoke(Id);
    }

    /// <param name="Id">The id of the item in the user's inventory.</param>
    /// <param name="Title">The item's name.</param>
    /// <param name="Sprites">The item's picture. A deck has several, of some of its cards.</param>
    /// <param name="Type">The kind of the item.</param>
    public sealed record Data(long Id, string Title, IReadOnlyList<Artwork> Sprites, InventoryItemType Type);
}
