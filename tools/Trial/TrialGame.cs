/*
 * Plays a game to its end on the current loop, with a computer player for each player id and a
 * watcher beside them. A TrialTable supplies the host's settings and the watcher's listeners. The
 * loop runs twice: first until the seats are assembled into a flow, then until that flow has
 * ended. The table then turns the finished flow into the result.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Trial;

/// <summary>Plays one game between computer players, without waiting.</summary>
internal sealed class TrialGame(TrialOptions options, TextWriter output) : IGameVisitor<TrialResult>
{
    public TrialResult Visit<TData>(GameDefinition<TData> game)
        where TData : GameData
    {
        var table = new TrialTable<TData>(game, options, output);
        var host = table.Adjust(new GameHost());
        var start = game.NewGame(Enumerable.Range(1, game.Players).Select(id => (uint)id), Clock.NoLimit);
        // The watcher is never asked to act, and its list of hidden regions is empty, unlike those
        // of the players.
        var watcher = new Seat<TData>(
            new GameClient<TData>(GameData.NoPlayer, mustAct: (_, _) => false, table.Watching, CancellationToken.None), []);

        var flow = GameLoop.Current.RunUntilEnd(GameAssembly.Assemble(
            start.PlayerIds
                .Select(player => Seat(game, start, player, host))
                .Append(watcher)
                .Select(seat => new Select<Seat<TData>>(_ => Task.FromResult(seat))),
            () => game.CreateFlow(start, options.Rules, options.Capped, host),
            CancellationToken.None));
        GameLoop.Current.RunUntilEnd(flow.Execute(CancellationToken.None));
        return table.End(flow);
    }

    private Seat<TData> Seat<TData>(GameDefinition<TData> game, TData start, uint player, GameHost host)
        where TData : GameData
    {
        // An empty name leaves the seat to the game itself. Another name has to be a key of the
        // game's SimplePlayers, or the trial ends with the exception below.
        if (options.Players.Length == 0)
            return game.CreateComputerSeat(start, player, host, CancellationToken.None);
        var create = game.SimplePlayers.GetValueOrDefault(options.Players)
            ?? throw new ArgumentException($"{game.Code} has no players of the kind \"{options.Players}\".");
        var seat = start.SeatOf(player);
        return new(
            new GameClient<TData>(player, game.MustAct, [create(host.Delay, host.RandomOf(seat))], CancellationToken.None),
            game.GetHiddenRegions(seat));
    }
}
