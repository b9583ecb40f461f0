using System.Runtime.ExceptionServices;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>
/// A visit to a room before a game. It ends when the user leaves or loses the seat, or when the room can't be read any more. When the room is
/// full and all players are ready, a countdown begins, and then the game. If a player leaves during the countdown, the others wait on. In a
/// public room, players don't have to press anything: when it is full, each app reports that its user is ready.
/// </summary>
/// <param name="room">The newest record of the room.</param>
public abstract class RoomController(AppPass app, RoomData room) : IGameRoom
{
    /// <summary>The backend takes the seat of a user from whom it hears nothing for so long, such as while the device sleeps.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(30);

    private readonly DateTimeOffset joinTime = Clock.UtcNow;

    private DateTimeOffset lastRead = Clock.UtcNow;

    /// <summary>When the room could be read again after a long silence. That first answer may still be from before the silence.</summary>
    private DateTimeOffset endOfSilence = DateTimeOffset.MinValue;

    /// <summary>
    /// Whether the user has had the seat during this visit. After a game that was called off, it may already belong to another user.
    /// </summary>
    private bool hadSeat;

    private readonly Signal ended = new();
    private Signal complete = new();
    private Exception? failure;

    /// <summary>The key of the message about the end of the room; null if the user has left by themselves.</summary>
    private string? farewell;

    protected AppPass App => app;

    protected RoomManager Rooms => app.Rooms;

    protected RoomInviteManager Invitations => app.Invitations;

    protected DynamicRoomView RoomView { get; } = new();

    /// <summary>The latest record of the room.</summary>
    protected RoomData RoomDto { get; private set; } = room;

    protected long MyId => app.Users.UserProfile?.UserId ?? 0;

    protected double SecondsInRoom => (Clock.UtcNow - joinTime).TotalSeconds;

    /// <summary>Whether the room is the user's own.</summary>
    protected virtual bool IsHost => false;

    /// <summary>Whether the user waits here. During a game against the computer, the user has to be asked before the others can start.</summary>
    protected virtual bool IsWaiting => true;

    /// <summary>Whether the room is full and all players are ready, the user included.</summary>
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
            if (farewell is { } words)
            {
                // The seat is gone, so an invitation or a link can lead the user away at once.
                app.InvitationNotices.HasChosenGame = false;
                using var links = DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
                await Dialog.Tell(words, ct);
            }
            return result;
        }
        finally
        {
            Unsubscribe();
        }
    }

    /// <summary>Begins to listen to changes of the room.</summary>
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

    /// <summary>Adds what the user can do until the game begins. A branch that ends also ends the visit.</summary>
    protected abstract BranchGroup AddChoices(BranchGroup choices);

    protected virtual void Update(RoomData room)
    {
        RoomDto = room;
        if (Clock.UtcNow - lastRead > LongestSilence)
            endOfSilence = Clock.UtcNow;
        lastRead = Clock.UtcNow;
        Show();
        // Only friends can talk to each other.
        if (!room.IsPrivateGame)
            app.Voice.LeaveChannel();
        hadSeat |= room.Find(MyId) is not null;
        if (room.Find(MyId) is not { } me)
            LoseSeat();
        else if (IsComplete)
            complete.Set();
        else if (!room.IsPrivateGame && IsWaiting && !complete.IsSet && me.IsReadyToPlay != room.IsFull())
            (room.IsFull() ? Rooms.PlayerSetReady() : Rooms.PlayerSetNotReady()).Forget();
    }

    protected void Show() => RoomView.SetData(new(
        RoomDto, MyId, IsHost, Invitations.RoomInviteOutbox, FeatureFlags.Enabled(FeatureFlagsConstants.UnlimitedBotsInPrivate), FindRating));

    protected void End() => End(null);

    /// <summary>Ends the visit with a message. The user has left the room before it is read.</summary>
    protected void EndWith(string text)
    {
        farewell = text;
        Rooms.CleanUp().Forget();
        End();
    }

    /// <param name="reason">The failure that ended the visit, if there was one.</param>
    protected virtual void End(Exception? reason)
    {
        if (!ended.IsSet)
            failure = reason;
        ended.Set();
    }

    /// <summary>
    /// Ends the visit of a user who is no longer in the room, and tells why. The backend sends no event if it has taken the seat itself, and
    /// other events can get lost.
    /// </summary>
    private void LoseSeat()
    {
        var isHost = IsHost && RoomDto.IsPrivateGame;
        if (Clock.UtcNow - endOfSilence < LongestSilence)
            EndWith(isHost ? "view.room.host_silent" : RoomDto.IsPrivateGame ? "view.room.guest_silent" : "view.room.silent");
        else if (!RoomDto.IsPrivateGame)
            EndWith(hadSeat ? "view.room.elsewhere" : "view.room.late");
        else if (isHost)
            EndWith("view.room.host_elsewhere");
        else
            EndWith(RoomDto.Players.Joined.Count == 0 ? "view.room.host_left" : "view.room.kicked_or_elsewhere");
    }

    /// <summary>Waits for the players, and counts down. Null if a player has left during the countdown.</summary>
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

    /// <summary>The way to the table. Null if the room has to wait for players again.</summary>
    private async Task<GameRoomResult?> FindMatch(CancellationToken ct)
    {
        // Without events, the app doesn't know yet whether a player has left.
        await Rooms.Update();
        ct.ThrowIfCancellationRequested();
        if (ended.IsSet)
            return GameRoomResult.Left;
        // A new player may have taken the seat of one who has left, and may not be ready yet.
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
