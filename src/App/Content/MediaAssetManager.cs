using System.Security.Cryptography;
using System.Text;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Content;

/// <summary>
/// Fetches pictures and texts from addresses, and saves each in a file. A saved file is used as long as it has the size that
/// the backend tells. The caller has to dispose of the pictures.
/// </summary>
/// <param name="mediaAssetsBasePath">The folder of the saved files.</param>
/// <param name="web">Fetches from the backend, and from other addresses, too.</param>
public sealed class MediaAssetManager(string mediaAssetsBasePath, Web web)
{
    private const int EmptyPictureSize = 64;

    private readonly Lock writing = new();

    /// <summary>How often all files were deleted. A file that was asked for before that isn't saved any more.</summary>
    private volatile int deletions;

    /// <summary>Null if there is no address, or if the picture can't be fetched. The log tells why.</summary>
    public Task<Picture?> GetMediaAssetSprite(AssetData? asset) => GetMediaAssetSprite(asset?.Url, asset?.SizeInBytes ?? 0);

    public Task<Picture?> GetMediaAssetSprite(string? url, long sizeInBytes) => Try(() => GetMediaAssetTexture2D(url, sizeInBytes));

    /// <summary>A user's photo. Null also if the file is no picture, or a huge one: a page may show those of many friends.</summary>
    public Task<Picture?> GetProfilePhoto(AssetData? photo) => Try(async () =>
    {
        if (string.IsNullOrEmpty(photo?.Url))
            return null;
        var file = await Load(photo.Url, photo.SizeInBytes);
        return await Task.Run(() => Picture.Decode(file, ProfilePhoto.MostPixels));
    });

    /// <summary>Fails if nothing can be fetched from the address. A file that is no picture gives an empty one.</summary>
    public async Task<Picture?> GetMediaAssetTexture2D(string? url, long sizeInBytes)
    {
        if (string.IsNullOrEmpty(url))
            return null;
        var file = await Load(url, sizeInBytes);
        return file.Length == 0 ? null : await Task.Run(() => Picture.Decode(file) ?? Picture.Draw(EmptyPictureSize, EmptyPictureSize, _ => { }));
    }

    public Task<string?> GetMediaAssetTextAsset(AssetData? asset) => GetMediaAssetTextAsset(asset?.Url, asset?.SizeInBytes ?? 0);

    public Task<string?> GetMediaAssetTextAsset(string? url, long sizeInBytes) => Try(async () =>
    {
        if (string.IsNullOrEmpty(url))
            return null;
        using var text = new StreamReader(new MemoryStream(await Load(url, sizeInBytes)));
        return text.ReadToEnd();
    });

    /// <summary>Fetches a picture in advance, so that a screen can show it at once. It never fails.</summary>
    public Task CacheMediaAsset(AssetData asset) => Try<object>(async () =>
    {
        var path = GetMediaAssetCachePath(asset.Url!);
        if (!IsCached(path, asset.SizeInBytes))
            await Download(asset.Url!, path, deletions);
        return null;
    });

    /// <summary>Deletes all saved files, such as the photos of the last user and of friends. Those that are needed are fetched again.</summary>
    public Task DeleteAll()
    {
        deletions++;
        return Task.Run(() =>
        {
            lock (writing)
            {
                foreach (var file in Directory.Exists(mediaAssetsBasePath) ? Directory.GetFiles(mediaAssetsBasePath) : [])
                    TryWith(file, () => File.Delete(file));
            }
        });
    }

    /// <summary>Reads the file at an address. With a size of 0, it is fetched each time.</summary>
    public async Task<byte[]> Load(string url, long sizeInBytes)
    {
        var (path, before) = (GetMediaAssetCachePath(url), deletions);
        return await Task.Run(() => IsCached(path, sizeInBytes) ? File.ReadAllBytes(path) : null) ?? await Download(url, path, before);
    }

    public string GetMediaAssetCachePath(string url) => Path.Combine(mediaAssetsBasePath, GetHash(url));

    /// <summary>
    /// The name under which an address is saved. It lacks the last byte of the
    /// hash, and has to stay so: people's devices have files with these names.
    /// </summary>
    internal static string GetHash(string url) => Convert.ToHexString(SHA1.HashData(Encoding.UTF8.GetBytes(url)).AsSpan()[..^1]);

    /// <summary>After a power cut, a file may have the right size but hold only zeros. No picture and no text begins with a zero.</summary>
    private static bool IsCached(string path, long sizeInBytes)
    {
        if (new FileInfo(path) is not { Exists: true } file || file.Length != sizeInBytes)
            return false;
        using var content = file.OpenRead();
        return content.ReadByte() != 0;
    }

    private static async Task<T?> Try<T>(Func<Task<T?>> load)
        where T : class
    {
        try
        {
            return await load();
        }
        catch (Exception error)
        {
            Log.Exception(error);
            return null;
        }
    }

    /// <param name="url">The address of the file.</param>
    /// <param name="path">Where to save it.</param>
    /// <param name="before">How often all files had been deleted when this one was asked for.</param>
    private async Task<byte[]> Download(string url, string path, int before)
    {
        var file = await web.Bytes(url);
        if (file.Length > 0)
            await Task.Run(Keep);
        return file;

        void Keep()
        {
            // Two requests for the same address may save their files at once.
            lock (writing)
            {
                if (deletions == before)
                    TryWith(path, () =>
                    {
                        Directory.CreateDirectory(mediaAssetsBasePath);
                        WholeFile.Write(path, file);
                    });
            }
        }
    }

    /// <summary>Changes a file. If that fails, such as on a full disk, the app goes on, since it can fetch each file again.</summary>
    private static void TryWith(string path, Action change)
    {
        try
        {
            change();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The fetched file {path} can't be saved or deleted: {error.Message}");
        }
    }
}
