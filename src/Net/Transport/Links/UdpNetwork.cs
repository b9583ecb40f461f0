using System.Net;
using System.Net.Sockets;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>The real network.</summary>
public sealed class UdpNetwork : IDatagramNetwork
{
    /// <summary>Windows has this number for the switch in <see cref="IgnoreVanished"/>, SIO_UDP_CONNRESET.</summary>
    private const int ReportVanished = unchecked((int)0x9800000C);

    public IDatagrams Connect(IPEndPoint server, KcpPeerConfig config)
    {
        var socket = Open(server.AddressFamily, config);
        try
        {
            socket.Connect(server);
        }
        catch (SocketException)
        {
            socket.Dispose();
            throw;
        }
        return new ConnectedDatagrams(socket);
    }

    public IDatagrams Listen(ushort port, KcpPeerConfig config)
    {
        var isV6 = config.DualMode && Socket.OSSupportsIPv6;
        var socket = Open(isV6 ? AddressFamily.InterNetworkV6 : AddressFamily.InterNetwork, config);
        try
        {
            IgnoreVanished(socket);
            if (isV6)
                AcceptBoth(socket);
            socket.Bind(new IPEndPoint(isV6 ? IPAddress.IPv6Any : IPAddress.Any, port));
        }
        catch (SocketException error)
        {
            socket.Dispose();
            throw new SocketException((int)error.SocketErrorCode, $"UDP port {port}: {error.Message}");
        }
        return new ListeningDatagrams(socket);
    }

    private static Socket Open(AddressFamily family, KcpPeerConfig config)
    {
        var socket = new Socket(family, SocketType.Dgram, ProtocolType.Udp) { Blocking = false };
        var (received, sent) = (socket.ReceiveBufferSize, socket.SendBufferSize);
        try
        {
            socket.ReceiveBufferSize = config.RecvBufferSize;
            socket.SendBufferSize = config.SendBufferSize;
        }
        catch (SocketException)
        {
            Log.Warning($"Kcp: failed to set Socket RecvBufSize = {config.RecvBufferSize} SendBufSize = {config.SendBufferSize}");
        }
        if (config.DebugLog)
        {
            Log.Info(
                $"Kcp: RecvBuf = {received}=>{socket.ReceiveBufferSize} ({socket.ReceiveBufferSize / received}x) "
                + $"SendBuf = {sent}=>{socket.SendBufferSize} ({socket.SendBufferSize / sent}x)");
        }
        return socket;
    }

    /// <summary>On Windows, after one device has gone, the next datagram from any device would fail.</summary>
    private static void IgnoreVanished(Socket socket)
    {
        if (OperatingSystem.IsWindows())
            socket.IOControl(ReportVanished, new byte[sizeof(int)], null);
    }

    private static void AcceptBoth(Socket socket)
    {
        try
        {
            socket.DualMode = true;
        }
        catch (SocketException error)
        {
            Log.Warning($"Failed to set Dual Mode, continuing with IPv6 without Dual Mode. Error: {error.Message}");
        }
    }

    /// <summary>A client's socket. It also learns when no program listens at the server's port.</summary>
    private sealed class ConnectedDatagrams(Socket socket) : IDatagrams
    {
        public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
        {
            length = socket.Receive(datagram, SocketFlags.None, out var error);
            return IsDone(error);
        }

        public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
        {
            socket.Send(datagram, SocketFlags.None, out var error);
            // The refusal belongs to an earlier datagram. The one for this datagram is found when reading.
            if (error == SocketError.ConnectionRefused)
                socket.Send(datagram, SocketFlags.None, out error);
            IsDone(error);
        }

        public void Dispose() => socket.Dispose();

        private static bool IsDone(SocketError error) => error switch
        {
            SocketError.Success => true,
            SocketError.WouldBlock => false,
            _ => throw new SocketException((int)error),
        };
    }

    /// <summary>
    /// A server's socket. To ask the system before each datagram whether there is one, or room for one, would take as long as the datagram
    /// itself. So the server asks only before the first, and an error tells the end.
    /// </summary>
    private sealed class ListeningDatagrams(Socket socket) : IDatagrams
    {
        private bool hasMore;

        public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
        {
            length = 0;
            if (!hasMore && !socket.Poll(0, SelectMode.SelectRead))
                return false;
            // Any failure ends the reading, too.
            hasMore = false;
            try
            {
                length = socket.ReceiveFrom(datagram, SocketFlags.None, sender);
                hasMore = true;
            }
            catch (SocketException error) when (error.SocketErrorCode == SocketError.WouldBlock)
            {
            }
            return hasMore;
        }

        public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
        {
            try
            {
                socket.SendTo(datagram, SocketFlags.None, receiver);
            }
            catch (SocketException error) when (error.SocketErrorCode == SocketError.WouldBlock)
            {
                // The system has no room for the datagram. It is lost, as it might be anywhere on its way.
            }
        }

        public void Dispose() => socket.Dispose();
    }
}
