/*
 * Runs a game whose play is over at once while its score report stays open, to pin down what the
 * players are told and when. The test class is both score sender and ranking sender. Ear, the
 * listener in the one seat, and SendToPlayers write to the same Told list, so that list shows
 * their order.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core;

public class EndOfGameTests : LoopTest, IScoreSender, IRankingSender
{
    /// <summary>
    /// Completes at SetResult, so until then EndGameScore behaves like a backend that does not
    /// answer.
    /// </summary>
    private readonly TaskCompletionSource<IReadOnlyList<RankingData>> report = new();

    [Fact]
    public void A_game_ends_even_if_the_backend_is_away()
    {
        var start = SpadesTable.New;
        var game = new OverAtOnce(start, new GameHost { Scores = this, Rankings = this });
        game.Seats = new GameSeats<SpadesData>(
            [new(new GameClient<SpadesData>(11, (_, _) => false, [new Ear(Told)], default), [])]);
        var run = game.Execute(default);
        // After two seconds the open report still holds back GameEnded; within two more the run
        // has to end without it.
        Loop.Step(2);
        Assert.Empty(Told);

        Loop.RunUntilEnd(run, atMostSeconds: 2);
        Assert.Equal(["GameEnded"], Told);
        // The run is already over here, yet a report that comes late still leads to rankings.
        report.SetResult([]);
        Loop.Step();
        Assert.Equal(["GameEnded", "rankings"], Told);
    }

    Task IScoreSender.BeginGameScore(CancellationToken ct) => Task.CompletedTask;

    Task IScoreSender.RestartGameScore(CancellationToken ct) => Task.CompletedTask;

    Task<IReadOnlyList<RankingData>> IScoreSender.EndGameScore(
        SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct) => report.Task;

    void IRankingSender.SendToPlayers(IReadOnlyList<RankingData> rankings) => Told.Add("rankings");

    private sealed class OverAtOnce(SpadesData start, GameHost host) : GameFlow<SpadesData>(start, host)
    {
        public override SeatTable<int> GetScorePositions() => Data.Bids.WithAll(0);

        protected override Task Play(CancellationToken ct) => Task.CompletedTask;
    }

    private sealed class Ear(List<string> told) : IGameListener<SpadesData>
    {
        public void PushGame(SpadesData data)
        {
        }

        public void PushAction(string action) => told.Add(action);
    }
}
