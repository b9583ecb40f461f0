namespace Tavorin.Zorvik.App.Updates;

/// <summary>The version of this build, and a short name for its backend.</summary>
public static class AppInfo
{
    public static string CurrentVersion => $"{AppVersion.Text} ({AppVersion.Build})";

    /// <summary>The first part of the host's name, such as "dev" at https://dev.example.org/service. A host without a name has its address.</summary>
    /// <param name="basePath">The address with which all requests to the backend begin.</param>
    public static string GetCurrentApiName(string basePath)
    {
        var server = new Uri(basePath);
        return server.IsLoopback || basePath.Contains("http://localhost", StringComparison.Ordinal) ? "LOCAL"
            : server.HostNameType == UriHostNameType.Dns ? server.Host.Split('.')[0]
            : server.Host;
    }
}
