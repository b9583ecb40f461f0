using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Util;

public static class DownloadUtil
{
    /// <summary>Patient, because what is fetched may be large and the line slow.</summary>
    internal static Web Web { get; } = new() { Timeout = TimeSpan.FromSeconds(100) };

    /// <summary>Fetches what lies at an address. Anything but a success fails with a <see cref="DownloadException"/>.</summary>
    public static Task<byte[]> DownloadFile(string uri, CancellationToken ct = default) => Web.Bytes(uri, ct);
}
