using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>
/// Brings the user into a room and out of it again: a public one, in which the backend finds a seat, one of the user's own, or one that a
/// friend has opened. As long as the user is there, the room is read anew every five seconds, and whenever the backend tells of a change.
/// What fails is told by <see cref="OnError"/>; the tasks only tell when it is over.
/// </summary>
public sealed partial class RoomManager
{
    /// <summary>Stands for whichever room the user is in.</summary>
    private const long AnyRoom = -1;

    /// <summary>A connection that is back by then hasn't cost anybody their seat.</summary>
    private const int MissesToEnd = 3;

    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly RoomInviteManager invitations;
    private readonly FriendManager friends;
    private readonly ILiveChat voice;
    private readonly Func<string?> getPushToken;
    private readonly AnswerOrder readings = new(), changes = new();

    /// <summary>Asks for a seat, and later for the room. It does one thing at a time.</summary>
    private Poller? polling;

    /// <summary>Cancelled as soon as the user goes elsewhere: an answer that comes later is about a place that was left.</summary>
    private CancellationTokenSource stay = new();

    /// <summary>The last of the user's ways in and out that the backend was told of.</summary>
    private Task lastMove = Task.CompletedTask;

    /// <summary>Whether the backend may still have the user in a room that was left here.</summary>
    private bool mustLeave;

    /// <summary>How often in a row the room couldn't be read for want of a connection.</summary>
    private int misses;

    /// <summary>The match in whose channel the user talks. A room that throws somebody out has a new one.</summary>
    private Guid? talksIn;

    /// <summary>Whose lobby the user waits in.</summary>
    private GamesData? gameDto;

    public RoomManager(
        ApiClient backend, UserManager users, RoomInviteManager invitations, FriendManager friends, ILiveChat voice, Func<string?> getPushToken)
    {
        Log.Info("[RoomManager] Create");
        (this.backend, this.users, this.invitations, this.friends) = (backend, users, invitations, friends);
        (this.voice, this.getPushToken) = (voice, getPushToken);
        OnError += _ => EndTalk();
        users.OnUserChanged += ForgetRoom;
        backend.OnAnswered += LeaveAgain;
        EventController.PublicRoomFound += () => FindSeat().Forget();
        EventController.RoomOccupancyChanged += () => Refresh(stay.Token).Forget();
        EventController.UpdateRoomPlayersReady += () => Refresh(stay.Token).Forget();
    }

    /// <summary>Raised with each new record of the room. When it was read anew, <see cref="RoomDto"/> still holds the one before.</summary>
    public event Action<RoomData>? OnRoomUpdated;

    public event Action<Exception>? OnError;

    /// <summary>Null while the user is in no room.</summary>
    public RoomData? RoomDto { get; private set; }

    public bool IsInRoom => RoomDto is not null;

    /// <summary>Waits in the lobby of a game until the backend has found a seat.</summary>
    public Task JoinPublicRoom(GamesData game)
    {
        var here = SetOut();
        gameDto = game;
        return Try(here, async () =>
        {
            await Enter(LobbyApi.JoinLobby.With(game.GameId, new() { DeviceToken = getPushToken() }));
            if (!here.IsCancellationRequested && !IsInRoom)
                Poll(AppConstants.CHECK_FOR_LOBBY_ROOM_DELAY, CheckLobby);
        });
    }

    /// <summary>Opens a room to which the user can invite friends. The result is what went wrong.</summary>
    public async Task<Exception?> StartPrivateRoom(GamesData game)
    {
        var here = SetOut();
        RoomDTO? room = null;
        var error = await Try(here, async () =>
        {
            room = await Enter(RoomApi.CreateRoom.With(new()
            {
                GameId = game.GameId,
                Type = RoomTypeEnumDTO.Private,
                DeviceToken = getPushToken(),
                NumberOfPlayers = game.PlayersMax,
            }));
            await Settle(here, room, game);
        });
        return error
            ?? (room is null ? new InvalidOperationException("No room returned!")
            : here.IsCancellationRequested ? new OperationCanceledException(here)
            : null);
    }

    /// <summary>Goes where the user was invited to.</summary>
    public Task JoinPrivateRoom(RoomInviteData invite)
    {
        var here = SetOut();
        return Try(here, async () =>
        {
            var room = await Enter(RoomApi.JoinRoom.With(
                invite.Room.RoomId, new() { AccessToken = invite.AccessToken, DeviceToken = getPushToken() }));
            if (room is null)
                Miss(here, "RoomManager::JoinPrivateRoom - No room returned!", "No room returned!");
            else
                await Settle(here, room, invite.Room.Game, invitations.UpdateRoomInviteInbox);
        });
    }

    /// <summary>Reads the room, and goes on with that.</summary>
    public void StartUpdatingRoom()
    {
        misses = 0;
        if (IsInRoom)
            Poll(AppConstants.UPDATE_ROOM_DELAY, RefreshPatiently);
    }

    public void StopUpdatingRoom() => polling?.Stop();

    /// <summary>Reads the room once. The result is what went wrong, of which nobody else is told.</summary>
    public Task<Exception?> Update() => AppManager.Try(() => ReadRoom(stay.Token));

    public async Task LeaveLobby()
    {
        if (gameDto is not { } game)
            return;
        gameDto = null;
        if (!IsInRoom)
            EndStay();
        await AppManager.Try(() => InTurn(async () =>
        {
            try
            {
                return await backend.Call(LobbyApi.LeaveLobby.With(game.GameId, new() { DeviceToken = getPushToken() }));
            }
            catch
            {
                mustLeave |= !IsInRoom;
                throw;
            }
        }));
    }

    /// <summary>For this device the user is out at once. If the backend can't be told, it is as soon as it can be reached again.</summary>
    public async Task LeaveRoom()
    {
        if (!users.LoggedIn)
            return;
        ForgetRoom();
        await AppManager.Try(() => InTurn(TellThatUserLeft));
    }

    /// <summary>Leaves whatever the user is in or waits for. The task ends when the backend knows.</summary>
    public Task CleanUp()
    {
        Log.Info("[RoomManager] Cleanup");
        StopUpdatingRoom();
        return Task.WhenAll(LeaveLobby(), LeaveRoom());
    }

    /// <summary>What a device needs to join the match of the room now, with the backend's proof that the user has a seat there.</summary>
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

    /// <summary>Whoever goes to a new place has left the last one.</summary>
    private CancellationToken SetOut()
    {
        mustLeave |= IsInRoom;
        ForgetRoom();
        return stay.Token;
    }

    /// <summary>Ends whatever was under way for the place that the user leaves.</summary>
    private void EndStay()
    {
        polling?.Stop();
        stay.Cancel();
        stay = new CancellationTokenSource();
    }

    private void ForgetRoom()
    {
        EndStay();
        if (!IsInRoom)
            return;
        RoomDto = null;
        EndTalk();
    }

    private void EndTalk()
    {
        voice.LeaveChannel();
        voice.Unload();
    }

    /// <summary>Tells the backend where the user goes. Whatever it doesn't know of yet comes first.</summary>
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
    /// The backend can be reached, so the others need not wait any longer for whoever has left. A move that is under way sees to that
    /// itself, before the user enters another room.
    /// </summary>
    private void LeaveAgain()
    {
        if (mustLeave && !IsInRoom && users.LoggedIn && lastMove.IsCompleted)
            AppManager.Try(() => InTurn(TellThatUserLeft)).Forget();
    }

    /// <summary>The backend hears of each move after the one before: whoever comes and goes at once must not be there in the end.</summary>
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

    private async Task Settle(CancellationToken here, RoomDTO? room, GamesData game, Func<Task>? then = null)
    {
        if (room is null || here.IsCancellationRequested)
            return;
        RoomDto = room.Convert();
        await (then?.Invoke() ?? Task.CompletedTask);
        if (game.PlayersMax > 1)
            await JoinLiveChatRoom(here);
        if (!here.IsCancellationRequested)
            StartUpdatingRoom();
    }

    /// <summary>A room is as good without voices.</summary>
    private Task JoinLiveChatRoom(CancellationToken here) => AppManager.Try(async () =>
    {
        talksIn = RoomDto?.MatchMatchId;
        var channel = (await backend.CallWithHttpInfo(LiveApi.JoinStreamingChannel)).Data;
        if (channel is null)
            AppManager.LogErrorAndNotifyServer("RoomManager::JoinLiveChatRoom - No room channel data returned");
        else if (channel.StreamingStartState != LiveStreamStartStateEnumDTO.Nostreaming && !here.IsCancellationRequested)
        {
            voice.Load(channel.AppId ?? "");
            voice.JoinChannel(channel);
        }
    });

    /// <summary>Does something again and again until it fails.</summary>
    private void Poll(int delay, Func<CancellationToken, Task<Exception?>> step)
    {
        polling?.Stop();
        polling = new Poller(delay, async ct =>
        {
            if (await step(ct) is not null && !ct.IsCancellationRequested)
                polling!.Stop();
        });
        polling.Start();
    }

    private Task<Exception?> CheckLobby(CancellationToken ct) => Try(ct, async () =>
    {
        if (await AskForSeat() is { } room && !ct.IsCancellationRequested)
        {
            gameDto = null;
            Sit(room);
        }
    });

    /// <summary>The backend has said that there is a seat.</summary>
    private Task FindSeat()
    {
        // The news may come late, or be for the same user on another device.
        if (gameDto is null || IsInRoom)
            return Task.CompletedTask;
        var here = stay.Token;
        return Try(here, async () =>
        {
            var room = await InTurn(AskForSeat);
            // The lobby may have been asked at the same time.
            if (here.IsCancellationRequested || IsInRoom)
                return;
            if (room is null)
            {
                Miss(
                    here,
                    "[RoomManager] Received ePublicRoomFound event, but CheckForLobbyRoom returned no room!",
                    "Endpoint CheckForLobbyRoom returned no room");
            }
            else
                Sit(room);
        });
    }

    private async Task<RoomDTO?> AskForSeat() => (await backend.CallWithHttpInfo(RoomApi.CheckForLobbyRoom)).Data?.Room;

    private void Sit(RoomDTO room)
    {
        RoomDto = room.Convert();
        StartUpdatingRoom();
    }

    /// <summary>An event says that there is news. Without a connection they come with the next turn.</summary>
    private async Task Refresh(CancellationToken ct)
    {
        if (await AppManager.Try(() => ReadRoom(ct)) is { } error and not HttpRequestException && !ct.IsCancellationRequested)
            OnError?.Invoke(error);
    }

    private async Task<Exception?> RefreshPatiently(CancellationToken ct)
    {
        var error = await AppManager.Try(() => ReadRoom(ct));
        misses = error is HttpRequestException ? misses + 1 : 0;
        if (error is null || misses is > 0 and < MissesToEnd || ct.IsCancellationRequested)
            return null;
        OnError?.Invoke(error);
        return error;
    }

    private async Task ReadRoom(CancellationToken ct)
    {
        if (RoomDto is not { } room)
            return;
        var here = stay.Token;
        var question = readings.Ask();
        var read = (await backend.Call(RoomApi.GetRoom.With(room.RoomId))).Convert();
        if (ct.IsCancellationRequested)
            return;
        if (readings.HasChangedSince(question))
        {
            await ReadRoom(ct);
            return;
        }
        if (!readings.IsNews(question))
            return;
        OnRoomUpdated?.Invoke(read);
        // Whoever heard of it may have left, or changed something and read the room anew.
        if (here.IsCancellationRequested || !readings.IsNews(question))
            return;
        RoomDto = read;
        if (read.MatchMatchId != talksIn && voice.ServerAllowedVoice && read.Players.Joined.Any(player => player.UserId == users.UserProfile?.UserId))
            await ChangeChannel(here);
    }

    /// <summary>Somebody was thrown out, and would hear the others on where they talked so far.</summary>
    private async Task ChangeChannel(CancellationToken here)
    {
        var isHeard = !voice.HasUserMutedAudioSelf(unchecked((uint)users.UserProfile!.UserId));
        var unheard = RoomDto!.Players.Joined.Select(player => unchecked((uint)player.UserId)).Where(voice.IsUserMutedAudioByMe).ToList();
        voice.LeaveChannel();
        await JoinLiveChatRoom(here);
        unheard.ForEach(user => voice.MuteAudio(user, true));
        if (isHeard && voice.ServerAllowedVoice)
            voice.MuteAudio(false);
    }

    /// <summary>Does something and tells of its failure, unless nobody waits for it any more.</summary>
    private async Task<Exception?> Try(CancellationToken ct, Func<Task> work)
    {
        var error = await AppManager.Try(work);
        if (error is not null && !ct.IsCancellationRequested)
            OnError?.Invoke(error);
        return error;
    }

    private void Miss(CancellationToken here, string report, string message)
    {
        AppManager.LogErrorAndNotifyServer(report);
        if (!here.IsCancellationRequested)
            OnError?.Invoke(new InvalidOperationException(message));
    }
}
