namespace Tavorin.Zorvik.Net.Transport;

internal static class TransportAddress
{
    /// <summary>The port that an address names, or the one that the transport is set to.</summary>
    public static ushort GetPort(Uri address, string scheme, ushort port)
    {
        if (address.Scheme != scheme)
            throw new ArgumentException($"Invalid url {address}, use {scheme}://host:port instead", "uri");
        return address.Port > 0 ? (ushort)address.Port : port;
    }
}
