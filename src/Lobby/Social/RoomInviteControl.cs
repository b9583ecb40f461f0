/*
 * Shows who invites the user to which game, and hands the answer on without carrying it out
 * itself. SetData fills the row from one invitation and keeps it; the buttons, wired once in
 * Created, pass the kept invitation to the page's choices, where the visit to the friends page
 * picks them up.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A row for an invitation into a private room.</summary>
/// <param name="page">Gets what the user chooses.</param>
public sealed class RoomInviteControl(FriendsView page) : Component, IDataView<RoomInviteData>
{
    private const string Texts = "view.friends.request.control.label.";

    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make();
    private readonly Label game = Label(TextStyle.Strong).OnOneLine().GrowWidth();
    private readonly Label from = Label(TextStyle.Note).GrowWidth();
    private readonly Label sent = Label(TextStyle.Note).OnOneLine().GrowWidth();
    private readonly Button decline = Button("view.friends.room_invite.decline", ButtonStyle.Quiet);
    private readonly Button accept = Button("view.friends.room_invite.accept", ButtonStyle.Primary);
    /// <summary>
    /// Null until SetData has run, so the row needs its data before a button can be clicked.
    /// </summary>
    private RoomInviteData invite = null!;

    public static RoomInviteControl Make(FriendsView page) =>
        Bar(padding: new Insets(12, 8)).GrowWidth().Add(new RoomInviteControl(page));

    public void SetData(RoomInviteData data)
    {
        invite = data;
        picture.SetData(data.FromUser, forceShowAvatar: !data.Room.IsPrivateGame);
        game.Say(Texts + "lets_play", data.Room.Game.Title);
        from.Say(Texts + "invitation_from", data.FromUser.DisplayName, data.FromUser.UserHash);
        sent.Say(Texts + "date_sent", data.DateCreated);
    }

    protected override void Created()
    {
        from.MaxLines = 2;
        Object.With(picture, Column(spacing: 0).ShareWidth().With(game, from, sent), Row(spacing: 0).With(decline, accept));
        // Reads the field at the time of the click, so after another SetData the newer invitation
        // is the one accepted.
        accept.Clicked += () => page.AcceptInvite.Choose(invite);
        // The row goes along because the flow runs the refusal through it, with DoAndTell.
        decline.Clicked += () => page.DeclineInvite.Choose((this, invite));
    }
}
