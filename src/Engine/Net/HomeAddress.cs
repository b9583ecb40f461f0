using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>The address of this machine for other devices at home.</summary>
public static class HomeAddress
{
    /// <summary>
    /// Finds the address at which other devices reach a port of this machine; null if there is none. A network with a router goes first: the others
    /// may be those of a VPN, or of virtual machines.
    /// </summary>
    public static IPAddress? Find(int port)
    {
        try
        {
            var open = IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Where(place => place.Port == port).ToList();
            return NetworkInterface.GetAllNetworkInterfaces()
                .Where(network => network.OperationalStatus == OperationalStatus.Up)
                .OrderByDescending(network => network.NetworkInterfaceType is NetworkInterfaceType.Ethernet or NetworkInterfaceType.Wireless80211)
                .ThenByDescending(network => network.GetIPProperties().GatewayAddresses.Count > 0)
                .SelectMany(network => network.GetIPProperties().UnicastAddresses.Select(own => own.Address).OrderBy(own => own.AddressFamily))
                .FirstOrDefault(own => !IPAddress.IsLoopback(own) && !own.IsIPv6LinkLocal && open.Exists(place => Includes(place.Address, own)));
        }
        catch (NetworkInformationException)
        {
            // Some sandboxes don't let a program look.
            return null;
        }
    }

    private static bool Includes(IPAddress listener, IPAddress own) =>
        listener.Equals(own) || listener.Equals(IPAddress.IPv6Any)
        || (listener.Equals(IPAddress.Any) && own.AddressFamily == AddressFamily.InterNetwork);
}
