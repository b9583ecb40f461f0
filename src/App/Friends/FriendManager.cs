using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Friends;

/// <summary>The user's friends, and the friend requests between users. A failure that is a result has been reported.</summary>
public sealed class FriendManager
{
    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly RefreshedList<UserProfilePublicData> friends;
    private readonly RefreshedList<FriendInviteData> requests;
    private readonly Poller friendPolling, requestPolling;

    /// <param name="backend">Stores the friends and the requests.</param>
    /// <param name="users">Knows the signed-in user, whose friends these are.</param>
    /// <param name="isInRoom">Whether the user sits in a room. Then friends and requests aren't read at intervals.</param>
    public FriendManager(ApiClient backend, UserManager users, Func<bool> isInRoom)
    {
        (this.backend, this.users) = (backend, users);
        friends = new(users, "friend list", async userId =>
            (await backend.Call(UserApi.GetFriends.With(userId))).Select(DtoExtensions.Convert));
        requests = new(users, "friend invite inbox and outbox", async userId =>
        {
            var received = await backend.Call(UserApi.GetFriendRequestsInbox.With(userId));
            var sent = await backend.Call(UserApi.GetFriendRequestsOutbox.With(userId));
            return received.Invites!.Concat(sent.Invites!).Select(DtoExtensions.Convert);
        });
        requests.OnUpdated += NoticeParting;
        friendPolling = Poll(friends, AppConstants.UPDATE_FRIEND_LIST_DELAY);
        requestPolling = Poll(requests, AppConstants.UPDATE_FRIEND_REQUESTS_DELAY);
        EventController.NewFriendInvites += ReadRequests;
        EventController.FriendInviteDeclined += ReadRequests;
        EventController.FriendInviteCancelled += ReadRequests;
        EventController.RefreshFriendInviteOutbox += ReadRequests;
        EventController.FriendInviteAccepted += ReadAll;

        Poller Poll<T>(RefreshedList<T> list, int delay) => new(delay, _ => isInRoom() ? Task.CompletedTask : list.Update());
    }

    public event Action OnRequestsUpdated { add => requests.OnUpdated += value; remove => requests.OnUpdated -= value; }

    public event Action OnFriendsListUpdated { add => friends.OnUpdated += value; remove => friends.OnUpdated -= value; }

    public IReadOnlyList<UserProfilePublicData> FriendList => friends.Items;

    /// <summary>The requests that the user has got, then those that the user has sent.</summary>
    public IReadOnlyList<FriendInviteData> FriendInviteList => requests.Items;

    /// <summary>The requests that wait for the user's answer.</summary>
    public IReadOnlyList<FriendInviteData> FriendInviteInbox =>
        [.. FriendInviteList.Where(invite => invite.ToUser.UserId == users.UserProfile?.UserId)];

    /// <summary>Starts to read the friend requests at intervals.</summary>
    public void Initialize(AppServices app)
    {
        app.AppResumed -= ReadRequests;
        app.AppResumed += ReadRequests;
        Refresh();
    }

    /// <summary>Reads the friend requests at intervals, and what the backend's events tell of, until <see cref="CleanUp"/>.</summary>
    public void Refresh()
    {
        if (!requestPolling.IsRunning)
            requestPolling.Start();
    }

    /// <summary>Reads the friends, and if that worked, the friend requests.</summary>
    public async Task<Exception?> UpdateAll(CancellationToken ct)
    {
        var error = await friends.Update();
        ct.ThrowIfCancellationRequested();
        if (error is not null)
            return error;
        error = await requests.Update();
        ct.ThrowIfCancellationRequested();
        return error;
    }

    /// <summary>Called by screens that show the friends. Further calls do nothing.</summary>
    public void StartUpdatingFriendList()
    {
        if (!friendPolling.IsRunning)
            friendPolling.Start();
    }

    public void StopUpdatingFriendList() => friendPolling.Stop();

    public void CleanUp()
    {
        Log.Info("[FriendManager] Cleanup");
        StopUpdatingFriendList();
        requestPolling.Stop();
    }

    public UserProfilePublicData? GetFriend(string userHash) =>
        FriendList.FirstOrDefault(friend => string.Equals(friend.UserHash, userHash, StringComparison.OrdinalIgnoreCase));

    public bool IsFriend(UserProfilePublicData? user) => FriendList.Any(friend => friend.UserId == user?.UserId);

    public bool IsInFriendsList(string userHash) => GetFriend(userHash.Trim()) is not null;

    /// <summary>Whether the signed-in user could send a friend request to the user with this hash. A guest can't send any.</summary>
    public bool IsNotInFriendsList(string? userHash) =>
        IsValidOtherHash(userHash) && !users.UserProfile!.IsGuest && !IsInFriendsList(userHash!);

    /// <summary>Whether this may be the hash of another user.</summary>
    public bool IsValidOtherHash(string? userHash) =>
        !string.IsNullOrWhiteSpace(userHash) && users.UserProfile is { } user && user.UserHash != userHash;

    /// <summary>Whether the signed-in user has sent a friend request to this one.</summary>
    public bool IsInvitePending(long userId) => FriendInviteList.Any(invite => invite.ToUser.UserId == userId);

    /// <inheritdoc cref="IsInvitePending(long)"/>
    public async Task<bool> IsInvitePending(string userHash) =>
        (await FindOtherUserNotSelf(userHash)).User is { } user && IsInvitePending(user.UserId);

    /// <summary>Finds a user by the hash, with or without "#". If there is no such user, that is no failure.</summary>
    public async Task<(UserProfilePublicData? User, Exception? Error)> FindOtherUser(string? text)
    {
        if (FindUserParamsDTO.For(text ?? "") is not { } search)
            return (null, null);
        UserProfilePublicData? found = null;
        var error = await AppManager.Try(async () => found = (await backend.Call(UserApi.FindUser.With(search)))?.Convert());
        // A friend's link contains a hash and a secret. From now on each request carries both, as proof that the user has the link.
        if (found is not null && search.FreeText!.Contains('-'))
            backend.Configuration.DefaultHeader[Configuration.FriendLinkHeader] = search.FreeText;
        return (found, error);
    }

    public async Task<(UserProfilePublicData? User, Exception? Error)> FindOtherUserNotSelf(string? text)
    {
        var (user, error) = await FindOtherUser(text);
        return (user?.UserId == users.UserProfile?.UserId ? null : user, error);
    }

    public Task<Exception?> InviteFriend(UserProfilePublicData user) => AppManager.Try(() => InviteFriend(user.UserId));

    /// <summary>Sends a friend request. A failure is thrown.</summary>
    public async Task InviteFriend(long friendUserId)
    {
        await backend.Call(UserApi.SendFriendRequest.With(Me(), friendUserId));
        ZORAnalytics.SendFriendRequest();
        await requests.Update();
        // If the other user has sent a request, too, both are friends at once.
        if (!IsInvitePending(friendUserId))
            await friends.Update();
    }

    /// <summary>Withdraws a friend request.</summary>
    public Task<Exception?> CancelFriendInvite(UserProfilePublicData user) => AppManager.Try(async () =>
    {
        await backend.Call(UserApi.CancelFriendRequest.With(Me(), user.UserId));
        ZORAnalytics.CancelFriendRequest();
        await requests.Update();
    });

    public Task<Exception?> RespondFriendRequest(FriendInviteData invite, bool accept) => AppManager.Try(async () =>
    {
        Log.Info($"[FriendManager] Responding to friend invite from '{invite.FromUser.DisplayName}' with '{accept}'");
        await backend.Call(UserApi.RespondFriendRequest.With(Me(), invite.FromUser.UserId, new() { Rsvp = accept }));
        ZORAnalytics.RespondFriendRequest(accept);
        requests.Change(all => all.Remove(invite));
        if (accept)
            await friends.Update();
    });

    public Task<Exception?> RemoveFriend(UserProfilePublicData user) => AppManager.Try(async () =>
    {
        await backend.Call(UserApi.RemoveFriend.With(Me(), user.UserId));
        ZORAnalytics.RemoveFriend();
        friends.Change(all => all.RemoveAll(friend => friend.UserId == user.UserId));
    });

    /// <summary>Makes friends without a request, after one user has followed the other's link. A failure is thrown.</summary>
    public async Task AddFriendImmediate(UserProfilePublicData otherUser, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        await backend.Call(UserApi.AddFriendImmediate.With(Me(), otherUser.UserId));
        await friends.Update();
    }

    private long Me() => users.UserProfile!.UserId;

    /// <summary>A request from a friend means that this friend has ended the friendship, so the friends are read again.</summary>
    private void NoticeParting()
    {
        if (FriendInviteInbox.Any(request => IsFriend(request.FromUser)))
            friends.HearNews();
    }

    private void ReadRequests()
    {
        if (requestPolling.IsRunning)
            requests.HearNews();
    }

    private void ReadRequests(UserProfileData? user) => requests.Update().Forget();

    private void ReadAll()
    {
        if (requestPolling.IsRunning)
            friends.HearNews();
        ReadRequests();
    }
}
