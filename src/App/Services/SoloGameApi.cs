using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Services;

/// <summary>Lets games that are played on this device count towards the goals of the signed-in user.</summary>
/// <param name="getBackend">Waits until somebody is signed in: the first game may begin before.</param>
public sealed class SoloGameApi(Func<Task<ApiClient>> getBackend) : ISoloGameApi
{
    public async Task<SoloGameResultDTO> CreateSoloGameResultAsync(long gameId, CancellationToken ct) =>
        await (await getBackend()).Call(GameApi.CreateSoloGameResult.With(new() { GameId = gameId }));

    public async Task UpdateSoloGameResultAsync(SoloGameResultDTO result, CancellationToken ct) =>
        await (await getBackend()).Call(GameApi.UpdateSoloGameResult.With(result));
}
