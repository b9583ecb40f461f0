using System.Text.RegularExpressions;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Collections;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A visit to the friends page. It ends with the games, or in a room whose invitation the user has accepted.</summary>
/// <param name="header">The header above the page, which closes it.</param>
public sealed partial class SocialFlow(AppPass app, IHeader header)
{
    private const string Messages = "view.friends.friends.message.";

    private FriendsViewData data = null!;

    [GeneratedRegex(@"#(\w+)")]
    private static partial Regex IdInMessage();

    /// <param name="start">Names the tab to begin with.</param>
    /// <param name="ct">Ends the visit.</param>
    public async Task<LandingSubFlowResult> Execute(Link.Social start, CancellationToken ct)
    {
        // The user may be signed out while the page opens, so the profile is read before.
        var me = app.Users.UserProfile!;
        await using var page = await app.Screens.Open(() => new FriendsView(), ct);
        data = new FriendsViewData(me, app.Friends.FriendList, app.Friends.FriendInviteList, app.Invitations.RoomInviteInbox, 0, 0);
        page.SetData(data);
        AddAvatar(app, page, avatar => data = data with { Avatar = avatar }).Forget();
        AddRewards(page, page.Lifetime).Forget();
        try
        {
            app.Friends.OnFriendsListUpdated += ShowFriends;
            app.Friends.OnRequestsUpdated += ShowRequests;
            app.Invitations.OnInviteInboxUpdated += ShowInvitations;
            app.InvitationNotices.IsListInSight = () => page.ShowsInvitations;
            app.Friends.StartUpdatingFriendList();
            page.GoToTab(start.StartTab);
            page.BeginTyping();
            if (start.ShareUserId)
                Share(app.Users);
            return await Visit(page, ct);
        }
        finally
        {
            app.Friends.OnFriendsListUpdated -= ShowFriends;
            app.Friends.OnRequestsUpdated -= ShowRequests;
            app.Invitations.OnInviteInboxUpdated -= ShowInvitations;
            app.InvitationNotices.IsListInSight = () => false;
            app.Friends.StopUpdatingFriendList();
        }

        void ShowFriends() => page.UpdateFriendsList(app.Friends.FriendList);

        void ShowRequests() => page.UpdateFriendRequestList(app.Friends.FriendInviteList);

        void ShowInvitations() => page.UpdateRoomInviteInboxList(app.Invitations.RoomInviteInbox);
    }

    /// <summary>Copies the user's id and link to the clipboard. A desktop has no other way to share them.</summary>
    public static void Share(UserManager user)
    {
        GameLoop.Current.Machine.Clipboard =
            $"{"friends.share_body".LocaliseAndFormat(user.UserProfile?.UserHash)}\n{user.LoggedInUserFriendReferralLink}".TrimEnd();
        ZORAnalytics.ShareUserID();
        Dialog.Toast("view.friends.share.copied".Localise());
        Log.Info("Sharing finished, result: completed");
    }

    /// <summary>Adds one of the user's avatars to the page when it has been loaded. The page doesn't wait for it.</summary>
    /// <param name="page">The page that shows it.</param>
    /// <param name="complete">Answers with the page's data, the avatar included.</param>
    public static async Task AddAvatar(AppPass app, FriendsView page, Func<Artwork, FriendsViewData> complete)
    {
        if (app.Inventory.GetAvatars() is not { Count: > 0 } owned)
            return;
        var avatar = await app.Art.LoadAvatar(owned.GetRandom().InventoryItem!.RemoteContentId!, page.Lifetime);
        page.Lifetime.ThrowIfCancellationRequested();
        page.SetData(complete(avatar));
    }

    /// <summary>Adds the number of rewards for new friends, once the backend answers.</summary>
    private async Task AddRewards(FriendsView page, CancellationToken ct)
    {
        IReadOnlyList<EventGoalProgress> goals;
        while ((goals = await app.Events.TryGetAchievements(ct)).Count == 0)
        {
            // The list of friends is read again and again, and so shows that the backend is back.
            await NextEvent.Raised(heard => app.Friends.OnFriendsListUpdated += heard, heard => app.Friends.OnFriendsListUpdated -= heard, ct);
        }
        var rewards = goals.Where(goal => goal.Goal.EventType == EventTypes.ReferredAFriend).ToList();
        var left = rewards.Count(goal => goal.Progress.State != ProgressionState.Finished);
        page.SetData(data = data with { RewardsLeft = left, RewardsInAll = rewards.Count });
    }

    private async Task<LandingSubFlowResult> Visit(FriendsView page, CancellationToken ct)
    {
        var next = new LandingSubFlowResult(new Link.Games());
        await AsyncFlow.Branch()
            .AddBranch(header.SelectClose)
            .AddBranch(page.AcceptInvite.Select, invite => next = new(Game: new(null, GameRoomType.PrivateClient, invite)))
            .On(page.AddFriend.Select, token => ShowWaysToAddFriends(page, token))
            .On(page.Invite.Select, (asked, token) => Invite(asked.Panel, asked.UserId, token))
            .On(page.Share.Select, (_, _) =>
            {
                Share(app.Users);
                return Task.CompletedTask;
            })
            .On(page.RemoveFriend.Select, async (row, token) =>
            {
                if (await Dialog.Confirm($"{Messages}remove_friend", token, Label.Escape(row.Friend.DisplayName ?? "")))
                    await row.Row.DoAndTell(() => app.Friends.RemoveFriend(row.Friend));
            })
            .On(page.CancelRequest.Select, async (row, token) =>
            {
                if (await Dialog.Confirm($"{Messages}cancel_friend_request", token, Label.Escape(row.Request.ToUser.DisplayName ?? "")))
                    await row.Row.DoAndTell(() => app.Friends.CancelFriendInvite(row.Request.ToUser));
            })
            .On(page.AcceptRequest.Select, (row, _) => row.Row.DoAndTell(() => app.Friends.RespondFriendRequest(row.Request, accept: true)))
            .On(page.DeclineRequest.Select, (row, _) => row.Row.DoAndTell(() => app.Friends.RespondFriendRequest(row.Request, accept: false)))
            .On(page.DeclineInvite.Select, (row, _) => row.Row.DoAndTell(() => app.Invitations.DeclineRoomInvite(row.Invite)))
            .Await(ct);
        return next;
    }

    /// <summary>Opens the two panels that a user without friends sees on the page itself.</summary>
    private async Task ShowWaysToAddFriends(FriendsView page, CancellationToken ct)
    {
        var invite = FriendsViewInvitePanel.Make(page.Invite);
        invite.SetData(data.Avatar);
        var share = FriendsViewSharePanel.Make(page.Share);
        share.SetData(data.Me, data.RewardsLeft, data.RewardsInAll);
        await using var ways = await app.Screens.Open(() => new AddFriendView(invite, share), ct);
        await ways.SelectGone(ct);
    }

    /// <param name="panel">The panel with the field.</param>
    /// <param name="typed">An id, a friend's link, or the whole message that has one of them in it.</param>
    /// <param name="ct">Ends with the page.</param>
    private async Task Invite(FriendsViewInvitePanel panel, string typed, CancellationToken ct)
    {
        if (Link.ReadFromOutside(typed) is Link.Referral link)
        {
            panel.Clear();
            if (await new FriendReferralFlow(app).Execute(link, ct) is not null)
                Share(app.Users);
            return;
        }
        var userId = IdInMessage().Match(typed) is { Success: true } found ? found.Groups[1].Value : typed;
        if (userId.Length == 0)
            return;
        var outcome = InviteOutcome.Failed;
        if (!await panel.DoAndTell(Ask))
            return;
        if (outcome == InviteOutcome.Sent)
        {
            await panel.ShowRequestSent(userId);
            return;
        }
        await outcome.Tell(ct);

        async Task<Exception?> Ask()
        {
            (outcome, var error) = await app.Friends.Invite(userId);
            return error;
        }
    }
}
