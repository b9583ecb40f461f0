namespace Tavorin.Zorvik.Backend;

/// <summary>The address of each platform's list of content catalogs. Platforms without a list of their own use that of OSX.</summary>
public sealed record MainRemoteContentCatalogPaths(string Android, string Ios, string Osx, string Linux, string Windows)
{
    /// <summary>All platforms that have a list.</summary>
    public static readonly IReadOnlyList<string> Platforms = ["android", "ios", "osx", "linux", "windows"];

    public string this[string platform] => platform switch
    {
        "android" => Android,
        "ios" => Ios,
        "osx" => Osx,
        "linux" => Linux,
        "windows" => Windows,
        _ => UseThoseOfOsx(platform),
    };

    /// <summary>The addresses of lists that lie in one folder, on this machine or on the web.</summary>
    public static MainRemoteContentCatalogPaths In(string folder)
    {
        var lists = Platforms.Select(platform => $"{folder.TrimEnd('/')}/{FileFor(platform)}").ToArray();
        return new(lists[0], lists[1], lists[2], lists[3], lists[4]);
    }

    /// <summary>The file name of a platform's list in that folder.</summary>
    public static string FileFor(string platform) => $"catalogs_{platform}.json";

    public static string GetCurrentPlatform() =>
        OperatingSystem.IsAndroid() ? "android"
        : OperatingSystem.IsIOS() ? "ios"
        : OperatingSystem.IsMacOS() ? "osx"
        : OperatingSystem.IsWindows() ? "windows" : "linux";

    public string GetForCurrentPlatform() => this[GetCurrentPlatform()];

    private string UseThoseOfOsx(string platform)
    {
        if (platform == "editor")
            Log.Warning("There are no catalogs for the editor; those for osx are used.");
        else
            Log.Error($"There are no catalogs for the platform \"{platform}\"; those for osx are used.");
        return Osx;
    }
}
