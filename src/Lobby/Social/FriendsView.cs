using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>What the friends page shows.</summary>
/// <param name="Me">The signed-in user.</param>
/// <param name="Friends">The user's friends in the backend's order.</param>
/// <param name="Requests">The friend requests, received and sent.</param>
/// <param name="Invitations">The invitations into private rooms.</param>
/// <param name="RewardsLeft">How many rewards for new friends the user can still get.</param>
/// <param name="RewardsInAll">How many such rewards there are, with those that the user has had.</param>
/// <param name="Avatar">A picture for the panel in which the user asks others, if there is one.</param>
public sealed record FriendsViewData(
    UserProfileData Me, IReadOnlyList<UserProfilePublicData> Friends, IReadOnlyList<FriendInviteData> Requests,
    IReadOnlyList<RoomInviteData> Invitations, int RewardsLeft, int RewardsInAll, Artwork? Avatar = null);

/// <summary>The user's friends, friend requests and invitations into rooms.</summary>
public sealed partial class FriendsView : LobbyPage, IDataView<FriendsViewData>, ITestCases
{
    private const float SideWidth = 470;
    private const float FriendHeight = 64, RequestHeight = 78, InvitationHeight = 96;

    /// <summary>The width of the panels that a user without friends sees.</summary>
    private const float WaysWidth = 690;

    private readonly TabStrip<SocialState> tabs = TabStrip<SocialState>.Make(
        (SocialState.Friends, "view.friends.tab.friends"),
        (SocialState.FriendRequests, "view.friends.tab.requests"),
        (SocialState.Games, "view.friends.tab.invitations"));

    private readonly TextField search = Field("view.friends.search").Width(260);
    private readonly Button clearSearch = Button(Icons.Close);
    private readonly SceneObject side = Column().Width(SideWidth).GrowHeight().Hidden();
    private readonly Label noMatch = Label(TextStyle.Small, "view.friends.search.empty").GrowWidth().Hidden();
    private readonly SceneObject friendList = Column(spacing: 16).GrowWidth().GrowHeight();
    private readonly SceneObject noFriends = Column(spacing: 16).Width(WaysWidth);
    private readonly FriendsViewInvitePanel invitePanel;
    private readonly FriendsViewSharePanel sharePanel;
    private readonly LongList<UserProfilePublicData, FriendControl> friends;
    private readonly LongList<FriendRequest, FriendRequestControl> requests;
    private readonly LongList<RoomInviteData, RoomInviteControl> invitations;
    private IReadOnlyList<UserProfilePublicData> allFriends = [];
    private UserProfileData? me;

    public FriendsView()
    {
        (invitePanel, sharePanel) = (FriendsViewInvitePanel.Make(Invite), FriendsViewSharePanel.Make(Share));
        friends = LongList<UserProfilePublicData, FriendControl>.Make(
            friend => friend.UserId, () => FriendControl.Make(RemoveFriend), FriendHeight);
        requests = LongList<FriendRequest, FriendRequestControl>.Make(
            one => one.Request, () => FriendRequestControl.Make(this), RequestHeight, "view.friends.requests.empty");
        invitations = LongList<RoomInviteData, RoomInviteControl>.Make(
            one => one.Room.RoomId, () => RoomInviteControl.Make(this), InvitationHeight, "view.friends.invitations.empty");
    }

    public override string DisplayName => "Friends";

    public Choice<(IScenePart Row, UserProfilePublicData Friend)> RemoveFriend { get; } = new();

    /// <summary>Chosen with the id or link that the user has typed.</summary>
    public Choice<(FriendsViewInvitePanel Panel, string UserId)> Invite { get; } = new();

    public Choice<FriendsViewSharePanel> Share { get; } = new();

    public Choice<(IScenePart Row, FriendInviteData Request)> AcceptRequest { get; } = new();

    public Choice<(IScenePart Row, FriendInviteData Request)> DeclineRequest { get; } = new();

    public Choice<(IScenePart Row, FriendInviteData Request)> CancelRequest { get; } = new();

    public Choice<RoomInviteData> AcceptInvite { get; } = new();

    public Choice<(IScenePart Row, RoomInviteData Invite)> DeclineInvite { get; } = new();

    public Button AddFriend { get; } = Button("view.friends.add", ButtonStyle.Primary, Icons.Plus);

    public bool ShowsInvitations => invitations.Object.Active;

    /// <summary>The guided tour points at these places. The first two are shown only to a user without friends.</summary>
    public IScenePart SendFriendRequestLocation => invitePanel.ButtonLocation;

    public IScenePart ShareLocation => sharePanel.ButtonLocation;

    public IScenePart FriendRequestsLocation => tabs[SocialState.FriendRequests];

    public IScenePart RoomInvitesLocation => tabs[SocialState.Games];

    /// <summary>Can be called again when more is known. The user's tab stays selected.</summary>
    public void SetData(FriendsViewData data)
    {
        me = data.Me;
        UpdateFriendsList(data.Friends);
        UpdateFriendRequestList(data.Requests);
        UpdateRoomInviteInboxList(data.Invitations);
        invitePanel.SetData(data.Avatar);
        sharePanel.SetData(data.Me, data.RewardsLeft, data.RewardsInAll);
        if (!tabs.HasSelection)
            GoToTab(FirstTab(), instantly: true);
    }

    public void UpdateFriendsList(IReadOnlyList<UserProfilePublicData> list)
    {
        allFriends = list;
        foreach (var part in new[] { friendList, search.Object, AddFriend.Object })
            part.ShownIf(list.Count > 0);
        noFriends.ShownIf(list.Count == 0);
        Filter();
    }

    /// <param name="list">Received and sent requests. The tab's badge counts only the received ones.</param>
    public void UpdateFriendRequestList(IReadOnlyList<FriendInviteData> list)
    {
        requests.Show(list.Select(request => new FriendRequest(request, request.ToUser.UserId == me?.UserId)));
        tabs.SetBadge(SocialState.FriendRequests, list.Count(request => request.FromUser.UserId != me?.UserId));
    }

    public void UpdateRoomInviteInboxList(IReadOnlyList<RoomInviteData> list)
    {
        invitations.Show(list);
        tabs.SetBadge(SocialState.Games, list.Count(invite => invite.FromUser.UserId != me?.UserId));
    }

    /// <summary>Opens a tab. <see cref="SocialState.None"/> keeps the present one.</summary>
    public void GoToTab(SocialState tab, bool instantly = false)
    {
        tabs.Select(tab, instantly);
        ShowArea();
    }

    /// <summary>A user without friends can type the id of the first one at once.</summary>
    public void BeginTyping()
    {
        if (noFriends.Active && tabs.Selected == SocialState.Friends)
            invitePanel.BeginTyping();
    }

    protected override SceneObject BuildPage()
    {
        tabs.Picked.Chosen += tab => GoToTab(tab);
        search.Changed += _ => Filter();
        clearSearch.Clicked += () => search.Text = "";
        return Column(spacing: 20).With(
            new SceneObject("bar") { Size = new(1, ButtonHeight) }.GrowWidth().With(
                Row(spacing: 4).At(Align.Left).With(search, clearSearch), tabs.Centred(), AddFriend.At(Align.Right)),
            Row(spacing: 24, align: Align.Upper).GrowWidth().GrowHeight().With(
                friendList.With(noMatch, friends.GrowWidth().GrowHeight()),
                noFriends.With(invitePanel, sharePanel),
                side.With(requests.GrowWidth().GrowHeight(), invitations.GrowWidth().GrowHeight())));
    }

    /// <summary>Invitations and requests come before the friends, because other users wait for the answer.</summary>
    private SocialState FirstTab() =>
        invitations.Count > 0 ? SocialState.Games
        : requests.Count > 0 ? SocialState.FriendRequests
        : SocialState.Friends;

    /// <summary>The friends are always in sight. Their own tab gives them the whole width, and each other tab opens a list beside them.</summary>
    private void ShowArea()
    {
        if (!tabs.HasSelection)
            return;
        side.ShownIf(tabs.Selected != SocialState.Friends);
        requests.ShownIf(tabs.Selected == SocialState.FriendRequests);
        invitations.ShownIf(tabs.Selected == SocialState.Games);
        friends.Columns = side.Active ? 2 : 3;
    }

    /// <summary>Shows the friends whose names contain the searched text.</summary>
    private void Filter()
    {
        var wanted = search.Text.Trim();
        friends.Show(allFriends.Where(friend => friend.DisplayName?.Contains(wanted, StringComparison.OrdinalIgnoreCase) != false));
        clearSearch.ShownIf(search.Text.Length > 0 && allFriends.Count > 0);
        noMatch.ShownIf(friends.Count == 0);
    }
}
