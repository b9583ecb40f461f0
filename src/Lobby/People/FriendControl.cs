using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>A friend in the list: what they look like, their name and id, and a way to part.</summary>
public sealed class FriendControl(Choice<(IScenePart Row, UserProfilePublicData Friend)>? remove) : Component, IDataView<UserProfilePublicData>
{
    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make();
    private readonly Label name = Plain(TextStyle.Strong).GrowWidth();
    private readonly Label userId = Plain(TextStyle.Note).GrowWidth();
    private readonly Button removeButton = Button(Icons.Close);

    public UserProfilePublicData? Data { get; private set; }

    /// <param name="remove">Told when the user wants to part; null if there is no such button.</param>
    public static FriendControl Make(Choice<(IScenePart Row, UserProfilePublicData Friend)>? remove) =>
        Bar(padding: new Insets(12, 8)).GrowWidth().Add(new FriendControl(remove));

    public void SetData(UserProfilePublicData dto)
    {
        Data = dto;
        picture.SetData(dto);
        name.SetPlain(dto.DisplayName ?? "");
        userId.SetPlain($"#{dto.UserHash}");
    }

    protected override void Created()
    {
        picture.ShowUserStatus = true;
        Object.With(picture, Column(spacing: 0).GrowWidth().With(name, userId), removeButton.ShownIf(remove is not null));
        removeButton.Clicked += () => remove?.Choose((this, Data!));
    }
}
