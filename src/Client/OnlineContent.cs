using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client;

/// <summary>Brings what the backend and the catalogs have to show. The app runs on meanwhile, and without it.</summary>
internal sealed class OnlineContent
{
    private readonly LaunchOptions options;
    private readonly ApiClient backend;

    public OnlineContent(string folder, LaunchOptions options)
    {
        this.options = options;
        Web = new Web(new OtherThread(options.Server is null
            ? new InProcess(new Lazy<ZorvikService>(() => new(new ServiceSettings(Path.Combine(folder, "backend")))))
            : new SocketsHttpHandler { MaxConnectionsPerServer = 16 }));
        Media = new MediaAssetManager(Path.Combine(folder, "media_assets"), Web);
        backend = new ApiClient(new Configuration { BasePath = new ZorvikRemoteConfig(options.Server ?? InProcess.Server).BasePath }, Web);
    }

    /// <summary>The way to the backend, for its pictures as for everything else.</summary>
    public Web Web { get; }

    public MediaAssetManager Media { get; }

    public async Task Load(CancellationToken ct)
    {
        var games = new GameCatalogManager(backend, Media);
        DI.Register(games);
        DI.Register(new ServerMessages(backend, Media));
        // The first picture goes first.
        await Clock.NextFrame(ct);
        await Clock.NextFrame(ct);
        var lists = options.Content ?? (options.Server is { } server ? $"{server.TrimEnd('/')}/content" : null);
        var catalogs = DI.Get<ContentCatalogs>();
        var paths = await ContentCatalogLoader.LoadPaths(
            catalogs, lists is null ? null : MainRemoteContentCatalogPaths.In(lists).GetForCurrentPlatform());
        await RemoteContentLoader.LoadRemoteCatalogs(catalogs, paths, ct);
        await games.Initialize(ct);
    }
}
