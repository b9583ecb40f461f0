using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A row for a friend whom the host can invite.</summary>
public sealed class InviteFriendControl : Component, IDataView<InviteFriendControl.Data>
{
    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make();
    private readonly Label name = Label(TextStyle.Strong).OnOneLine().GrowWidth();
    private readonly Label stats = Label(TextStyle.Note).OnOneLine().GrowWidth();
    private readonly Label state = Label(TextStyle.Strong with { Color = Theme.Agree }).OnOneLine();
    private readonly Toggle invite = Switch();

    /// <summary>Raised when the host has selected this friend, or taken that back.</summary>
    public event Action? SelectionChanged;

    public UserProfilePublicData Friend { get; private set; } = null!;

    public bool IsSelected => invite.IsOn;

    public bool Interactable { set => invite.Interactable = value; }

    public static InviteFriendControl Make() => Bar(padding: new Insets(12, 8)).GrowWidth().Add(new InviteFriendControl());

    public void SetData(Data data)
    {
        Friend = data.Friend;
        picture.SetData(data.Friend);
        name.Say("view.room.label.friend", data.Friend.DisplayName, data.Friend.UserHash);
        stats.Text = RoomRating.TextOf(data.Rating);
        stats.ShownIf(data.HasRatings);
        invite.ShownIf(data.State is null);
        state.ShownIf(data.State is not null).Say(data.State ?? "");
    }

    protected override void Created()
    {
        picture.ShowUserStatus = true;
        Object.With(picture, Column(spacing: 0).GrowWidth().With(name, stats), state, invite).Turning(invite);
        invite.Changed += _ => SelectionChanged?.Invoke();
    }

    /// <param name="Friend">The friend.</param>
    /// <param name="State">The key of the text about a friend who was invited already, or is in the room. Null for all others.</param>
    /// <param name="HasRatings">Whether ratings are shown, which they are if the host has played this game, too.</param>
    /// <param name="Rating">The friend's rating; null if the friend has never played this game.</param>
    public sealed record Data(UserProfilePublicData Friend, string? State = null, bool HasRatings = false, GameRatingDTO? Rating = null);
}
