/*
 * Lists requests that have come in, then friends, then one's own requests without an answer, and
 * lets somebody be asked by id. The buttons only call the managers; the list follows when their
 * events lead back to Show. Show makes all cards anew each time, and PersonCards redraws them only
 * if their look has changed. What a friend's card offers depends on the room that is open at that
 * moment.
 */
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Finds people, and lists friends and those who may become some.</summary>
internal sealed class FriendsPanel(UserManager users, FriendManager friends, RoomManager rooms, RoomInviteManager invitations) : Component
{
    private readonly TextField search = Field("#id of somebody else");
    private readonly Button ask = Button("Ask", ButtonStyle.Primary);
    private readonly PersonCards people = Column(spacing: 8).GrowWidth()
        .Add(new PersonCards(person => person.AsLine(), "Nobody yet. Tell somebody your id, or ask for theirs."));

    /// <summary>Reads the lists anew.</summary>
    public void Show()
    {
        // Null if nobody is signed in. It equals no sender's id, so the list of one's own requests
        // stays empty then.
        var me = users.UserProfile?.UserId;
        people.Show(
        [
            .. friends.FriendInviteInbox.Select(request => PersonCard.Of(
                request.FromUser, "would like to be friends",
                new("No", () => friends.RespondFriendRequest(request, accept: false), ButtonStyle.Quiet),
                new("Yes", () => friends.RespondFriendRequest(request, accept: true), ButtonStyle.Primary))),
            .. friends.FriendList.Select(Friend),
            .. friends.FriendInviteList.Where(request => request.FromUser.UserId == me).Select(request => PersonCard.Of(
                request.ToUser, "hasn't answered yet", new Choice("Take back", () => friends.CancelFriendInvite(request.ToUser)))),
        ]);
    }

    protected override void Created()
    {
        Object.With(
            Label(TextStyle.Title, "Friends").OnOneLine(),
            Row().GrowWidth().With(search.GrowWidth(), ask),
            Scroll(people.Object).GrowWidth().GrowHeight());
        // Events can't be awaited, so the button and the field both start Ask and let it run by
        // itself.
        ask.Clicked += () => Ask().Forget();
        search.Submitted += () => Ask().Forget();
        friends.OnFriendsListUpdated += Show;
        friends.OnRequestsUpdated += Show;
        invitations.OnInviteOutboxUpdated += Show;
        // Comes after the subscriptions, so that the first update finds somebody listening.
        friends.StartUpdatingFriendList();
    }

    protected override void Destroyed()
    {
        // Takes back each subscription of Created; a new one there needs its counterpart here.
        friends.OnFriendsListUpdated -= Show;
        friends.OnRequestsUpdated -= Show;
        invitations.OnInviteOutboxUpdated -= Show;
    }

    private PersonCard Friend(UserProfilePublicData friend)
    {
        // Inviting is offered only in a private room that this user has made and the friend hasn't
        // joined. In all other cases, also without a room, the card offers to remove the friend.
        if (rooms.RoomDto is not { IsPrivateGame: true } room || room.UserId != users.UserProfile?.UserId
            || room.Players.Joined.Any(player => player.UserId == friend.UserId))
        {
            return PersonCard.Of(
                friend, $"{friend.UserStatus}".ToLowerInvariant(), new Choice("Remove", () => friends.RemoveFriend(friend), ButtonStyle.Quiet));
        }
        // Looks for an invitation of this friend to this very room; one to another room doesn't
        // count.
        return invitations.GetFromRoomInviteOutbox(friend.UserId, room.RoomId) is null
            ? PersonCard.Of(friend, "could play with you", new Choice("Invite", () => Invite(friend), ButtonStyle.Primary))
            : PersonCard.Of(friend, "is invited", new Choice("Take back", () => rooms.CancelInvite(friend)));
    }

    private async Task Invite(UserProfilePublicData friend)
    {
        // The manager hands an error back as its result; null means that there is nothing to
        // report.
        if (await rooms.InviteFriend(friend) is { } error)
            await Dialog.ShowException(error, Lifetime);
    }

    private async Task Ask()
    {
        var (user, error) = await friends.FindOtherUserNotSelf(search.Text);
        // Keeps an error of the search, and asks only if there was none and somebody was found. So
        // below, no error and no user means an unknown id.
        error ??= user is null ? null : await friends.InviteFriend(user);
        if (error is not null)
            await Dialog.ShowException(error, Lifetime);
        else if (user is null)
            Dialog.Toast("Nobody else has this id.");
        else
            search.Text = "";
    }
}
