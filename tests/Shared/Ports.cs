using System.Net;
using System.Net.Sockets;

namespace Tavorin.Nimbrel.Tests;

/// <summary>Where the servers of tests listen.</summary>
internal static class Ports
{
    private const int First = 10_000;

    /// <summary>From here on the system gives ports to clients, which could take one between the search and its use.</summary>
    private const int FirstOfClients = 32_768;

    /// <summary>A port that nobody uses, over UDP or TCP.</summary>
    public static ushort FindFree()
    {
        while (true)
        {
            var place = new IPEndPoint(IPAddress.Any, Random.Shared.Next(First, FirstOfClients));
            try
            {
                using var udp = new UdpClient(place);
                using var tcp = new TcpListener(place);
                tcp.Start();
                return (ushort)place.Port;
            }
            catch (SocketException)
            {
                // Somebody else is there.
            }
        }
    }
}
