/*
 * Measures what a thousand Spades games allocate while each waits for its human player. Seats are
 * assembled from one person and three computer players, and the person's input counts the question
 * in asked and then never answers.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class WaitingGamesTests : LoopTest
{
    [Fact]
    public void A_thousand_games_that_wait_for_a_move_leave_no_garbage()
    {
        var spades = new SpadesDefinition();
        var host = new GameHost { Delay = new InstantDelay(), Random = new Random(1), Scores = new Outside([]) };
        var asked = 0;
        for (var game = 0; game < 1000; game++)
            Loop.RunUntilEnd(GameAssembly.Assemble(Seats(), () => spades.CreateFlow(Start(), [], isCapped: false, host), default))
                .Execute(default).Forget();
        // Lets the games reach their first question, so that setting them up isn't measured below.
        Loop.Step(1);
        Assert.Equal(1000, asked);

        var before = GC.GetAllocatedBytesForCurrentThread();
        Loop.Step(10);
        // The division drops the remainder, so up to 600,599 bytes pass, for all games together.
        Assert.InRange((GC.GetAllocatedBytesForCurrentThread() - before) / 600, 0, 1000);

        SpadesData Start() => spades.NewGame([1, 2, 3, 4], timeLimit: 3600);

        IEnumerable<Select<Seat<SpadesData>>> Seats() => Start().PlayerIds.Select(player => new Select<Seat<SpadesData>>(
            _ => Task.FromResult(player == 1 ? SeatPerson() : spades.CreateComputerSeat(Start(), player, host, default))));

        Seat<SpadesData> SeatPerson()
        {
            var person = new Input<SpadesData>((_, _, ct) =>
            {
                asked++;
                // Only the token can end this wait.
                return new TaskCompletionSource<SpadesData>().Task.WaitAsync(ct);
            });
            var automatic = new AutoInput<SpadesData>(new PauseMoveTimer(), spades.CreateComputerPlayer(host.Delay, host.Random));
            return new Seat<SpadesData>(new GameClient<SpadesData>(1, spades.MustAct, [person, automatic], default), []);
        }
    }
}
