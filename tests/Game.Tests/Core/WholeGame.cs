/*
 * Assembles a game with a computer player in every seat, runs it to its end on the given loop and
 * returns what a watcher collected. The watcher has a seat of its own that never has to act and
 * hides no regions, which is why its states show all cards. Fixed seeds make the deal repeatable.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

/// <summary>Lets computer players play a game.</summary>
internal static class WholeGame
{
    /// <summary>All states of the game, with all cards.</summary>
    public static IReadOnlyList<TData> Play<TData>(GameDefinition<TData> game, GameLoop loop)
        where TData : GameData
    {
        var watcher = new Watcher<TData>();
        var host = new GameHost { Delay = new InstantDelay(), Random = new Random(5) };
        var start = game.NewGame(Enumerable.Range(1, game.Players).Select(player => (uint)player), 30);
        var seats = start.PlayerIds.Select(player => game.CreateComputerSeat(start, player, host, default))
            .Append(new Seat<TData>(new GameClient<TData>(GameData.NoPlayer, (_, _) => false, [watcher], default), []));
        var flow = loop.RunUntilEnd(GameAssembly.Assemble(
            seats.Select(seat => new Select<Seat<TData>>(_ => Task.FromResult(seat))), () => game.CreateFlow(start, [], true, host), default));
        loop.RunUntilEnd(flow.Execute(default));
        return watcher.States;
    }
}
