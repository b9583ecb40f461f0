using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Access;

/// <summary>The connections to the backend, which is within the app or on a server. All of them work on other threads.</summary>
/// <param name="Client">Sends requests as the signed-in user.</param>
/// <param name="AskGatekeeper">Asks the gatekeeper where the backend is, and whether it is open.</param>
/// <param name="Events">Receives the backend's events.</param>
/// <param name="Web">Fetches pictures, from the backend and from elsewhere.</param>
/// <param name="Server">Scheme, host and port of the server, which has its own users; null if the backend is within the app.</param>
public sealed record BackendAccess(
    ApiClient Client, Func<Task<ApplicationInfo>> AskGatekeeper, PushService Events, Web Web, string? Server = null) : IDisposable
{
    /// <summary>The features of an app with its backend within. It has no game server, so all games are offline.</summary>
    public static readonly string[] OfflineGames = [.. Games.All.Select(game => game.OfflineFlag)];

    /// <summary>What else than <see cref="Web"/> has connections.</summary>
    private Web? Requests { get; init; }

    /// <summary>Whether the backend is within the app. Then its only users are those of this device.</summary>
    public bool IsAlone => Server is null;

    /// <summary>Closes the connections. Requests that wait for an answer fail.</summary>
    public void Dispose()
    {
        Web.Dispose();
        Requests?.Dispose();
    }

    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="server">Scheme, host and port of a server; null for the backend within the app.</param>
    public static BackendAccess To(string folder, string? server)
    {
        var addresses = new ZorvikRemoteConfig(server ?? InProcess.Server);
        var settings = new Configuration { BasePath = addresses.BasePath };
        if (server is not null)
        {
            var connection = new EventConnection(settings, Straight());
            var pictures = new SocketsHttpHandler { ConnectCallback = AnyAddress.Open, MaxConnectionsPerServer = 16 };
            return Through(new SecondTry(Straight()), connection.Listen) with { Web = new Web(new OtherThread(pictures)) };
        }
        var service = new Lazy<ZorvikService>(() =>
        {
            var own = new ZorvikService(
                new ServiceSettings(new StorageManager(folder).GetBackendPath()) { IsWithinApp = true, Flags = OfflineGames });
            own.MendDatabase();
            return own;
        });
        var within = Through(new InProcess(service), async (pushToken, tell, ct) =>
        {
            using var listening = service.Value.Listen(pushToken, last: null, one => tell(one.ToData()));
            await AsyncUtil.Infinite(ct);
        });
        return within with { AskGatekeeper = () => Task.Run(AskWithin) };

        // If the backend within the app can't be opened, the user reads why, since only the user can mend that.
        async Task<ApplicationInfo> AskWithin()
        {
            var info = await within.AskGatekeeper();
            return info.Status == ApplicationInfo.ServerStatus.Undetermined ? info with { Message = service.Value.FindTrouble() } : info;
        }

        // Requests carry passwords and private texts. A server that could redirect them might send them to any device of the user's own network.
        static SocketsHttpHandler Straight() =>
            new() { ConnectCallback = AnyAddress.Open, AllowAutoRedirect = false, MaxConnectionsPerServer = 16 };

        BackendAccess Through(HttpMessageHandler way, PushService events)
        {
            var web = new Web(new OtherThread(way));
            var gatekeeper = new ApiClient(new Configuration { BasePath = addresses.GatekeeperBasePath }, web);
            return new BackendAccess(
                new ApiClient(settings, web),
                // The first request compiles much code, so it is made on another thread, too.
                () => Task.Run(() => GatekeeperService.Get(gatekeeper)),
                (pushToken, tell, ct) => Task.Run(() => events(pushToken, tell, ct), ct),
                web,
                server)
            {
                Requests = web,
            };
        }
    }
}
