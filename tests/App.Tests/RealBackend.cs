using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Tests;

/// <summary>A real backend within the test, which notes what was asked of it.</summary>
internal sealed class RealBackend : DelegatingHandler
{
    private readonly string folder = Directory.CreateTempSubdirectory("backend-").FullName;

    public RealBackend()
    {
        InnerHandler = new OtherThread(new InProcess(new ZorvikService(new ServiceSettings(folder))));
        Client = new ApiClient(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, new Web(this));
    }

    public ApiClient Client { get; }

    /// <summary>Such as "/game/list_games", in the order in which they were answered.</summary>
    public List<string> Requests { get; } = [];

    public string MediaFolder => Path.Combine(folder, "media");

    /// <summary>What an app has after each start.</summary>
    public MediaAssetManager StartMedia() => new(MediaFolder, new Web(this));

    /// <summary>What the backend tells all apps from now on.</summary>
    public void Tell(string notices) => File.WriteAllText(Path.Combine(folder, "notices.json"), notices);

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        var reply = await base.SendAsync(request, cancellationToken);
        lock (Requests)
            Requests.Add(request.RequestUri!.AbsolutePath[ZorvikRemoteConfig.ServicePath.Length..]);
        return reply;
    }
}
