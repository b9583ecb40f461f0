namespace Tavorin.Zorvik.Backend.Client;

/// <summary>The addresses of the app's backend.</summary>
/// <param name="server">The backend's scheme, host and port. The gatekeeper has the same ones.</param>
public sealed class ZorvikRemoteConfig(string server)
{
    /// <summary>The path on the server with which every address of the backend begins.</summary>
    public const string ServicePath = "/zorvik-gateway/marketplace/v1";

    public string GatekeeperBasePath { get; } = BasePathOn(server);

    public string BasePath { get; private set; } = BasePathOn(server);

    /// <summary>Sets another address for the backend, which the gatekeeper may name.</summary>
    public void UpdateBasePath(string newBasePath) => BasePath = newBasePath;

    internal static string BasePathOn(string server) => server.TrimEnd('/') + ServicePath;
}
