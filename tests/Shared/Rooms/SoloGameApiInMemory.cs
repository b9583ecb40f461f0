/*
 * Keeps solo game results in a list and answers at once with completed tasks, so tests can read in
 * Results what was created and updated.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.Tests;

/// <summary>Stands for the backend, and keeps the records of offline games.</summary>
internal sealed class SoloGameApiInMemory : ISoloGameApi
{
    private readonly List<SoloGameResultDTO> results = [];

    public IReadOnlyList<SoloGameResultDTO> Results => results;

    public Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct)
    {
        // IDs count from 1, so the record with ID 1 is at index 0. UpdateSoloGameResultAsync
        // relies on this and on nothing being removed.
        var result = new SoloGameResultDTO { Id = results.Count + 1, GameId = gameId, StartTime = Clock.UtcNow.UtcDateTime };
        results.Add(result);
        return Task.FromResult(result);
    }

    public Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct)
    {
        results[(int)result.Id - 1] = result;
        return Task.CompletedTask;
    }
}
