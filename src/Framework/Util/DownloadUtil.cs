using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Util;

public static class DownloadUtil
{
    /// <summary>The time limit is long, because files may be large and the connection slow.</summary>
    internal static Web Web { get; } = new() { Timeout = TimeSpan.FromSeconds(100) };

    /// <summary>Downloads a file. Anything but a success throws a <see cref="DownloadException"/>.</summary>
    public static Task<byte[]> DownloadFile(string uri, CancellationToken ct = default) => Web.Bytes(uri, ct);
}
