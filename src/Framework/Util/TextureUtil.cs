using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Util;

public static class TextureUtil
{
    /// <summary>Fetches a picture. One that cannot be had is logged and comes back as none: a page looks right without it.</summary>
    public static async Task<Picture?> GetRemoteTexture(string url, CancellationToken ct = default)
    {
        try
        {
            var file = await DownloadUtil.DownloadFile(url, ct);
            return await Task.Run(() => Picture.Decode(file), ct);
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            Log.Error($"{error.Message}, URL:{url}");
            return null;
        }
    }
}
