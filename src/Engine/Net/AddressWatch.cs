using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Runtime.CompilerServices;

namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>
/// Ends connections when this machine loses the address that they come from, such as when a laptop is taken from its dock. No answer can reach
/// them any more, so requests would wait for their time-out.
/// </summary>
public static class AddressWatch
{
    /// <summary>Closed sockets stay here until the next garbage collection.</summary>
    private static readonly ConditionalWeakTable<Socket, object?> Sockets = [];

    /// <summary>One listener serves all connections, and is never removed: .NET can hang when that happens while it is called.</summary>
    static AddressWatch()
    {
        try
        {
            NetworkChange.NetworkAddressChanged += (_, _) => EndLost(IsOwn);
            // On Linux, a lost IPv6 address only raises this one.
            NetworkChange.NetworkAvailabilityChanged += (_, _) => EndLost(IsOwn);
        }
        catch (NetworkInformationException error)
        {
            // Some sandboxes don't let a program listen.
            Log.Warning($"After a change of the network, requests may have to wait for their time-out: {error.Message}");
        }
    }

    public static void Add(Socket socket) => Sockets.Add(socket, null);

    /// <summary>Ends the connections from lost addresses, and those that are still being made.</summary>
    /// <param name="isOwn">Whether this machine still has an address.</param>
    public static void EndLost(Func<IPAddress, bool> isOwn)
    {
        foreach (var (socket, _) in Sockets)
        {
            try
            {
                if (!socket.Connected)
                    socket.Dispose();
                else if (!isOwn(((IPEndPoint)socket.LocalEndPoint!).Address))
                    // To the request, this looks as if the server had closed the connection.
                    socket.Shutdown(SocketShutdown.Both);
            }
            catch (Exception error) when (error is ObjectDisposedException or SocketException)
            {
                // The connection has ended already.
            }
        }
    }

    /// <summary>Whether this machine has an address.</summary>
    public static bool IsOwn(IPAddress address)
    {
        using var probe = new Socket(address.AddressFamily, SocketType.Dgram, ProtocolType.Udp);
        try
        {
            probe.Bind(new IPEndPoint(address, 0));
            return true;
        }
        catch (SocketException error) when (error.SocketErrorCode is SocketError.AddressNotAvailable or SocketError.SocketError)
        {
            // The second error is the one for a link-local address whose network device is gone.
            return false;
        }
    }
}
