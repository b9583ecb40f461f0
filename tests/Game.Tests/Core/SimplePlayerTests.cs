/*
 * Plays whole games with the simple players of each game in Games.All, through the visitor that
 * gives Play its concrete state type. The theory runs this with and without test cards, and
 * hasTestCards carries the choice from the test to Play. A rule broken on the way shows up as an
 * exception or a log line.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

/// <summary>Computer players that decide by chance get into situations that others avoid.</summary>
public sealed class SimplePlayerTests : LoopTest, IGameVisitor<bool>
{
    private bool hasTestCards;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Moves_by_chance_never_break_a_game(bool dealsTestCards)
    {
        hasTestCards = dealsTestCards;
        // ToList makes all games run; a lazy sequence would stop at the first true.
        Assert.Contains(true, Games.All.Select(game => game.Accept(this)).ToList());
        Assert.DoesNotContain(Logged, line => !line.StartsWith("Fake"));
    }

    bool IGameVisitor<bool>.Visit<TData>(GameDefinition<TData> game)
    {
        foreach (var create in game.SimplePlayers.Values)
        {
            for (var seed = 0; seed < 10; seed++)
                Play(game, create, new Random(seed));
        }
        return game.SimplePlayers.Count > 0;
    }

    private void Play<TData>(GameDefinition<TData> game, Func<IDelay, Random, ComputerPlayer<TData>> create, Random random)
        where TData : GameData
    {
        var start = game.NewGame(Enumerable.Range(1, game.Players).Select(id => (uint)id), Clock.NoLimit);
        var host = new GameHost { Delay = new InstantDelay(), Random = random, DealsTestCards = hasTestCards };
        var flow = game.CreateFlow(start, [], isCapped: true, host);
        flow.Seats = new(start.PlayerIds.Select(player => new Seat<TData>(
            new GameClient<TData>(player, game.MustAct, [create(host.Delay, random)], default), game.GetHiddenRegions(start.SeatOf(player)))));
        // Seats have to be set and connected before the flow is executed.
        flow.Seats.Connect(flow);
        Loop.RunUntilEnd(flow.Execute(default));
    }
}
