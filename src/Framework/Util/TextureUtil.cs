using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Util;

public static class TextureUtil
{
    /// <summary>Fetches a picture. One that cannot be had is logged and comes back as none: a page looks right without it.</summary>
    /// <param name="url">Where it lies.</param>
    /// <param name="ct">Ends the wait.</param>
    /// <param name="web">The way there; the plain one if not told.</param>
    public static async Task<Picture?> GetRemoteTexture(string url, CancellationToken ct = default, Web? web = null)
    {
        try
        {
            if (await (web ?? DownloadUtil.Web).Picture(url, ct) is { } picture)
                return picture;
            Log.Error($"What came is not a picture, URL:{url}");
        }
        catch (DownloadException error)
        {
            Log.Error($"{error.Reason}, URL:{url}");
        }
        return null;
    }
}
