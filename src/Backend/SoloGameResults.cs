namespace Tavorin.Zorvik.Backend;

/// <summary>The record of a game played offline. The backend gives out the ids and the start, the app adds how it ended.</summary>
public sealed record SoloGameResultDTO(long Id, long UserId, long GameId, DateTime StartTime)
{
    public DateTime? EndTime { get; init; }

    public IReadOnlyDictionary<string, string> Data { get; init; } = new Dictionary<string, string>();
}

/// <summary>What the backend offers for games played offline.</summary>
public interface ISoloGameApi
{
    Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct);

    Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct);
}
