using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Play;

/// <summary>Reports games that are played on this device, so that they count towards the goals of the signed-in user.</summary>
public sealed class SoloGameApi(ApiClient backend) : ISoloGameApi
{
    public Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct) =>
        backend.Call(GameApi.CreateSoloGameResult.With(new() { GameId = gameId }));

    public Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct) =>
        backend.Call(GameApi.UpdateSoloGameResult.With(result));
}
