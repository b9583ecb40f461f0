namespace Tavorin.Zorvik.App.Updates;

/// <summary>What names this build, and the backend that it speaks to.</summary>
public static class AppInfo
{
    public static string CurrentVersion => $"{AppVersion.Text} ({AppVersion.Build})";

    /// <summary>The first part of the host's name: "dev" at https://dev.example.org/service.</summary>
    /// <param name="basePath">Where every address of the backend begins.</param>
    public static string GetCurrentApiName(string basePath)
    {
        var server = new Uri(basePath);
        return server.IsLoopback || basePath.Contains("http://localhost", StringComparison.Ordinal) ? "LOCAL" : server.Host.Split('.')[0];
    }
}
