using System.Net;
using System.Net.Sockets;

namespace Tavorin.Nimbrel.Tests;

/// <summary>Finds ports for the servers of tests.</summary>
internal static class Ports
{
    private const int First = 10_000;

    /// <summary>The system gives this port and higher ones to clients, which could take one between the search and its use.</summary>
    private const int FirstOfClients = 32_768;

    /// <summary>A port that is free for UDP and TCP.</summary>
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
                // Another program has this port.
            }
        }
    }
}
