using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

/// <summary>The backend's operations for games played offline.</summary>
public interface ISoloGameApi
{
    Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct);

    Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct);
}
