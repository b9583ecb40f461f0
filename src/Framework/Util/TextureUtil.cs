using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Util;

public static class TextureUtil
{
    /// <summary>Downloads a picture. If that fails, it logs the error and returns null, since a page also looks right without the picture.</summary>
    /// <param name="url">The picture's address.</param>
    /// <param name="ct">Cancels the download.</param>
    /// <param name="web">The client to download with, by default the app's own.</param>
    /// <param name="mostPixels">Larger pictures count as unreadable.</param>
    public static async Task<Picture?> GetRemoteTexture(
        string url, CancellationToken ct = default, Web? web = null, int mostPixels = Picture.MostPixels)
    {
        try
        {
            if (await (web ?? DownloadUtil.Web).Picture(url, mostPixels, ct) is { } picture)
                return picture;
            Log.Error($"What came is not a picture, or too large, URL:{url}");
        }
        catch (DownloadException error)
        {
            Log.Error($"{error.Reason}, URL:{url}");
        }
        return null;
    }
}
