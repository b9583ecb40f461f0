using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Lobby.Wardrobe;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A grid of avatars, one of which is chosen.</summary>
public sealed class AvatarListControl : Component
{
    private readonly Rows<InventoryItemUi.Data, AvatarButton> buttons;
    private AvatarButton? selectedButton;

    private AvatarListControl()
    {
        // The ring of the focus needs room around each button.
        var place = Grid(spacing: 12, padding: 6);
        place.Get<Grid>()!.Alignment = Align.Upper;
        buttons = Rows<InventoryItemUi.Data, AvatarButton>.Make(avatar => avatar.Id, MakeButton, place: place);
    }

    /// <summary>Raised with the id of a pressed avatar. <see cref="SwapSelected"/> moves the ring there.</summary>
    public event Action<long>? SelectionChanged;

    /// <summary>The id of the chosen avatar; <see cref="AvatarButton.NoAvatar"/> while there is none.</summary>
    public long Id => selectedButton?.Id ?? AvatarButton.NoAvatar;

    public static AvatarListControl Make() => Column().Add(new AvatarListControl());

    /// <param name="newAvatars">The avatars in the order in which they are shown.</param>
    /// <param name="avatarData">The id of the chosen avatar. If it isn't in the list, the first one is chosen.</param>
    public void SetAvatars(IReadOnlyList<InventoryItemUi.Data> newAvatars, long avatarData)
    {
        buttons.Show(newAvatars);
        SwapSelected(avatarData);
        if (selectedButton is null && buttons.All.Count > 0)
            SwapSelected(buttons.All[0].Id);
    }

    public void SwapSelected(long newSelectedId)
    {
        selectedButton = buttons.All.FirstOrDefault(button => button.Id == newSelectedId);
        foreach (var button in buttons.All)
            button.SetSelected(button == selectedButton);
    }

    protected override void Created() => Object.With(buttons);

    private AvatarButton MakeButton()
    {
        var button = AvatarButton.Make();
        button.Clicked += pressed =>
        {
            selectedButton = pressed;
            SelectionChanged?.Invoke(pressed.Id);
        };
        return button;
    }
}
