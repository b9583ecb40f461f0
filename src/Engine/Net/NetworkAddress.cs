using System.Net;
using System.Net.Sockets;

namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>A server limits how much one network address may ask for, since its user may have no account.</summary>
public static class NetworkAddress
{
    /// <summary>The part of an address that stands for its user. Of an IPv6 address, many homes can choose all but the first 56 bits.</summary>
    public static string Of(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } => Convert.ToHexString(address.GetAddressBytes().AsSpan(0, 7)),
        _ => $"{address}",
    };
}
