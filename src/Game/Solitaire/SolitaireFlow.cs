/*
 * Runs the deals in a loop: Start opens the score, Deal lays out the cards, PlayCards asks for one
 * turn after another, and EndDeal reports the result and decides whether to go round again.
 * Answers come in from outside that loop, through Sync for turns and Action for the question at
 * the end, where a signal wakes the waiting loop. The phase End locks the state against further
 * turns.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>One player plays one deal after the other, and is asked after each won one whether to go on.</summary>
public sealed class SolitaireFlow(SolitaireData start, GameHost host) : GameFlow<SolitaireData>(start, host)
{
    /// <summary>The answer to <see cref="GameActions.EndGame"/> if the player wants another deal. To stop, the answer is that text itself.</summary>
    public const string PlayAgain = "GameEndedRestart";

    private Signal endAnswered = new();
    private string? answerToEnd;
    /// <summary>
    /// True from the report of one deal until the score of the next has begun. A game aborted in
    /// between has no open deal to report.
    /// </summary>
    private bool hasScoreEnded;

    public override SeatTable<int> GetScorePositions() => new(Data.PlayerIds, Data.HasWon() ? 0 : 2);

    public override void Sync(uint sender, SolitaireData answer)
    {
        if (Data.Phase != SolitairePhase.End)
        {
            base.Sync(sender, answer);
            return;
        }
        Host.Logger.Warning($"Game is locked, but {sender} pushed a new game state to server! Server data will not be updated...");
        // Sends out the state that was kept, so that the refused one doesn't stay with the player.
        Seats.PushGame(Data);
    }

    public override void Action(uint sender, string action)
    {
        base.Action(sender, action);
        if (action is not (GameActions.EndGame or PlayAgain))
            return;
        // The answer has to be stored before the signal is set, because WantsToPlayAgain reads it
        // once its wait is over.
        answerToEnd = action;
        endAnswered.Set();
    }

    protected override async Task Play(CancellationToken ct)
    {
        do
        {
            await Start(ct);
            await Deal(ct);
            await PlayCards(ct);
        }
        while (await EndDeal(ct));
    }

    /// <summary>Reports nothing, because every deal has reported its own end.</summary>
    protected override Task EndOnComplete(CancellationToken ct)
    {
        Host.QuitHandler.QuitGame(QuitInfo.Finished);
        return Task.CompletedTask;
    }

    protected override async Task EndOnAborted(QuitInfo info, CancellationToken ct)
    {
        if (hasScoreEnded)
            Host.QuitHandler.QuitGame(info);
        else
            await base.EndOnAborted(info, ct);
    }

    /// <summary>Begins at once: the only player was there before the game.</summary>
    private async Task Start(CancellationToken ct)
    {
        await Host.Scores.BeginGameScore(ct);
        hasScoreEnded = false;
        await Pause(0.5, ct);
        PushAction(GameActions.StartGame);
        Push(Data);
    }

    private async Task Deal(CancellationToken ct)
    {
        Push(Data.ResetData());
        await Pause(0.5, ct);
        // Builds on the table that was reset and pushed just before, so these two steps can't be
        // swapped.
        Push(Data.Deal(Host.Random) with { Phase = SolitairePhase.Deal });
        await Pause(3, ct);
    }

    private async Task PlayCards(CancellationToken ct)
    {
        // The player answers with a whole state. The turn is worked out by comparing it with Data,
        // then checked and applied to the state held here, so the answer itself is not taken over.
        // Data is looked up at each answer, which lets one Move serve the whole loop.
        var turn = new Move<SolitaireData, SolitaireTurn>(
            Read: (answer, _) => SolitaireTurn.Read(Data, answer),
            IsAllowed: (data, _, choice) => choice.IsAllowed(data),
            Apply: (data, _, choice) => choice.Apply(data));

        while (!Data.HasWon() && !Data.HasRequestedPlayerReset)
            await AskAll(Data.PlayerIds, Data with { Phase = SolitairePhase.Play, HasPlayed = false }, turn, ct);
        await Pause(0.5, ct);
    }

    /// <summary>Reports the end of the deal. Yields whether there will be another one.</summary>
    private async Task<bool> EndDeal(CancellationToken ct)
    {
        // The phase End goes out before the report is awaited, so that no turn can change the
        // result meanwhile.
        Push(Data with { Phase = SolitairePhase.End, PlayedRounds = Data.PlayedRounds + 1 });
        // A deal that was given up counts as a restart and leads straight to the next one. Only a
        // won deal brings up the question.
        var method = Data.HasRequestedPlayerReset ? RoomEndMethod.GameRestart : RoomEndMethod.GameFinished;
        await ReportEnd(method, ct);
        hasScoreEnded = true;

        if (method == RoomEndMethod.GameFinished)
        {
            await Pause(1, ct);
            if (!await WantsToPlayAgain(ct))
                return false;
        }
        await Host.Scores.RestartGameScore(ct);
        return true;
    }

    private async Task<bool> WantsToPlayAgain(CancellationToken ct)
    {
        // A fresh signal for each question, made before it is pushed: an answer sent earlier can't
        // end this wait, and a quick one isn't lost.
        endAnswered = new Signal();
        PushAction(GameActions.EndGame);
        await endAnswered.Wait(ct);
        return answerToEnd == PlayAgain;
    }
}
