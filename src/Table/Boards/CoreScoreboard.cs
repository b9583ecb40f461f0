using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// The boards of a table: the menu, the result of a round and that of the game. Only one is open at a time: opening the next one first closes it.
/// </summary>
/// <param name="players">The players at the table.</param>
/// <param name="round">The board that serves as the menu and after a round.</param>
/// <param name="final">The board after the game. The changes in the rankings are added to it.</param>
public sealed class CoreScoreboard(TablePlayers players, ScorePanel round, ScorePanel final) : Component
{
    private const string Labels = "view.maingame.scoreboard.";

    /// <summary>For so long after the board has opened, Escape and presses beside it don't count: the player may still mean a card.</summary>
    private const double GlanceSeconds = 1;

    private readonly RankingTextUI rankingText = new SceneObject("rankings").Add(new RankingTextUI(players));
    private (CancellationTokenSource End, Task Gone)? open;

    /// <summary>Raised when the player wants to leave before the game is over.</summary>
    public event Action? OnQuitPressed;

    public ScorePanel Round => round;

    public ScorePanel Final => final;

    public bool IsOpen => open is not null;

    /// <summary>Whether the game is over, and the player will see the result in a moment.</summary>
    public bool IsResultDue { get; set; }

    /// <summary>Whether the result of a round is shown. It closes when the next round begins.</summary>
    public bool IsShowingEndRoundMenu { get; private set; }

    /// <summary>The points or rounds that the game is played to.</summary>
    public string Goal { set => round.Goal = final.Goal = value; }

    public void UpdateRankings(IReadOnlyList<RankingData> rankings) => rankingText.SetRankingChanges(rankings);

    /// <summary>Asks whether the player really wants to leave. With computer players alone it doesn't ask.</summary>
    public static async Task<bool> ConfirmQuit(CancellationToken ct, bool isSinglePlayer, bool isBotGame, bool isRated = true)
    {
        if (Dialog.IsShowingDialog)
            return false;
        if (isBotGame)
            return true;
        var title = (Labels + "quit_dialog.title").Localise();
        return (await Dialog.ShowYesNoWarning(title, TellLoss(isSinglePlayer, isRated), ct)).PrimaryYes;
    }

    /// <summary>Asks whether the player really wants to close the app, and says what happens to the game.</summary>
    public static async Task<bool> ConfirmClose(CancellationToken ct, bool isSinglePlayer, bool isBotGame, bool isRated = true)
    {
        const string Question = "game.start.leave.";
        var answer = await Dialog.ShowYesNoWarning(
            $"{Question}title".Localise(), TellLoss(isSinglePlayer || isBotGame, isRated),
            $"{Question}yes".Localise(), $"{Question}no".Localise(), ct);
        return answer.Yes;
    }

    /// <summary>Opens the menu. A press beside it or Escape returns to the table.</summary>
    public Task<ScoreboardSelection> ShowScoreboard(bool canPause, bool isPaused, bool canRestart)
    {
        var canEndBreak = canPause && isPaused;
        round.Title = (Labels + "title.menu").Localise();
        round[ScoreboardSelection.Resume].SetKey(Labels + (canEndBreak ? "label.resume" : "continue_button.label"));
        return Open(round, async ct =>
        {
            List<ScoreboardSelection> offered = [ScoreboardSelection.Quit];
            if (canRestart)
                offered.Add(ScoreboardSelection.Restart);
            if (canPause && !isPaused)
                offered.Add(ScoreboardSelection.Pause);
            await round.Show(ct, [.. offered, ScoreboardSelection.Resume]);
            return await AsyncFlow.Together<ScoreboardSelection>()
                .Add(cancelled => round.Select(cancelled, ScoreboardSelection.Pause, ScoreboardSelection.Restart))
                .Add(
                    cancelled => round.Select(cancelled, ScoreboardSelection.Resume),
                    () => canEndBreak ? ScoreboardSelection.Pause : ScoreboardSelection.Resume)
                .Add(cancelled => AsyncUtil.SelectButton(round.Backdrop, cancelled), () => ScoreboardSelection.Resume)
                .Add(BackHandler.SelectBack, () => ScoreboardSelection.Resume)
                .AwaitAny(ct);
        });
    }

    /// <summary>
    /// Opens the result of a round. It closes when the next round begins. A press beside it or Escape goes on, too.
    /// </summary>
    /// <param name="number">The number of the round.</param>
    /// <param name="timeUp">Ends when the player's time to look at the result is over.</param>
    /// <param name="seen">Called once, when the player goes on or the time is over.</param>
    public Task ShowEndRoundScoreboard(int number, Select timeUp, Action seen)
    {
        round.Title = (Labels + "title.round").LocaliseAndFormat(number);
        round[ScoreboardSelection.Resume].SetKey(Labels + "continue_button.label");
        return Open(round, async ct =>
        {
            IsShowingEndRoundMenu = true;
            await round.Show(ct, ScoreboardSelection.Quit, ScoreboardSelection.Resume);
            var reason = await AsyncFlow.Together<string>()
                .Add(cancelled => round.Select(cancelled, ScoreboardSelection.Resume), () => "waiting")
                .Add(cancelled => SelectAfterGlance(end => AsyncUtil.SelectButton(round.Backdrop, end), cancelled), () => "waiting")
                .Add(cancelled => SelectAfterGlance(BackHandler.SelectBack, cancelled), () => "waiting")
                .Add(timeUp, () => "time_up")
                .AwaitAny(ct);
            round[ScoreboardSelection.Resume].SetKey($"{Labels}continue_button.{reason}.label");
            round[ScoreboardSelection.Resume].SetStyle(ButtonStyle.Plain);
            round[ScoreboardSelection.Resume].Interactable = false;
            seen();
            await AsyncUtil.Infinite(ct);
            return ScoreboardSelection.Resume;
        });
    }

    /// <summary>Opens the result of the game. It ends when the player leaves the table, also with Escape, or wants another game.</summary>
    public Task<ScoreboardSelection> ShowEndGameScoreboard(params ScoreboardSelection[] offered) => Open(final, async ct =>
    {
        IsResultDue = false;
        await final.Show(ct, offered);
        return await AsyncFlow.Together<ScoreboardSelection>()
            .Add(cancelled => final.Select(cancelled, offered))
            .Add(cancelled => SelectAfterGlance(BackHandler.SelectBack, cancelled), () => ScoreboardSelection.Quit)
            .AwaitAny(ct);
    });

    /// <summary>Closes the open board, and waits until it has disappeared.</summary>
    public async Task Close()
    {
        while (open is { } board)
        {
            board.End.Cancel();
            await board.Gone;
        }
    }

    protected override void Created()
    {
        final.Title = (Labels + "title.game").Localise();
        final.Footer = rankingText.Object;
        Object.Filling().With(new SceneObject("round").Add(round), new SceneObject("final").Add(final));
        round[ScoreboardSelection.Quit].Clicked += () => OnQuitPressed?.Invoke();
    }

    /// <summary>The text that tells what happens when the player leaves the game.</summary>
    private static string TellLoss(bool isWithoutOthers, bool isRated) =>
        $"{Labels}{(isWithoutOthers ? "quit_dialog_single_player" : isRated ? "quit_dialog" : "quit_dialog_guest")}.body".Localise();

    private static async Task SelectAfterGlance(Select select, CancellationToken ct)
    {
        await Clock.FrameDelay(GlanceSeconds, ct);
        await select(ct);
    }

    private async Task<ScoreboardSelection> Open(ScorePanel panel, Func<CancellationToken, Task<ScoreboardSelection>> use)
    {
        await Close();
        using var end = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        var gone = new TaskCompletionSource();
        open = (end, gone.Task);
        try
        {
            return await use(end.Token);
        }
        finally
        {
            if (panel.Exists())
                await panel.Hide();
            (open, IsShowingEndRoundMenu) = (null, false);
            gone.SetResult();
        }
    }
}
