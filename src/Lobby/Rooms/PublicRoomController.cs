using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>
/// A visit to a room with strangers. Until the room is full, the user can play against the computer, and is asked to join the others then.
/// </summary>
public sealed class PublicRoomController(AppPass app, RoomData room) : RoomController(app, room)
{
    private const string GameFoundTitleKey = "view.public_room.game_found_dialog.title";
    private const string GameFoundBodyKey = "view.public_room.game_found_dialog.body";

    private const string RoomLostKey = "view.public_room.lost_meanwhile";

    /// <summary>After this many seconds of waiting, the app offers a game against the computer.</summary>
    private const double PlayOfflineDelay = 5;

    private static readonly TimeSpan AcceptPlayDelay = TimeSpan.FromSeconds(15);

    private SceneObject? debugKey;
    private bool isPlayingOffline;

    /// <summary>Whether the user has left the room during a game against the computer, which goes on.</summary>
    private bool hasLeft;

    /// <summary>Set by a developer's key, to try what happens when the room is full.</summary>
    private bool pretendsToBeFull;

    protected override bool IsWaiting => !isPlayingOffline;

    private bool IsMatchFound => !hasLeft && (RoomDto.IsFull() || pretendsToBeFull);

    private bool CanPlayOffline => !RoomDto.IsFull() && RoomDto.Find(MyId)?.IsReadyToPlay != true;

    /// <summary>Acts as if the last player had come. A user who plays against the computer is asked to join; any other is ready.</summary>
    public void StartGameWhilePlayingOffline()
    {
        if (isPlayingOffline)
            pretendsToBeFull = true;
        else
            Rooms.PlayerSetReady().Forget();
    }

    protected override void Subscribe()
    {
        base.Subscribe();
        if (DebugBuild.IsOn)
            debugKey = new SceneObject(nameof(PublicRoomDebugKey), GameLoop.Current.Scene.Root).Add(new PublicRoomDebugKey(this)).Object;
    }

    protected override void Unsubscribe()
    {
        base.Unsubscribe();
        debugKey?.Destroy();
    }

    protected override BranchGroup AddChoices(BranchGroup choices) => choices.AddBranch(PassTheTime);

    protected override void Update(RoomData room)
    {
        if (!hasLeft)
            base.Update(room);
    }

    /// <summary>A game against the computer goes on without the room. If the room has failed, the user learns of it after that game.</summary>
    protected override void End(Exception? reason)
    {
        if (!isPlayingOffline)
            base.End(reason);
        else if (reason is not null && !hasLeft)
            EndWith(RoomLostKey);
        else
            Leave();
    }

    /// <summary>Offers a game against the computer whenever the wait is long. Returns when the user has left the room during such a game.</summary>
    private async Task PassTheTime(CancellationToken ct)
    {
        while (!hasLeft)
        {
            await Clock.NextFrameWhen(() => CanPlayOffline, ct);
            var wantsToPlay = false;
            await AsyncFlow.Branch()
                .AddBranch(OfferOfflineGame, () => wantsToPlay = true)
                .AddBranch(end => Clock.NextFrameWhen(() => !CanPlayOffline, end))
                .Await(ct);
            if (wantsToPlay)
                await PlayWhileWaiting(ct);
        }
    }

    private async Task OfferOfflineGame(CancellationToken ct)
    {
        await Clock.FrameDelay(PlayOfflineDelay, ct);
        await RoomView.SelectOfflineGame(ct);
    }

    /// <summary>Plays against the computer until that game is over, or until the user joins the others.</summary>
    private async Task PlayWhileWaiting(CancellationToken ct)
    {
        (isPlayingOffline, pretendsToBeFull) = (true, false);
        var game = Task.CompletedTask;
        try
        {
            await AsyncFlow.Branch().AddBranch(end => game = PlayOffline(end)).AddBranch(SelectMatch).Await(ct);
            // This table has to close before the next one opens.
            await game;
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The user has left this game to join the others.
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
        finally
        {
            isPlayingOffline = false;
        }
        Update(RoomDto);
    }

    private async Task PlayOffline(CancellationToken ct)
    {
        var computers = new BotGameController(RoomDto.Game, App.Computers);
        var match = await Busy.Cover(computers.WaitForReady, ct);
        await App.Launch(match.ClientData, isOffline: true).Play(ct);
    }

    /// <summary>Returns when the room is full and the user wants to join. If the user doesn't, they leave the room, and this never returns.</summary>
    private async Task SelectMatch(CancellationToken ct)
    {
        var joins = false;
        while (!joins)
        {
            await Clock.NextFrameWhen(() => IsMatchFound, ct);
            // If another player leaves meanwhile, the question is taken back.
            await AsyncFlow.Branch()
                .AddBranch(
                    end => Dialog.ShowTimedYesNoMessage(GameFoundTitleKey.Localise(), GameFoundBodyKey.Localise(), AcceptPlayDelay, end),
                    answer =>
                    {
                        joins = answer == Dialog.TimedResult.Yes;
                        if (!joins)
                            Leave();
                    })
                .AddBranch(end => Clock.NextFrameWhen(() => !IsMatchFound, end))
                .Await(ct);
        }
    }

    private void Leave()
    {
        hasLeft = true;
        Rooms.CleanUp().Forget();
    }
}
