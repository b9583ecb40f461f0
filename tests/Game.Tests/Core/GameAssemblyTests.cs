/*
 * Checks that the seats of a game are cleaned up however the game ends: after normal play, when a
 * later seat cannot be built, when the wait before the start is cancelled, and when a cleanup
 * itself throws. Made builds seats whose cleanup writes the player into released, and Assemble
 * passes seat factories and an optional finish step to GameAssembly.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class GameAssemblyTests : LoopTest
{
    private readonly List<uint> released = [];
    private readonly List<string> told = [];

    [Fact]
    public void The_seats_are_released_when_the_game_is_over()
    {
        var quitter = new Quitter();
        var game = Loop.RunUntilEnd(Assemble([Seat(1, quitter), Seat(2), Seat(3), Seat(4)]));
        var run = game.Execute(default);

        Assert.Empty(released);
        quitter.Quit(new QuitInfo(1, QuitReason.PressedQuit));
        Loop.RunUntilEnd(run);

        Assert.Equal([1u, 2, 3, 4], released);
    }

    [Fact]
    public void What_was_built_is_released_when_a_seat_cannot_be_made()
    {
        // Seat 2 throws during its cleanup and the third factory throws while the table is being
        // built. The caller must see the IOException, not the failure of the cleanup that it set
        // off.
        var game = Assemble([Seat(1), _ => Task.FromResult(Made(2, fails: true)), _ => throw new IOException("No table to sit at")]);

        Assert.Throws<IOException>(() => Loop.RunUntilEnd(game));
        Assert.Equal([1u, 2], released);
    }

    [Fact]
    public void What_was_built_is_released_when_a_device_never_says_hello()
    {
        using var end = new CancellationTokenSource();
        // The finish step would take 100 seconds, so the cancelled token is what ends it. Both
        // seats exist by then and have to be released.
        var game = Assemble([Seat(1), Seat(2)], ct => Nimbrel.Engine.Clock.Delay(100, ct), end.Token);

        end.Cancel();

        Assert.ThrowsAny<OperationCanceledException>(() => Loop.RunUntilEnd(game));
        Assert.Equal([1u, 2], released);
        Assert.Equal(["cleanup"], told);
    }

    [Fact]
    public void A_seat_that_fails_to_clean_up_does_not_keep_the_others_from_it()
    {
        var seats = new GameSeats<SpadesData>([Made(1), Made(2, fails: true), Made(3, fails: true), Made(4)]);

        // Seats 2 and 3 both throw. The message is "2", so the first failure is the one reported,
        // and it comes after 3 and 4 had their turn.
        var failure = Assert.Throws<InvalidOperationException>(seats.Cleanup);

        Assert.Equal("2", failure.Message);
        Assert.Equal([1u, 2, 3, 4], released);
    }

    private Task<GameFlow<SpadesData>> Assemble(Select<Seat<SpadesData>>[] seats, Select? finish = null, CancellationToken ct = default)
    {
        var host = new GameHost { Disconnects = new Outside(told) };
        return GameAssembly.Assemble(seats, () => new SpadesDefinition().CreateFlow(SpadesTable.New, [], isCapped: false, host), ct, finish);
    }

    private Select<Seat<SpadesData>> Seat(uint player, params object[] parts) => _ => Task.FromResult(Made(player, false, parts));

    /// <summary>
    /// The player is recorded before the throw, so a seat whose cleanup fails still counts as
    /// released.
    /// </summary>
    private Seat<SpadesData> Made(uint player, bool fails = false, params object[] parts) => new(
        new GameClient<SpadesData>(player, (_, _) => false, parts, default, () =>
        {
            released.Add(player);
            if (fails)
                throw new InvalidOperationException($"{player}");
        }),
        []);
}
