namespace Tavorin.Zorvik.Backend;

/// <summary>Where each platform finds its list of content catalogs. Platforms without a list of their own take that of OSX.</summary>
public sealed record MainRemoteContentCatalogPaths(string Android, string Ios, string Osx)
{
    public string this[string platform]
    {
        get
        {
            switch (platform)
            {
                case "android":
                    return Android;
                case "ios":
                    return Ios;
                case "osx":
                    return Osx;
                case "editor":
                    Log.Warning("There are no catalogs for the editor; those for osx are used.");
                    return Osx;
                default:
                    Log.Error($"There are no catalogs for the platform \"{platform}\"; those for osx are used.");
                    return Osx;
            }
        }
    }

    public static string GetCurrentPlatform() =>
        OperatingSystem.IsAndroid() ? "android"
        : OperatingSystem.IsIOS() ? "ios"
        : OperatingSystem.IsMacOS() ? "osx"
        : OperatingSystem.IsWindows() ? "windows" : "linux";

    public string GetForCurrentPlatform() => this[GetCurrentPlatform()];
}
