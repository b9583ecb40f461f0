/*
 * Surrounds one game with what it needs: settings for its host, listeners for its watcher, and a
 * way to stop. Adjust comes before the flow is created, and End after it has run, when the counter
 * has its final numbers. The table is both the host's score sender and an IQuit among the
 * listeners. So a call to RestartGameScore sets the signal that SelectQuit waits for, and that
 * gives the reason to finish.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Trial;

/// <summary>The table of one trial game, with a listener that sees all cards.</summary>
internal sealed class TrialTable<TData> : EmptyScoreSender, IQuit
    where TData : GameData
{
    private readonly GameDefinition<TData> game;
    private readonly TrialOptions options;
    private readonly TextWriter output;
    private readonly GameRecord<TData> record;
    private readonly Signal over = new();
    private readonly TrialCounter counter = new();

    public TrialTable(GameDefinition<TData> game, TrialOptions options, TextWriter output)
    {
        (this.game, this.options, this.output) = (game, options, output);
        record = game.CreateRecord(output);
    }

    /// <summary>
    /// The table has to be in the list as the IQuit. The record joins only with Record; otherwise
    /// it hears nothing during the game.
    /// </summary>
    public IReadOnlyCollection<object> Watching => options.Record ? [this, counter, record] : [this, counter];

    /// <summary>Sets the game up without delays, and with random numbers that follow from the seed.</summary>
    public GameHost Adjust(GameHost host) => host with
    {
        Scores = this,
        Delay = new InstantDelay(),
        Random = new Random(options.Seed),
        DealsTestCards = options.DealsTestCards,
        SeatRandom = options.RandomOf,
        Logger = options.Record || options.Summary ? new EmptyLogger() : new TrialLogger(output),
    };

    public TrialResult End(GameFlow<TData> flow)
    {
        // Without Record, the facts written here rest on the final data and score positions alone.
        // Only a summary without a record stays silent.
        if (options.Record || !options.Summary)
        {
            foreach (var fact in record.End(flow.Data, flow.GetScorePositions()))
                output.WriteLine(fact);
        }
        return new TrialResult(
            flow.Data.PlayedRounds, counter.States, counter.Actions, [.. flow.Data.PlayerIds.Select(player => game.HasWon(flow.Data, player))]);
    }

    /// <summary>Ends the trial where the next game would begin.</summary>
    public override async Task RestartGameScore(CancellationToken ct)
    {
        // The signal has to come before the wait, which ends only by cancellation; the other way
        // round, SelectQuit would go on waiting.
        over.Set();
        await AsyncUtil.Infinite(ct);
        // If the wait returns on cancellation instead of throwing, this keeps the caller from
        // going on as if a new game had begun.
        ct.ThrowIfCancellationRequested();
    }

    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await over.Wait(ct);
        return QuitInfo.Finished;
    }

    private sealed class TrialCounter : IGameListener<TData>
    {
        public int States { get; private set; }

        public int Actions { get; private set; }

        public void PushGame(TData data) => States++;

        public void PushAction(string action) => Actions++;
    }

    /// <summary>
    /// Writes all levels alike, without the context. An exception is written as its full text, with
    /// the stack trace if it has one.
    /// </summary>
    private sealed class TrialLogger(TextWriter output) : IZorvikLogger
    {
        public void Info(string msg, object? context = null) => output.WriteLine(msg);

        public void Warning(string msg, object? context = null) => output.WriteLine(msg);

        public void Error(string msg, object? context = null) => output.WriteLine(msg);

        public void Exception(Exception e, object? context = null) => output.WriteLine(e);
    }
}
