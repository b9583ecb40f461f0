namespace Tavorin.Zorvik.App.Updates;

/// <summary>What names this build, and the backend that it speaks to.</summary>
public static class AppInfo
{
    public static string CurrentVersion => $"{AppVersion.Text} ({AppVersion.Build})";

    /// <summary>The first part of the host's name, such as "dev" at https://dev.example.org/service. A host without a name has its address.</summary>
    /// <param name="basePath">Where every address of the backend begins.</param>
    public static string GetCurrentApiName(string basePath)
    {
        var server = new Uri(basePath);
        return server.IsLoopback || basePath.Contains("http://localhost", StringComparison.Ordinal) ? "LOCAL"
            : server.HostNameType == UriHostNameType.Dns ? server.Host.Split('.')[0]
            : server.Host;
    }
}
