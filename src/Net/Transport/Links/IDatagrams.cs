using System.Net;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// Sends and receives datagrams. No call waits, and any datagram may get lost. A failure is a
/// <see cref="System.Net.Sockets.SocketException"/>.
/// </summary>
public interface IDatagrams : IDisposable
{
    /// <summary>Takes the next datagram, if one has arrived, and its sender.</summary>
    bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length);

    void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver);
}

/// <summary>The network between two ends: the real one, or one that is made worse on purpose.</summary>
public interface IDatagramNetwork
{
    /// <summary>Opens a client's socket, which receives only from the server.</summary>
    IDatagrams Connect(IPEndPoint server, KcpPeerConfig config);

    /// <summary>Opens a server's socket at a port of this machine.</summary>
    IDatagrams Listen(ushort port, KcpPeerConfig config);
}
