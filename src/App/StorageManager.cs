using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App;

/// <summary>Where the app keeps its files.</summary>
public sealed record StorageManager(string PersistentDataPath)
{
    public string GetMediaAssetsPath() => Path.Combine(PersistentDataPath, "media_assets");

    /// <summary>The folder of the backend within the app.</summary>
    public string GetBackendPath() => Path.Combine(PersistentDataPath, "backend");

    /// <summary>The damaged database of the backend within the app, if the user hasn't read of the damage yet; null otherwise.</summary>
    public string? FindDamaged() => ZorvikService.DamagedIn(GetBackendPath()) is var damaged && File.Exists(damaged) ? damaged : null;

    /// <summary>
    /// Waits until no other program has one of the app's files to itself, or two seconds at most. For a folder of another user of this device,
    /// there is no wait.
    /// </summary>
    public Task WhenFree()
    {
        var accessible = new EnumerationOptions { IgnoreInaccessible = true };
        return Directory.Exists(PersistentDataPath)
            ? Task.WhenAll(Directory.GetFiles(PersistentDataPath, "*.json*", accessible).Select(SavedFile.WhenFree))
            : Task.CompletedTask;
    }

    /// <summary>
    /// Tries whether the app can save files and read those that it has. If not, yields the error. The user can play all the same, but what the
    /// app remembers ends with this run.
    /// </summary>
    public Exception? FindTrouble()
    {
        try
        {
            AppData.MakeFolder(PersistentDataPath);
            // A server of this machine may have a folder here, too, which can belong to another user.
            foreach (var folder in new[] { PersistentDataPath, GetMediaAssetsPath(), GetBackendPath() }.Where(Directory.Exists))
                TryToWrite(Path.Combine(folder, $"trial.{Environment.ProcessId}"));
            foreach (var file in Directory.GetFiles(PersistentDataPath))
                TryToRead(file);
            return null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return error;
        }
    }

    /// <summary>What a server is called in the names of the files that belong to it, such as "play.example.org%3A8080".</summary>
    public static string NameOf(string server) => Uri.EscapeDataString(new Uri(server).Authority);

    /// <summary>The preference in which a server has its own value, since each has its own users. Null means the backend within the app.</summary>
    public static string KeyOf(string preference, string? server) => server is null ? preference : $"{preference}.{NameOf(server)}";

    private static void TryToWrite(string path)
    {
        using var trial = File.Create(path, bufferSize: 0, FileOptions.DeleteOnClose);
        trial.WriteByte(0);
    }

    private static void TryToRead(string path)
    {
        try
        {
            File.OpenRead(path).Dispose();
        }
        catch (IOException)
        {
            // Another program has the file to itself for a moment.
        }
    }
}
