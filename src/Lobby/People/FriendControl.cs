using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>
/// A friend in the list: the picture, the name, and whether the friend is online. Pointing at the row also shows the friend's id and a button
/// that ends the friendship.
/// </summary>
/// <param name="remove">Chosen when the user wants to end the friendship.</param>
public sealed class FriendControl(Choice<(IScenePart Row, UserProfilePublicData Friend)> remove)
    : Component, IDataView<UserProfilePublicData>, IUpdated
{
    private const float FadeSeconds = 0.12f;

    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make();
    private readonly Label name = Plain(TextStyle.Strong).GrowWidth();
    private readonly Label status = Label(TextStyle.Note with { Color = Theme.Text }).OnOneLine().GrowWidth();
    private readonly Label userId = Plain(TextStyle.Note);
    private readonly Button removeButton = Button(Icons.Close);
    private readonly SceneObject more = Row(spacing: 0);
    private readonly Ground ground = new();
    private bool isMet;

    public UserProfilePublicData? Data { get; private set; }

    public static FriendControl Make(Choice<(IScenePart Row, UserProfilePublicData Friend)> remove) =>
        Bar(padding: new Insets(12, 8, 2, 8), spacing: 8).GrowWidth().Add(new FriendControl(remove));

    public void SetData(UserProfilePublicData dto)
    {
        Data = dto;
        picture.SetData(dto);
        name.SetPlain(dto.DisplayName ?? "");
        userId.SetPlain($"#{dto.UserHash}");
    }

    /// <summary>Shows the id and the button while the pointer is on the row, or the button has the focus.</summary>
    public void Update()
    {
        var (pointer, keys) = (GameLoop.Current.Pointer, GameLoop.Current.Keys);
        var isMetNow = pointer.Hovered == ground || pointer.Hovered == removeButton || keys.Focus == removeButton;
        if (isMetNow == isMet)
            return;
        isMet = isMetNow;
        more.FadeTo(isMet ? 1 : 0, FadeSeconds);
    }

    protected override void Created()
    {
        picture.ShowUserStatus = true;
        picture.OnStatusShown += shown => (status.Color, status.Text) = shown;
        Object.Add(ground);
        more.Opacity = 0;
        Object.With(picture, Column(spacing: 0).GrowWidth().With(name, status), more.With(userId, removeButton));
        removeButton.Clicked += () => remove.Choose((this, Data!));
    }

    /// <summary>Makes the whole row notice the pointer, not only its button.</summary>
    private sealed class Ground : PointerTarget;
}
