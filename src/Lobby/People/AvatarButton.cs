using Tavorin.Nimbrel.Collections;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>An avatar that can be chosen. A ring marks the chosen one.</summary>
public sealed class AvatarButton : Component, IDataView<InventoryItemUi.Data>
{
    /// <summary>The id that stands for no avatar.</summary>
    public const long NoAvatar = long.MaxValue;

    private const float Size = 68;
    private const float RingWidth = 4;

    private readonly Sprite picture = new();
    private readonly Box ring = new() { Fill = Color.Clear, BorderColor = Theme.Accent, Radius = Size / 2 };
    private readonly ClickZone zone = new();
    private readonly SceneObject spinner = Spinner.Make(Size / 3).Centred();

    public event Action<AvatarButton>? Clicked;

    /// <summary>The id of the avatar's inventory item.</summary>
    public long Id { get; private set; } = NoAvatar;

    public static AvatarButton Make() => new SceneObject("avatar") { Size = new(Size) }.Add(new AvatarButton());

    /// <summary>If the item has several pictures, a random one is shown.</summary>
    public void SetData(InventoryItemUi.Data data)
    {
        Id = data.Id;
        if (data.Sprites.Count == 0 || data.Sprites.Contains(picture.Artwork))
            return;
        picture.Artwork = data.Sprites.GetRandom();
        spinner.Hidden();
    }

    public void SetSelected(bool selected) => ring.BorderWidth = selected ? RingWidth : 0;

    protected override void Created()
    {
        Object.Add(ring);
        Object.Add(zone);
        Object.With(new SceneObject("picture").Filling(RingWidth * 1.75f).Add(picture), spinner);
        zone.Clicked += () => Clicked?.Invoke(this);
    }
}
