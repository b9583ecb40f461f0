namespace Tavorin.Zorvik.Backend.Client;

/// <summary>Where the app finds its backend.</summary>
/// <param name="server">Its scheme, host and port. The gatekeeper is there, too.</param>
public sealed class ZorvikRemoteConfig(string server)
{
    /// <summary>Where every address of the backend begins on its server.</summary>
    public const string ServicePath = "/zorvik-gateway/marketplace/v1";

    public string GatekeeperBasePath { get; } = BasePathOn(server);

    public string BasePath { get; private set; } = BasePathOn(server);

    /// <summary>The gatekeeper may send the app elsewhere.</summary>
    public void UpdateBasePath(string newBasePath) => BasePath = newBasePath;

    internal static string BasePathOn(string server) => server.TrimEnd('/') + ServicePath;
}
