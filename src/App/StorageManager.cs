using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App;

/// <summary>Where the app keeps its files.</summary>
public sealed record StorageManager(string PersistentDataPath)
{
    public string GetMediaAssetsPath() => Path.Combine(PersistentDataPath, "media_assets");

    /// <summary>Waits until no other program has one of the app's files to itself, or two seconds at most.</summary>
    public Task WhenFree() => Directory.Exists(PersistentDataPath)
        ? Task.WhenAll(Directory.GetFiles(PersistentDataPath, "*.json*").Select(SavedFile.WhenFree))
        : Task.CompletedTask;

    /// <summary>What a server is called in the names of the files that belong to it, such as "play.example.org%3A8080".</summary>
    public static string NameOf(string server) => Uri.EscapeDataString(new Uri(server).Authority);

    /// <summary>The preference in which a server has its own value, since each has its own users. Null means the backend within the app.</summary>
    public static string KeyOf(string preference, string? server) => server is null ? preference : $"{preference}.{NameOf(server)}";
}
