using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>
/// One stay of the user: the wait for a seat, the room, which is read every five seconds and whenever the backend tells of a change, and the
/// talk there. All of it ends when the user leaves; an answer that comes later changes nothing.
/// </summary>
/// <param name="backend">Keeps the room.</param>
/// <param name="users">Who stays there.</param>
/// <param name="voice">Where friends talk.</param>
/// <param name="tell">Gets each new record of the room.</param>
/// <param name="fail">Gets what goes wrong during the stay.</param>
internal sealed class RoomStay(ApiClient backend, UserManager users, ILiveChat voice, Action<RoomData> tell, Action<Exception> fail)
{
    public const string NoRoom = "There is no room right now!";

    /// <summary>A connection that is back by then hasn't cost anybody their seat.</summary>
    private const int MissesToEnd = 3;

    private readonly CancellationTokenSource end = new();
    private readonly AnswerOrder readings = new(), changes = new();
    private Signal seatFound = new();
    private Poller? polling;

    /// <summary>How often in a row the room couldn't be read for want of a connection.</summary>
    private int misses;

    /// <summary>The match in whose channel the user talks. A room that throws somebody out has a new one.</summary>
    private Guid? talksIn;

    /// <summary>In whose lobby the user waits for a seat.</summary>
    public GamesData? Lobby { get; init; }

    /// <summary>Null until the user has a seat, and after the stay.</summary>
    public RoomData? Room { get; private set; }

    public void End()
    {
        end.Cancel();
        voice.OnRequestToken -= TalkOn;
        StopUpdating();
        if (Room is null)
            return;
        Room = null;
        EndTalk();
    }

    /// <summary>Asks for a seat every five seconds, and at once when the backend says that there is one.</summary>
    public async Task<RoomDTO> FindSeat()
    {
        while (true)
        {
            end.Token.ThrowIfCancellationRequested();
            var isFound = seatFound.IsSet;
            seatFound = new Signal();
            if ((await backend.CallWithHttpInfo(RoomApi.CheckForLobbyRoom)).Data?.Room is { } room)
                return room;
            if (isFound)
            {
                AppManager.LogErrorAndNotifyServer("[RoomManager] Received ePublicRoomFound event, but CheckForLobbyRoom returned no room!");
                throw new InvalidOperationException("Endpoint CheckForLobbyRoom returned no room");
            }
            await AsyncFlow.Branch()
                .AddBranch(seatFound.Wait)
                .AddBranch(ct => Clock.Delay(AppConstants.CHECK_FOR_LOBBY_ROOM_DELAY / 1000.0, ct))
                .Await(end.Token);
        }
    }

    public void TellSeatFound() => seatFound.Set();

    /// <summary>The user has a seat.</summary>
    /// <exception cref="OperationCanceledException">They have left meanwhile.</exception>
    public async Task<RoomData> Sit(RoomDTO room, bool talks = false)
    {
        end.Token.ThrowIfCancellationRequested();
        Room = room.Convert();
        if (talks)
        {
            voice.OnRequestToken += TalkOn;
            await Talk(isFirst: true);
        }
        end.Token.ThrowIfCancellationRequested();
        StartUpdating();
        return Room;
    }

    public void StartUpdating()
    {
        StopUpdating();
        misses = 0;
        if (Room is null)
            return;
        polling = new Poller(AppConstants.UPDATE_ROOM_DELAY, ReadPatiently);
        polling.Start();
    }

    public void StopUpdating() => polling?.Stop();

    public Task Read() => Read(end.Token);

    /// <summary>An event says that there is news. Without a connection they come with the next turn.</summary>
    public async Task Refresh()
    {
        if (await AppManager.Try(Read) is { } error and not HttpRequestException)
            Fail(error);
    }

    /// <summary>For what the backend answers with a word at most.</summary>
    public Task Act(Func<long, IRequest<Nothing>> action, Func<Task>? then = null) => Try(async () =>
    {
        await backend.Call(action(Room?.RoomId ?? throw new InvalidOperationException(NoRoom)));
        readings.Change();
        await (then?.Invoke() ?? Task.CompletedTask);
    });

    /// <summary>For changes that the backend answers with the new room. Without a room there is nothing to change.</summary>
    public Task Change(Func<long, IRequest<RoomDTO>> change) => Try(async () =>
    {
        if (Room is not { } room)
            return;
        var question = changes.Ask();
        var changed = (await backend.Call(change(room.RoomId))).Convert();
        if (end.IsCancellationRequested || !changes.IsNews(question))
            return;
        readings.Change();
        Room = changed;
        tell(changed);
    });

    private async Task ReadPatiently(CancellationToken ct)
    {
        var error = await AppManager.Try(() => Read(ct));
        misses = error is HttpRequestException ? misses + 1 : 0;
        if (error is null || misses is > 0 and < MissesToEnd || ct.IsCancellationRequested)
            return;
        StopUpdating();
        Fail(error);
    }

    private async Task Read(CancellationToken ct)
    {
        if (Room is not { } room)
            return;
        var question = readings.Ask();
        var read = (await backend.Call(RoomApi.GetRoom.With(room.RoomId))).Convert();
        if (ct.IsCancellationRequested)
            return;
        if (readings.HasChangedSince(question))
        {
            await Read(ct);
            return;
        }
        if (!readings.IsNews(question))
            return;
        tell(read);
        // Whoever heard of it may have left, or changed something and read the room anew.
        if (end.IsCancellationRequested || !readings.IsNews(question))
            return;
        Room = read;
        // Somebody was thrown out, and would hear the others on where they talked so far.
        if (read.MatchMatchId != talksIn && voice.IsInChannel && read.Players.Joined.Any(player => player.UserId == users.UserProfile?.UserId))
            await Talk(isFirst: false);
    }

    private async Task Try(Func<Task> work)
    {
        if (await AppManager.Try(work) is { } error)
            Fail(error);
    }

    /// <summary>Nobody talks in a room that has failed.</summary>
    private void Fail(Exception error)
    {
        if (end.IsCancellationRequested)
            return;
        EndTalk();
        fail(error);
    }

    private void TalkOn() => Talk(isFirst: false).Forget();

    /// <summary>Asks the backend where the friends in this room talk, and for a token. A room is as good without voices.</summary>
    private Task Talk(bool isFirst) => AppManager.Try(async () =>
    {
        var channel = (await backend.CallWithHttpInfo(LiveApi.JoinStreamingChannel)).Data;
        if (channel is null)
            AppManager.LogErrorAndNotifyServer("RoomManager::JoinLiveChatRoom - No room channel data returned");
        // The talk may have ended meanwhile.
        if (channel is null || end.IsCancellationRequested || !(isFirst || voice.IsInChannel))
            return;
        if (channel.StreamingStartState != LiveStreamStartStateEnumDTO.Nostreaming)
        {
            // Whoever sits in another room by now, at another device, talks there.
            if (channel.ChannelName != $"{Room!.MatchMatchId}")
                return;
            talksIn = Room.MatchMatchId;
            voice.Load(channel.AppId ?? "");
        }
        else if (isFirst)
            return;
        voice.JoinChannel(channel);
        // The host has let strangers in. There will be no token any more, so the app stops asking for one.
        if (Room is { IsPrivateGame: false })
            EndTalk();
    });

    private void EndTalk()
    {
        voice.LeaveChannel();
        voice.Unload();
    }
}
