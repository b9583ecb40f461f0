using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A friend request that the user has received or sent.</summary>
/// <param name="Request">The request with both users and its time.</param>
/// <param name="IsIncoming">Whether it waits for the user's answer.</param>
public sealed record FriendRequest(FriendInviteData Request, bool IsIncoming);

/// <summary>A row for a friend request, with buttons to answer it or to take it back.</summary>
/// <param name="page">Gets what the user chooses.</param>
public sealed class FriendRequestControl(FriendsView page) : Component, IDataView<FriendRequest>
{
    private const string Texts = "view.friends.request.control.label.";

    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make();
    private readonly Label who = Label(TextStyle.Strong).GrowWidth();
    private readonly Label sent = Label(TextStyle.Note).OnOneLine().GrowWidth();
    private readonly Button decline = Button("view.friends.request.decline", ButtonStyle.Quiet);
    private readonly Button accept = Button("view.friends.request.accept", ButtonStyle.Primary);
    private readonly Button cancel = Button("view.friends.request.cancel", ButtonStyle.Quiet);
    private FriendInviteData request = null!;

    public static FriendRequestControl Make(FriendsView page) =>
        Bar(padding: new Insets(12, 8)).GrowWidth().Add(new FriendRequestControl(page));

    public void SetData(FriendRequest data)
    {
        request = data.Request;
        var other = data.IsIncoming ? request.FromUser : request.ToUser;
        picture.SetData(other);
        who.Say(Texts + (data.IsIncoming ? "invitation_from" : "invitation_to"), other.DisplayName, other.UserHash);
        sent.Say(Texts + "date_sent", request.DateCreated);
        decline.ShownIf(data.IsIncoming);
        accept.ShownIf(data.IsIncoming);
        cancel.ShownIf(!data.IsIncoming);
    }

    protected override void Created()
    {
        who.MaxLines = 2;
        Object.With(picture, Column(spacing: 0).ShareWidth().With(who, sent), Row(spacing: 0).With(decline, accept, cancel));
        accept.Clicked += () => page.AcceptRequest.Choose((this, request));
        decline.Clicked += () => page.DeclineRequest.Choose((this, request));
        cancel.Clicked += () => page.CancelRequest.Choose((this, request));
    }
}
