using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>
/// One stay of the user: the wait for a seat, then the room with its voices. The room is read every five seconds, and when
/// the backend reports a change. When the user leaves, everything ends, and later answers are ignored.
/// </summary>
/// <param name="backend">Stores the room.</param>
/// <param name="users">Knows the signed-in user.</param>
/// <param name="voice">Connects the voices of friends.</param>
/// <param name="tell">Called with each new state of the room.</param>
/// <param name="fail">Called with each failure during the stay.</param>
internal sealed class RoomStay(ApiClient backend, UserManager users, ILiveChat voice, Action<RoomData> tell, Action<Exception> fail)
{
    public const string NoRoom = "There is no room right now!";

    /// <summary>
    /// So many readings in a row have to fail before the stay does. After
    /// a shorter break in the connection, the user still has the seat.
    /// </summary>
    private const int MissesToEnd = 3;

    private readonly CancellationTokenSource end = new();
    private readonly AnswerOrder readings = new(), changes = new();
    private Signal seatFound = new();
    private Poller? polling;

    /// <summary>How many readings in a row have failed because there was no connection.</summary>
    private int misses;

    /// <summary>The match in whose voice channel the user is. When a player is thrown out, the room gets a new match.</summary>
    private Guid? talksIn;

    /// <summary>The game in whose lobby the user waits for a seat.</summary>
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

    /// <summary>Asks for a seat every five seconds, and at once when the backend reports one.</summary>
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

    /// <summary>Takes the seat that the backend has found.</summary>
    /// <exception cref="OperationCanceledException">The user has left meanwhile.</exception>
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

    /// <summary>Reads the room after an event. If there is no connection, the next regular reading brings the change.</summary>
    public Task Refresh() => Try(Read, canWait: true);

    /// <summary>Sends a request about the room whose answer doesn't contain the room.</summary>
    /// <param name="action">The request for the room with this id.</param>
    /// <param name="then">Reads what the request has changed.</param>
    /// <param name="canWait">Whether the stay goes on if there is no connection.</param>
    public Task Act(Func<long, IRequest<Nothing>> action, Func<Task> then, bool canWait = false) => Try(
        async () =>
        {
            await backend.Call(action(Room?.RoomId ?? throw new InvalidOperationException(NoRoom)));
            readings.Change();
            await then();
        },
        canWait);

    /// <summary>Sends a request about the room whose answer is the changed room. While the user is in no room, nothing happens.</summary>
    public Task Change(Func<long, IRequest<RoomDTO>> change) => Try(() => Ask(change));

    /// <summary>The same as <see cref="Change"/>, but a failure is thrown, and the stay goes on.</summary>
    public async Task Ask(Func<long, IRequest<RoomDTO>> change)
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
    }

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
        // A listener may have left the room, or changed it and read it again.
        if (end.IsCancellationRequested || !readings.IsNews(question))
            return;
        Room = read;
        // A player was thrown out, who could still hear the others in the last match's channel, so they change to the new one.
        if (read.MatchMatchId != talksIn && voice.IsInChannel && read.Players.Joined.Any(player => player.UserId == users.UserProfile?.UserId))
            await Talk(isFirst: false);
    }

    private async Task Try(Func<Task> work, bool canWait = false)
    {
        if (await AppManager.Try(work) is { } error && !(canWait && error is HttpRequestException))
            Fail(error);
    }

    /// <summary>Ends the voices, and reports the failure.</summary>
    private void Fail(Exception error)
    {
        if (end.IsCancellationRequested)
            return;
        EndTalk();
        fail(error);
    }

    private void TalkOn() => Talk(isFirst: false).Forget();

    /// <summary>Asks the backend for the room's voice channel, with a token. If that fails, the room goes on without voices.</summary>
    private Task Talk(bool isFirst) => AppManager.Try(async () =>
    {
        RoomChannelDTO? channel;
        try
        {
            channel = (await backend.CallWithHttpInfo(LiveApi.JoinStreamingChannel)).Data;
        }
        catch (ApiException error) when (error.Error == "NOT_IN_ROOM")
        {
            // The backend has taken the user out of the room. Until the app notices, there is nobody to talk to.
            if (!end.IsCancellationRequested)
                EndTalk();
            return;
        }
        if (channel is null)
            AppManager.LogErrorAndNotifyServer("RoomManager::JoinLiveChatRoom - No room channel data returned");
        // The user may have left the room or the channel meanwhile.
        if (channel is null || end.IsCancellationRequested || !(isFirst || voice.IsInChannel))
            return;
        if (channel.StreamingStartState != LiveStreamStartStateEnumDTO.Nostreaming)
        {
            // If the user has joined another room on another device, the voice channel belongs to that room.
            if (channel.ChannelName != $"{Room!.MatchMatchId}")
                return;
            talksIn = Room.MatchMatchId;
            voice.Load(channel.AppId ?? "");
        }
        else if (isFirst)
            return;
        voice.JoinChannel(channel);
        // The host has let strangers in. The backend gives no more tokens then, so the app stops asking for them.
        if (Room is { IsPrivateGame: false })
            EndTalk();
    });

    private void EndTalk()
    {
        voice.LeaveChannel();
        voice.Unload();
    }
}
