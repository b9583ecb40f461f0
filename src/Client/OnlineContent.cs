using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Client;

/// <summary>Brings what the backend and the catalogs have to show. The app runs on meanwhile, and without it.</summary>
internal sealed class OnlineContent
{
    private readonly LaunchOptions options;
    private readonly ApiClient backend;

    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="options">May name other places to look.</param>
    /// <param name="access">The way to the backend, for its pictures as for everything else.</param>
    public OnlineContent(string folder, LaunchOptions options, BackendAccess access)
    {
        (this.options, backend) = (options, access.Client);
        Media = new MediaAssetManager(Path.Combine(folder, "media_assets"), access.Web);
    }

    public MediaAssetManager Media { get; }

    public async Task Load(CancellationToken ct)
    {
        DI.Register(new GameCatalogManager(backend, Media));
        DI.Register(new ServerMessages(backend, Media));
        // The first picture goes first.
        await Clock.NextFrame(ct);
        await Clock.NextFrame(ct);
        var lists = options.Content ?? (options.Server is { } server ? $"{server.TrimEnd('/')}/content" : null);
        var catalogs = DI.Get<ContentCatalogs>();
        var paths = await ContentCatalogLoader.LoadPaths(
            catalogs, lists is null ? null : MainRemoteContentCatalogPaths.In(lists).GetForCurrentPlatform());
        await RemoteContentLoader.LoadRemoteCatalogs(catalogs, paths, ct);
    }
}
