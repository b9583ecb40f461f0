using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>
/// A stay among strangers. Until all have come, people can pass the time against the computer, and are asked when a match is found.
/// </summary>
public sealed class PublicRoomController(AppPass app, RoomData room) : RoomController(app, room)
{
    private const string GameFoundTitleKey = "view.public_room.game_found_dialog.title";
    private const string GameFoundBodyKey = "view.public_room.game_found_dialog.body";

    /// <summary>For so long nobody has come before there is something else to do, in seconds.</summary>
    private const double PlayOfflineDelay = 5;

    private static readonly TimeSpan AcceptPlayDelay = TimeSpan.FromSeconds(15);

    private SceneObject? debugKey;
    private bool isPlayingOffline;

    /// <summary>The room has ended for the user, whose game against the computer goes on.</summary>
    private bool hasLeft;

    /// <summary>A developer wants to see what happens when the room is full.</summary>
    private bool pretendsToBeFull;

    protected override bool IsWaiting => !isPlayingOffline;

    private bool CanPlayOffline => !RoomDto.IsFull() && RoomDto.Find(MyId)?.IsReadyToPlay != true;

    /// <summary>What happens when the last player has come: whoever plays against the computer is asked, anybody else is ready.</summary>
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

    protected override void End(Exception? reason)
    {
        if (isPlayingOffline)
            Leave();
        else
            base.End(reason);
    }

    /// <summary>Offers a game against the computer whenever it takes long. Ends when the room has ended during such a game.</summary>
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

    /// <summary>Plays until that game is over, or the user would rather play with the others.</summary>
    private async Task PlayWhileWaiting(CancellationToken ct)
    {
        (isPlayingOffline, pretendsToBeFull) = (true, false);
        var game = Task.CompletedTask;
        try
        {
            await AsyncFlow.Branch().AddBranch(end => game = PlayOffline(end)).AddBranch(SelectMatch).Await(ct);
            // One table has to be gone before the next.
            await game;
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The user has stopped that game for a better one.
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

    /// <summary>Ends when the others have come and the user wants to join them. Whoever doesn't has left the room.</summary>
    private async Task SelectMatch(CancellationToken ct)
    {
        await Clock.NextFrameWhen(() => !hasLeft && (RoomDto.IsFull() || pretendsToBeFull), ct);
        var answer = Dialog.TimedResult.No;
        await AsyncFlow.Branch()
            .AddBranch(
                end => Dialog.ShowTimedYesNoMessage(GameFoundTitleKey.Localise(), GameFoundBodyKey.Localise(), AcceptPlayDelay, end),
                given => answer = given)
            .AddBranch(end => Clock.NextFrameWhen(() => hasLeft, end))
            .Await(ct);
        if (answer == Dialog.TimedResult.Yes)
            return;
        Leave();
        await AsyncUtil.Infinite(ct);
    }

    private void Leave()
    {
        hasLeft = true;
        Rooms.CleanUp().Forget();
    }
}
