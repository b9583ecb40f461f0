using System.Buffers;
using System.Net;
using System.Net.Sockets;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport.Kcp;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>One socket, with the connections that run over it.</summary>
internal abstract class KcpEnd(KcpTransport transport) : ITransportEnd
{
    /// <summary>Further datagrams wait for the next frame, so that a flood of them can't hold this one.</summary>
    private const int MostDatagramsInOneFrame = 4096;

    private const int LargestDatagram = ushort.MaxValue;

    private readonly SocketAddress sender = new(AddressFamily.InterNetworkV6);

    public event Action<int>? Connected;

    public event DataReceived? Received;

    public event DataReceived? Sent;

    public event Action<int>? Disconnected;

    public event Action<int, ErrorCode, string>? Failed;

    public KcpTransport Transport => transport;

    public LinkLog Log { get; } = new(transport);

    /// <summary>The pieces of messages that are not in use.</summary>
    public PeerPool<PeerSegment> Segments { get; } = PeerSegment.CreatePool();

    /// <summary>
    /// Whether this end stood still, and is reading what had waited for it meanwhile. That doesn't show that a player is still there.
    /// </summary>
    public bool IsCatchingUp { get; protected set; }

    protected IDatagrams? Socket { get; private set; }

    /// <summary>The settings of the connections.</summary>
    public virtual KcpPeerConfig Config => transport.Config;

    public int GetLargestMessage(Channel channel) => transport.Generation.GetLargestMessage(channel, transport.Config.ReceiveWindowSize);

    /// <summary>As much as fits into one datagram.</summary>
    public int GetBatchThreshold(Channel channel) => GetLargestMessage(Channel.Unreliable);

    public void Send(int connection, ReadOnlySpan<byte> data, Channel channel)
    {
        SendData(connection, data, channel);
        Sent?.Invoke(connection, data, channel);
    }

    public abstract void Disconnect(int connection);

    /// <summary>Reads the data that has arrived.</summary>
    public abstract void TickIncoming();

    /// <summary>Sends the data that is due.</summary>
    public abstract void TickOutgoing();

    public void Send(KcpPeer peer, ReadOnlySpan<byte> datagram)
    {
        try
        {
            if (IsKnown(peer))
                Socket?.Send(datagram, peer.Address);
        }
        catch (SocketException error)
        {
            Log.Error(this is KcpClient ? "KcpClient: Send failed: {0}" : "KcpServer: SendTo failed: {0}", error.Message);
        }
    }

    /// <summary>The handshake of the other end has arrived.</summary>
    public abstract void Authenticate(KcpPeer peer);

    public virtual void Connect(KcpPeer peer) => Connected?.Invoke(peer.Id);

    public void Receive(KcpPeer peer, ReadOnlySpan<byte> data, Channel channel) => Received?.Invoke(peer.Id, data, channel);

    public void Fail(int connection, ErrorCode code, string text)
    {
        Log.Warning("{0}", text);
        Failed?.Invoke(connection, code, text);
    }

    public virtual void Close(KcpPeer peer, KcpDisconnectReason reason) => TellDisconnected(peer.Id);

    public void TellDisconnected(int connection) => Disconnected?.Invoke(connection);

    protected abstract void SendData(int connection, ReadOnlySpan<byte> data, Channel channel);

    protected abstract bool IsKnown(KcpPeer peer);

    protected abstract void Take(ReadOnlySpan<byte> datagram, SocketAddress sender);

    protected abstract void ReceiveFailed(SocketException error);

    protected void Open(IDatagrams socket) => Socket = socket;

    protected void CloseSocket()
    {
        Socket?.Dispose();
        Socket = null;
    }

    /// <summary>Yields whether no more datagrams wait.</summary>
    protected bool ReadDatagrams()
    {
        var buffer = ArrayPool<byte>.Shared.Rent(LargestDatagram);
        try
        {
            for (var left = MostDatagramsInOneFrame; left > 0; left--)
            {
                if (Socket?.TryReceive(buffer, sender, out var length) != true)
                    return true;
                if (length <= KcpPeerConfig.Mtu)
                    Take(buffer.AsSpan(0, length), sender);
            }
            return false;
        }
        catch (SocketException error)
        {
            ReceiveFailed(error);
            return true;
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }
}
