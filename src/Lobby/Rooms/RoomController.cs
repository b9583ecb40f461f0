using System.Runtime.ExceptionServices;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>
/// A stay in a room, from the first look at who is there to the game, or to the way out. Whatever ends it first counts: the user leaves, is
/// no longer among the players, the room can't be read any more, or everybody has come. Then a countdown begins, once. If somebody leaves
/// during it, nobody goes to a table where they would be missed, and all wait on. Among strangers nobody has to press anything: each app that
/// sees that all have come says that its user is ready.
/// </summary>
/// <param name="room">As the backend has just told it.</param>
public abstract class RoomController(AppPass app, RoomData room) : IGameRoom
{
    private readonly DateTimeOffset joinTime = Clock.UtcNow;
    private readonly Signal ended = new();
    private Signal complete = new();
    private Exception? failure;

    protected AppPass App => app;

    protected RoomManager Rooms => app.Rooms;

    protected RoomInviteManager Invitations => app.Invitations;

    protected DynamicRoomView RoomView { get; } = new();

    /// <summary>The latest record.</summary>
    protected RoomData RoomDto { get; private set; } = room;

    protected long MyId => app.Users.UserProfile?.UserId ?? 0;

    /// <summary>The key of what the user is told about the end of the room, if it wasn't their own doing.</summary>
    protected string? Farewell { get; set; }

    protected double SecondsInRoom => (Clock.UtcNow - joinTime).TotalSeconds;

    /// <summary>Whether the room is the user's own.</summary>
    protected virtual bool IsHost => false;

    /// <summary>False for somebody who passes the time elsewhere, and would have to be asked first.</summary>
    protected virtual bool IsWaiting => true;

    /// <summary>Whether there is nobody left to wait for. Also a stranger may still have to make up their mind.</summary>
    private bool IsComplete => IsWaiting && RoomDto.IsFull() && RoomDto.Players.Joined.All(player => player.IsReadyToPlay);

    public async Task<GameRoomResult> WaitForReady(CancellationToken ct)
    {
        Subscribe();
        try
        {
            await using var page = await app.Screens.Open(() => RoomView, ct, _ => Update(RoomDto));
            GameRoomResult? result;
            do
                result = await WaitForAll(ct);
            while (result is null);
            ct.ThrowIfCancellationRequested();
            if (failure is not null)
                ExceptionDispatchInfo.Throw(failure);
            if (Farewell is { } words)
                await Dialog.Tell(words, ct);
            return result;
        }
        finally
        {
            Unsubscribe();
        }
    }

    /// <summary>Hears what happens to the room.</summary>
    protected virtual void Subscribe()
    {
        Rooms.OnRoomUpdated += Update;
        Rooms.OnError += End;
        app.Users.OnUserChanged += End;
    }

    protected virtual void Unsubscribe()
    {
        Rooms.OnRoomUpdated -= Update;
        Rooms.OnError -= End;
        app.Users.OnUserChanged -= End;
    }

    /// <summary>What the user can do until the game begins. Whatever ends, ends the stay.</summary>
    protected abstract BranchGroup AddChoices(BranchGroup choices);

    protected virtual void Update(RoomData room)
    {
        RoomDto = room;
        Show();
        // Only friends talk to each other.
        if (!room.IsPrivateGame)
            app.Voice.LeaveChannel();
        if (room.Find(MyId) is not { } me)
            End();
        else if (IsComplete)
            complete.Set();
        else if (!room.IsPrivateGame && IsWaiting && !complete.IsSet && me.IsReadyToPlay != room.IsFull())
            (room.IsFull() ? Rooms.PlayerSetReady() : Rooms.PlayerSetNotReady()).Forget();
    }

    protected void Show() => RoomView.SetData(new(
        RoomDto, MyId, IsHost, Invitations.RoomInviteOutbox, FeatureFlags.Enabled(FeatureFlagsConstants.UnlimitedBotsInPrivate), FindRating));

    protected void End() => End(null);

    /// <param name="reason">What went wrong, if anything did.</param>
    protected virtual void End(Exception? reason)
    {
        if (!ended.IsSet)
            failure = reason;
        ended.Set();
    }

    /// <summary>Null if everybody had come, but not everybody has stayed.</summary>
    private async Task<GameRoomResult?> WaitForAll(CancellationToken ct)
    {
        await AddChoices(AsyncFlow.Branch()
            .AddBranch(ended.Wait)
            .AddBranch(complete.Wait)
            .AddBranch(RoomView.UserClose.Select, () =>
            {
                ZORAnalytics.LeaveRoom(RoomDto.Game.GameCode, IsHost, RoomDto.Players.Joined.Count, SecondsInRoom);
                End();
            })).Await(ct);
        GameRoomResult? result = GameRoomResult.Left;
        if (complete.IsSet && !ended.IsSet)
            await AsyncFlow.Branch().AddBranch(ended.Wait).AddBranch(StartGame, match => result = match).Await(ct);
        return result;
    }

    private async Task<GameRoomResult?> StartGame(CancellationToken ct)
    {
        Rooms.StopUpdatingRoom();
        await AsyncFlow.Branch()
            .AddBranch(RoomView.Countdown)
            .AddBranch(end => Clock.NextFrameWhen(() => !IsComplete, end))
            .Await(ct);
        return await Busy.CoverUntilBack(FindMatch, GameRoomResult.Left, ct);
    }

    /// <summary>Null if not everybody has stayed.</summary>
    private async Task<GameRoomResult?> FindMatch(CancellationToken ct)
    {
        // Without events nobody has told yet who has left.
        await Rooms.Update();
        ct.ThrowIfCancellationRequested();
        if (ended.IsSet)
            return GameRoomResult.Left;
        // Somebody new on the seat of one who has left may not be ready yet.
        if (IsComplete)
            return new GameRoomResult(await Rooms.GetClientData(IsHost, ct), IsOffline: false);
        complete = new Signal();
        RoomView.StopCountdown();
        Rooms.StartUpdatingRoom();
        return null;
    }

    private Task<Backend.Model.GameRatingDTO?> FindRating(long userId) =>
        app.Rankings.GetOtherUserLeaderboard(userId, RoomDto.Game.GameId);
}
