using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.App.Reports;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>The invitations into private rooms that the user has got, and those that the user has sent.</summary>
public sealed class RoomInviteManager
{
    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly RefreshedList<RoomInviteData> inbox, outbox;
    private readonly Poller polling;

    /// <summary>The tokens of the invitations that the user knows.</summary>
    private readonly HashSet<string?> told = [];

    /// <param name="backend">Stores the invitations.</param>
    /// <param name="users">Knows the signed-in user.</param>
    /// <param name="isInRoom">Whether the user sits in a room. Then invitations from others aren't read at intervals.</param>
    public RoomInviteManager(ApiClient backend, UserManager users, Func<bool> isInRoom)
    {
        (this.backend, this.users) = (backend, users);
        inbox = new(users, "room invite inbox", async userId =>
            (await backend.Call(UserApi.GetUserRoomInvitesInbox.With(userId))).Invite!.Select(DtoExtensions.Convert));
        outbox = new(users, "room invite outbox", async userId =>
            (await backend.Call(UserApi.GetUserRoomInvitesOutbox.With(userId))).Invite!.Select(DtoExtensions.Convert));
        inbox.OnUpdated += () => told.IntersectWith(inbox.Items.Select(invite => invite.AccessToken));
        polling = new(AppConstants.CHECK_FOR_GAME_INVITES_DELAY, async _ =>
        {
            if (!isInRoom())
                await UpdateRoomInviteInbox();
            if (CheckOutbox)
                await UpdateRoomInviteOutbox();
        });
        EventController.NewRoomInvites += ReadInbox;
        EventController.RoomInviteCancelled += ReadInbox;
        EventController.RoomInviteDeclined += ReadOutbox;
        EventController.RefreshRoomInviteOutBox += ReadOutbox;
    }

    public event Action OnInviteInboxUpdated { add => inbox.OnUpdated += value; remove => inbox.OnUpdated -= value; }

    public event Action OnInviteOutboxUpdated { add => outbox.OnUpdated += value; remove => outbox.OnUpdated -= value; }

    /// <summary>Whether the outbox is read at intervals, too. Only a host needs it.</summary>
    public bool CheckOutbox { get; set; }

    public IReadOnlyList<RoomInviteData> RoomInviteInbox => inbox.Items;

    public IReadOnlyList<RoomInviteData> RoomInviteOutbox => outbox.Items;

    /// <summary>The oldest invitation of which the user hasn't been told. Null if there is none.</summary>
    public RoomInviteData? FindNews() => RoomInviteInbox.FirstOrDefault(invite => !told.Contains(invite.AccessToken));

    public void MarkAsTold(IEnumerable<RoomInviteData> invites) => told.UnionWith(invites.Select(invite => invite.AccessToken));

    /// <summary>Starts to read the invitations.</summary>
    public void Initialize(AppServices app)
    {
        app.AppResumed -= ReadBoth;
        app.AppResumed += ReadBoth;
        Refresh();
    }

    /// <summary>Reads the invitations now, at intervals, and when the backend tells of a change, until <see cref="CleanUp"/>.</summary>
    public void Refresh() => polling.Start();

    /// <summary>A failure is reported, and is the result.</summary>
    public Task<Exception?> UpdateRoomInviteInbox() => inbox.Update();

    /// <inheritdoc cref="UpdateRoomInviteInbox"/>
    public Task<Exception?> UpdateRoomInviteOutbox() => outbox.Update();

    public RoomInviteData? GetFromRoomInviteOutbox(long userId, long roomId) =>
        RoomInviteOutbox.FirstOrDefault(invite => invite.ToUser.UserId == userId && invite.Room.RoomId == roomId);

    /// <inheritdoc cref="UpdateRoomInviteInbox"/>
    public Task<Exception?> DeclineRoomInvite(RoomInviteData invite) => AppManager.Try(async () =>
    {
        var room = invite.Room.RoomId;
        await backend.Call(UserApi.DeclineUserRoomInvite(room, users.UserProfile!.UserId));
        inbox.Change(invites => invites.RemoveAll(other => other.Room.RoomId == room));
    });

    public void StopUpdateRoomInvites() => polling.Stop();

    public void CleanUp()
    {
        Log.Info("[RoomInviteManager] Cleanup");
        StopUpdateRoomInvites();
    }

    private void ReadInbox()
    {
        if (polling.IsRunning)
            inbox.HearNews();
    }

    private void ReadOutbox()
    {
        if (polling.IsRunning)
            outbox.HearNews();
    }

    private void ReadBoth(UserProfileData? user)
    {
        UpdateRoomInviteInbox().Forget();
        UpdateRoomInviteOutbox().Forget();
    }
}
