using System.Net;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// Where datagrams leave and arrive. Nothing here ever waits, and no datagram is sure to get anywhere. A failure is a
/// <see cref="System.Net.Sockets.SocketException"/>.
/// </summary>
public interface IDatagrams : IDisposable
{
    /// <summary>Takes the next datagram, if one has arrived, and says whom it is from.</summary>
    bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length);

    void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver);
}

/// <summary>What lies between the two ends: the real network, or one that is made worse on purpose.</summary>
public interface IDatagramNetwork
{
    /// <summary>For a client, which hears from one address only.</summary>
    IDatagrams Connect(IPEndPoint server, KcpPeerConfig config);

    /// <summary>For a server, at a port of this machine.</summary>
    IDatagrams Listen(ushort port, KcpPeerConfig config);
}
