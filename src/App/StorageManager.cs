namespace Tavorin.Zorvik.App;

/// <summary>Where the app keeps its files.</summary>
public sealed record StorageManager(string PersistentDataPath)
{
    public string GetMediaAssetsPath() => Path.Combine(PersistentDataPath, "media_assets");
}
