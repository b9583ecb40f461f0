using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Trial;

/// <summary>Plays one game between computer players, with somebody beside the table who sees everything.</summary>
internal sealed class TrialGame(TrialOptions options, TextWriter output) : IGameVisitor<TrialResult>
{
    public TrialResult Visit<TData>(GameDefinition<TData> definition)
        where TData : GameData
    {
        var record = definition.CreateRecord(output);
        var oneGame = new OneGame();
        var host = new GameHost
        {
            Scores = oneGame,
            Delay = new InstantDelay(),
            Random = new Random(options.Seed),
            Logger = options.Record || options.Summary ? new EmptyLogger() : new TrialLogger(output),
        };
        var start = definition.NewGame(Enumerable.Range(1, definition.Players).Select(id => (uint)id), Clock.NoLimit);
        var counter = new TrialCounter<TData>();
        object[] watching = options.Record ? [oneGame, counter, record] : [oneGame, counter];
        var watcher = new Seat<TData>(
            new GameClient<TData>(GameData.NoPlayer, mustAct: (_, _) => false, watching, CancellationToken.None), []);

        var game = GameLoop.Current.RunUntilEnd(GameAssembly.Assemble(
            start.PlayerIds
                .Select(player => definition.CreateComputerSeat(start, player, host, CancellationToken.None))
                .Append(watcher)
                .Select(seat => new Select<Seat<TData>>(_ => Task.FromResult(seat))),
            () => definition.CreateFlow(start, options.Rules, options.Capped, host),
            CancellationToken.None));
        GameLoop.Current.RunUntilEnd(game.Execute(CancellationToken.None));

        if (options.Record || !options.Summary)
        {
            foreach (var fact in record.End(game.Data, game.GetScorePositions()))
                output.WriteLine(fact);
        }
        return new TrialResult(
            game.Data.PlayedRounds, counter.States, counter.Actions, [.. start.PlayerIds.Select(player => definition.HasWon(game.Data, player))]);
    }

    /// <summary>Ends the trial where a game that is dealt anew would begin.</summary>
    private sealed class OneGame : EmptyScoreSender, IQuit
    {
        private readonly Signal over = new();

        public override Task RestartGameScore(CancellationToken ct)
        {
            over.Set();
            return AsyncUtil.Infinite(ct);
        }

        public async Task<QuitInfo> SelectQuit(CancellationToken ct)
        {
            await over.Wait(ct);
            return QuitInfo.Finished;
        }
    }

    private sealed class TrialCounter<TData> : IGameListener<TData>
    {
        public int States { get; private set; }

        public int Actions { get; private set; }

        public void PushGame(TData data) => States++;

        public void PushAction(string action) => Actions++;
    }

    private sealed class TrialLogger(TextWriter output) : IZorvikLogger
    {
        public void Info(string msg, object? context = null) => output.WriteLine(msg);

        public void Warning(string msg, object? context = null) => output.WriteLine(msg);

        public void Error(string msg, object? context = null) => output.WriteLine(msg);

        public void Exception(Exception e, object? context = null) => output.WriteLine(e);
    }
}
