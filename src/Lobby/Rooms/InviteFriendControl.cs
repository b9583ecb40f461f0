using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A row for a friend whom the host can invite.</summary>
/// <param name="pressed">Chosen when the host selects this friend, or takes that back.</param>
public sealed class InviteFriendControl(Choice<UserProfilePublicData> pressed) : Component, IDataView<InviteFriendControl.Data>
{
    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make();
    private readonly Label name = Label(TextStyle.Strong).OnOneLine().GrowWidth();
    private readonly Label stats = Label(TextStyle.Note).OnOneLine().GrowWidth();
    private readonly Label state = Label(TextStyle.Strong with { Color = Theme.Agree }).OnOneLine();
    private readonly Toggle invite = Switch();

    public UserProfilePublicData Friend { get; private set; } = null!;

    public static InviteFriendControl Make(Choice<UserProfilePublicData> pressed) =>
        Bar(padding: new Insets(12, 8)).GrowWidth().Add(new InviteFriendControl(pressed));

    public void SetData(Data data)
    {
        Friend = data.Friend;
        picture.SetData(data.Friend);
        name.Say("view.room.label.friend", data.Friend.DisplayName, data.Friend.UserHash);
        stats.Text = RoomRating.TextOf(data.Rating);
        stats.ShownIf(data.HasRatings);
        invite.ShownIf(data.State is null).SetWithoutNotify(data.IsSelected);
        invite.Interactable = data.IsSelected || !data.IsFull;
        state.ShownIf(data.State is not null).Say(data.State ?? "");
    }

    protected override void Created()
    {
        picture.ShowUserStatus = true;
        Object.With(picture, Column(spacing: 0).GrowWidth().With(name, stats), state, invite).Turning(invite);
        invite.Changed += _ => pressed.Choose(Friend);
    }

    /// <param name="Friend">The friend.</param>
    /// <param name="State">The key of the text about a friend who was invited already, or is in the room. Null for all others.</param>
    /// <param name="HasRatings">Whether ratings are shown, which they are if the host has played this game, too.</param>
    /// <param name="Rating">The friend's rating; null if the friend has never played this game.</param>
    public sealed record Data(UserProfilePublicData Friend, string? State = null, bool HasRatings = false, GameRatingDTO? Rating = null)
    {
        public bool IsSelected { get; init; }

        /// <summary>Whether no more friends can be selected, since there is no other free seat.</summary>
        public bool IsFull { get; init; }
    }
}
