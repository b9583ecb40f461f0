using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Play;

/// <summary>The games that the backend offers. Their pictures are fetched before a screen needs them.</summary>
public sealed class GameCatalogManager(ApiClient backend, MediaAssetManager media) : IGameCodes
{
    /// <summary>Raised when the list has been replaced.</summary>
    public event Action? OnUpdated;

    /// <summary>In the backend's order; empty until the backend has answered.</summary>
    public IReadOnlyList<GamesData> GameList
    {
        get;
        set
        {
            field = value;
            OnUpdated?.Invoke();
        }
    } = [];

    /// <summary>The backend's number of a game; 0 if it doesn't know the game.</summary>
    public long GetGameId(string gameCode) => GameList.FirstOrDefault(game => game.GameCode == gameCode)?.GameId ?? 0;

    /// <summary>Reads the games. Once begun, it can't be cancelled, and it never fails.</summary>
    public async Task Initialize(CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        await TryFetchGameList();
    }

    /// <summary>Reads the games if there are none yet.</summary>
    public Task Refresh() => GameList.Count == 0 ? TryFetchGameList() : Task.CompletedTask;

    public string? CodeOf(long gameId) => GameList.FirstOrDefault(game => game.GameId == gameId)?.GameCode;

    private Task TryFetchGameList() => AppManager.Try(async () =>
    {
        IReadOnlyList<GamesData> games = [.. (await backend.Call(GameApi.GetGamesList)).Select(game => new GamesData(game))];
        GameList = games;
        // The sign-in waits for the list, but not for the pictures.
        CacheMediaAssets(games).Forget();
    });

    private async Task CacheMediaAssets(IReadOnlyList<GamesData> games)
    {
        foreach (var game in games)
        {
            if (game.CatalogImage is { } picture)
                await media.CacheMediaAsset(picture);
        }
    }
}
