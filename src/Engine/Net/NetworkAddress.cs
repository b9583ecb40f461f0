using System.Net;
using System.Net.Sockets;

namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>A server limits how much one network address may ask for, since its user may have no account.</summary>
public static class NetworkAddress
{
    /// <summary>Of the bytes of an IPv6 address, many homes can choose all but the first seven, and some all but the first six.</summary>
    private const int Home = 7, LargeHome = 6;

    /// <summary>The part of an address that stands for its user.</summary>
    public static string Of(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } => Convert.ToHexString(address.GetAddressBytes().AsSpan(0, Home)),
        _ => $"{address}",
    };

    /// <summary>The wider network around a network address. With IPv6, it is that of one large home, or of up to 256 neighbours.</summary>
    public static string Around(string network) =>
        network.Length == 2 * Home && !network.Contains('.') ? network[..(2 * LargeHome)] : network;
}
