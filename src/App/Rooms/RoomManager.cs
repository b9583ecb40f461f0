using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>
/// Brings the user into a room and out again. It may be a public room, in which the backend
/// finds a seat, a private one of the user, or that of a friend. The methods that enter a
/// room return it. They fail if there is none, and are cancelled if the user leaves before.
/// </summary>
public sealed partial class RoomManager
{
    /// <summary>With this id, a request is about the room that the user is in.</summary>
    private const long AnyRoom = -1;

    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly RoomInviteManager invitations;
    private readonly FriendManager friends;
    private readonly ILiveChat voice;
    private readonly Func<string?> getPushToken;

    /// <summary>The user's stay in a room or a lobby. There is an empty one while the user is in neither.</summary>
    private RoomStay stay;

    /// <summary>The last request that brings the user into a room or out of it.</summary>
    private Task lastMove = Task.CompletedTask;

    /// <summary>Whether the backend may still have the user in a room that the user has left on this device.</summary>
    private bool mustLeave;

    public RoomManager(
        ApiClient backend, UserManager users, RoomInviteManager invitations, FriendManager friends, ILiveChat voice, Func<string?> getPushToken)
    {
        Log.Info("[RoomManager] Create");
        (this.backend, this.users, this.invitations, this.friends) = (backend, users, invitations, friends);
        (this.voice, this.getPushToken) = (voice, getPushToken);
        stay = Begin();
        // If the backend hasn't heard of the sign-out, the user still has a seat there. The next sign-in gives it up.
        users.OnUserChanged += () => SetOut();
        backend.OnAnswered += _ => LeaveAgain();
        EventController.PublicRoomFound += () => stay.TellSeatFound();
        var room = new NewsReader(() => stay.Refresh());
        EventController.RoomOccupancyChanged += room.Hear;
        EventController.UpdateRoomPlayersReady += room.Hear;
    }

    /// <summary>Raised with each new state of the room. After a reading, <see cref="RoomDto"/> still holds the state before.</summary>
    public event Action<RoomData>? OnRoomUpdated;

    /// <summary>Raised when the room can't be read any more, or when an action of the user has failed there.</summary>
    public event Action<Exception>? OnError;

    /// <summary>Null while the user is in no room.</summary>
    public RoomData? RoomDto => stay.Room;

    public bool IsInRoom => RoomDto is not null;

    /// <summary>Waits in the lobby of a game until the backend has found a seat.</summary>
    public async Task<RoomData> JoinPublicRoom(GamesData game)
    {
        var here = SetOut(game);
        await Enter(LobbyApi.JoinLobby.With(game.GameId, new() { DeviceToken = getPushToken() }));
        return await here.Sit(await here.FindSeat());
    }

    /// <summary>Opens a room to which the user can invite friends.</summary>
    public async Task<RoomData> StartPrivateRoom(GamesData game)
    {
        var here = SetOut();
        var room = await Enter(RoomApi.CreateRoom.With(new()
        {
            GameId = game.GameId,
            Type = RoomTypeEnumDTO.Private,
            DeviceToken = getPushToken(),
            NumberOfPlayers = game.PlayersMax,
        }));
        return await here.Sit(room ?? throw new InvalidOperationException("No room returned!"), talks: game.PlayersMax > 1);
    }

    /// <summary>Joins the room of an invitation.</summary>
    public async Task<RoomData> JoinPrivateRoom(RoomInviteData invite)
    {
        var here = SetOut();
        var room = await Enter(RoomApi.JoinRoom.With(
            invite.Room.RoomId, new() { AccessToken = invite.AccessToken, DeviceToken = getPushToken() }));
        if (room is null)
        {
            AppManager.LogErrorAndNotifyServer("RoomManager::JoinPrivateRoom - No room returned!");
            throw new InvalidOperationException("No room returned!");
        }
        await invitations.UpdateRoomInviteInbox();
        return await here.Sit(room, talks: invite.Room.Game.PlayersMax > 1);
    }

    /// <summary>Reads the room now, and at intervals from then on.</summary>
    public void StartUpdatingRoom() => stay.StartUpdating();

    public void StopUpdatingRoom() => stay.StopUpdating();

    /// <summary>Reads the room once. A failure is the result, and <see cref="OnError"/> isn't raised.</summary>
    public Task<Exception?> Update() => AppManager.Try(stay.Read);

    public async Task LeaveLobby()
    {
        if (stay is not { Lobby: { } game, Room: null })
            return;
        EndStay();
        await AppManager.Try(() => InTurn(async () =>
        {
            try
            {
                return await backend.Call(LobbyApi.LeaveLobby.With(game.GameId, new() { DeviceToken = getPushToken() }));
            }
            catch
            {
                mustLeave = true;
                throw;
            }
        }));
    }

    /// <summary>On this device, the user is out at once. If the backend can't be reached, it is told as soon as it answers again.</summary>
    public async Task LeaveRoom()
    {
        if (!users.LoggedIn)
            return;
        EndStay();
        await AppManager.Try(() => InTurn(TellThatUserLeft));
    }

    /// <summary>After a crash, the user still has the seat in a room, where friends would wait. A seat on another device stays.</summary>
    public void GiveUpOldSeat()
    {
        if (users.UserProfile?.RoomId is not null)
            LeaveRoom().Forget();
    }

    /// <summary>Leaves the room or the lobby. The task ends when the backend has answered.</summary>
    public Task CleanUp()
    {
        Log.Info("[RoomManager] Cleanup");
        return Task.WhenAll(LeaveLobby(), LeaveRoom());
    }

    /// <summary>The data with which a device joins the room's match, including the backend's proof that the user has a seat there.</summary>
    public async Task<ClientData> GetClientData(bool isHost, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        var seat = RoomDto is null ? null : (await backend.CallWithHttpInfo(RoomApi.CheckForLobbyRoom)).Data;
        ct.ThrowIfCancellationRequested();
        var room = seat?.Room is { } found && found.RoomId == RoomDto?.RoomId ? found.Convert() : null;
        return OnlineClientDataFactory.Get(room, users.UserProfile?.UserId ?? 0, isHost, friends.IsFriend) with
        {
            SeatProof = seat?.AccessToken ?? "",
        };
    }

    /// <summary>Ends the last stay and begins a new one.</summary>
    private RoomStay SetOut(GamesData? lobby = null)
    {
        mustLeave |= stay.Room is not null || stay.Lobby is not null;
        stay.End();
        return stay = Begin(lobby);
    }

    private void EndStay()
    {
        stay.End();
        stay = Begin();
    }

    private RoomStay Begin(GamesData? lobby = null) =>
        new(backend, users, voice, room => OnRoomUpdated?.Invoke(room), error => OnError?.Invoke(error)) { Lobby = lobby };

    /// <summary>Tells the backend where the user goes. If it doesn't know that the user has left another room, it is told so first.</summary>
    private Task<T?> Enter<T>(IRequest<T> where) => InTurn(async () =>
    {
        if (mustLeave)
            await TellThatUserLeft();
        return (await backend.CallWithHttpInfo(where)).Data;
    });

    private async Task<Nothing> TellThatUserLeft()
    {
        mustLeave = true;
        await backend.Call(RoomApi.LeaveRoom.With(AnyRoom, new() { DeviceToken = getPushToken() }));
        mustLeave = false;
        return default;
    }

    /// <summary>
    /// Called with each answer of the backend. If it still has to learn that the user has left, it is told now, so that the
    /// other players needn't wait. If the user is entering another room, <see cref="Enter"/> does that.
    /// </summary>
    private void LeaveAgain()
    {
        if (mustLeave && !IsInRoom && users.LoggedIn && lastMove.IsCompleted)
            AppManager.Try(() => InTurn(TellThatUserLeft)).Forget();
    }

    /// <summary>
    /// Tells the backend one after another which rooms the user enters and
    /// leaves. In another order, the user could end in a room that was left.
    /// </summary>
    private async Task<T> InTurn<T>(Func<Task<T>> move)
    {
        var (before, end) = (lastMove, new TaskCompletionSource());
        lastMove = end.Task;
        try
        {
            await before;
            return await move();
        }
        finally
        {
            end.SetResult();
        }
    }
}
