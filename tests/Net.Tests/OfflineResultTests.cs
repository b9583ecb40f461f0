/*
 * Checks how results of offline games are recorded at the backend through OfflineGameResultHelper.
 * A game is created first and updated when it ends, and the two are matched by the start time, not
 * by the order of calls. The backends here keep results in memory, answer late or fail, and the
 * loop is stepped until the helper's tasks end.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Play;

namespace Tavorin.Zorvik.Net.Tests;

public sealed class OfflineResultTests : LoopTest
{
    private readonly SoloGameApiInMemory api = new();

    [Fact]
    public void A_late_end_completes_the_record_of_its_own_game()
    {
        var results = new OfflineGameResultHelper(api);
        var first = Clock.UtcNow.UtcDateTime;
        // The record belongs to the game that starts at this moment, so the time is read just
        // before. The step of ten seconds gives the next game another start.
        results.CreateOfflineGameResult(3, default);
        Loop.Step(10);
        // A game that the backend doesn't know has no record, and must not take another one's.
        results.CreateOfflineGameResult(0, default);
        var second = Clock.UtcNow.UtcDateTime;
        results.CreateOfflineGameResult(1, default);

        // The first game ends after the second has begun, yet its result must reach record 3.
        // Going by the latest record would have put it in record 1.
        Loop.RunUntilEnd(results.UpdateOfflineGameResult(new GamePlayedInfo("SOLITAIRE", "disconnected", "loss", first, second), default));
        Loop.RunUntilEnd(results.UpdateOfflineGameResult(new GamePlayedInfo("HEARTS", "finished", "win", second, second), default));

        Assert.Equal([(3L, "disconnected loss SOLITAIRE"), (1L, "finished win HEARTS")],
            api.Results.Select(result => (result.GameId, string.Join(' ', result.Data!.Values))));
        Assert.Equal(second, api.Results[0].EndTime);
    }

    [Fact]
    public void A_failing_backend_and_a_game_without_a_start_are_no_error()
    {
        var results = new OfflineGameResultHelper(new NoBackend());
        var start = Clock.UtcNow.UtcDateTime;
        // The default start stands for a game that never began, so there is no record to match.
        Loop.RunUntilEnd(results.UpdateOfflineGameResult(new GamePlayedInfo("HEARTS", "finished", "win", default, start), default));
        // The backend throws from the call itself instead of returning a failed task. The helper
        // has to catch that too and log it.
        Loop.RunUntilEnd(results.CreateOfflineGameResult(3, default));
        Loop.RunUntilEnd(results.UpdateOfflineGameResult(new GamePlayedInfo("HEARTS", "finished", "win", start, start), default));
        Assert.Contains(Logged, line => line.Contains("no backend"));
    }

    [Fact]
    public void A_game_that_ends_right_before_the_app_still_counts()
    {
        var backend = new SlowBackend();
        var results = new OfflineGameResultHelper(backend);
        var start = Clock.UtcNow.UtcDateTime;
        results.CreateOfflineGameResult(3, default);
        // Not awaited: the backend needs another second, and SayGoodbye must wait for the update
        // that is still under way.
        results.UpdateOfflineGameResult(new GamePlayedInfo("HEARTS", "finished", "win", start, start), default);
        Loop.RunUntilEnd(results.SayGoodbye());
        Assert.True(backend.HasHeard);
    }

    private sealed class SlowBackend : ISoloGameApi
    {
        public bool HasHeard { get; private set; }

        public Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct) => Task.FromResult(new SoloGameResultDTO());

        public async Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct)
        {
            // HasHeard is set only after the delay, so it proves that the update was completed and
            // not merely begun.
            await Clock.Delay(1, ct);
            HasHeard = true;
        }
    }

    private sealed class NoBackend : ISoloGameApi
    {
        public Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct) => throw new IOException("no backend");

        public Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct) => throw new InvalidOperationException("Nothing to update");
    }
}
