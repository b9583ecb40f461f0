namespace Tavorin.Nimbrel.Util;

public static class DownloadUtil
{
    private static readonly HttpClient Http = new();

    /// <summary>Fetches what lies at an address; anything but a success fails with its reason.</summary>
    public static Task<byte[]> DownloadFile(string uri, CancellationToken ct = default) => Http.GetByteArrayAsync(uri, ct);
}
