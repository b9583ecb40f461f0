using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Play;

/// <summary>Keeps the backend's record of each offline game: made when the game starts, completed when it ends.</summary>
public sealed class OfflineGameResultHelper(ISoloGameApi api) : ISoloGameResults
{
    /// <summary>When the app closes, the table needs a moment to report the end of its game.</summary>
    private const double SecondsToLeaveTable = 0.1;

    /// <summary>The games that have not ended, with the time at which each record was asked for.</summary>
    private readonly List<(DateTime Start, Task<SoloGameResultDTO?> Record)> open = [];

    private Task lastEnd = Task.CompletedTask;

    /// <param name="gameId">The backend's number of the game; 0 if the backend doesn't know it, or no user was signed in at its start.</param>
    /// <param name="ct">Ends the request.</param>
    public async Task CreateOfflineGameResult(long gameId, CancellationToken ct)
    {
        if (gameId == 0)
            return;
        var record = Create();
        open.Add((Clock.UtcNow.UtcDateTime, record));
        await record;

        async Task<SoloGameResultDTO?> Create()
        {
            try
            {
                return await api.CreateSoloGameResultAsync(gameId, ct);
            }
            catch (Exception error)
            {
                Failures.Report(error);
                return null;
            }
        }
    }

    /// <summary>A game that ends late completes its own record, even when the next one has begun.</summary>
    public Task UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct) => lastEnd = Complete(info, ct);

    /// <summary>Waits, when the app closes, until the backend has heard how the last game ended.</summary>
    public async Task SayGoodbye()
    {
        if (open.Count > 0)
            await Clock.FrameDelay(SecondsToLeaveTable);
        await lastEnd;
    }

    private async Task Complete(GamePlayedInfo info, CancellationToken ct)
    {
        // A game notes its start right before it asks for its record.
        var game = open.FindIndex(game => game.Start >= info.StartTime);
        if (game < 0 || info.StartTime == default)
            return;
        var created = open[game].Record;
        open.RemoveAt(game);
        try
        {
            if (await created is not { } record)
                return;
            record.EndTime = info.EndTime;
            record.Data = new Dictionary<string, string>
            {
                ["GameEndingMethod"] = info.GameEndingMethod,
                ["GameEndingState"] = info.GameEndingState,
                ["GameCode"] = info.GameCode,
            };
            await api.UpdateSoloGameResultAsync(record, ct);
        }
        catch (Exception error)
        {
            Failures.Report(error);
        }
    }
}
