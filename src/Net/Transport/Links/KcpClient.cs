using System.Net;
using System.Net.Sockets;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>A client's socket, with its only connection.</summary>
internal sealed class KcpClient(KcpTransport transport) : KcpEnd(transport), ITransportClient
{
    /// <summary>The connection, from the first attempt to connect until it has ended.</summary>
    public KcpPeer? Peer { get; private set; }

    public bool IsConnected => Peer is { State: KcpState.Authenticated };

    public void Connect(string address) => Connect(address, Transport.Port);

    public void Connect(Uri address) => Connect(address.Host, TransportAddress.GetPort(address, KcpTransport.Scheme, Transport.Port));

    public void Disconnect()
    {
        if (IsConnected)
            Peer?.Disconnect();
    }

    public override void Disconnect(int connection) => Disconnect();

    public override void TickIncoming()
    {
        if (Peer is null)
            return;
        ReadDatagrams();
        Peer?.TickIncoming();
    }

    public override void TickOutgoing() => Peer?.TickOutgoing();

    public override void Authenticate(KcpPeer peer) => Log.Info("KcpClient: OnConnected");

    public override void Close(KcpPeer peer, KcpDisconnectReason reason)
    {
        Log.Info("KcpClient: OnDisconnected: {0}", reason);
        Peer = null;
        CloseSocket();
        base.Close(peer, reason);
    }

    protected override void SendData(int connection, ReadOnlySpan<byte> data, Channel channel)
    {
        if (IsConnected)
            Peer?.SendData(data, channel);
        else
            Log.Warning("KcpClient: can't send because not connected!");
    }

    protected override bool IsKnown(KcpPeer peer) => peer == Peer;

    protected override void Take(ReadOnlySpan<byte> datagram, SocketAddress sender) => Peer?.RawInput(datagram);

    protected override void ReceiveFailed(SocketException error)
    {
        Log.Info("KcpClient: looks like the other end has closed the connection. This is fine: {0}", error.Message);
        // The other end is gone, so no goodbye is sent.
        CloseSocket();
        Peer?.Disconnect(KcpDisconnectReason.Error);
    }

    private void Connect(string host, ushort port)
    {
        if (IsConnected)
        {
            Log.Warning("KcpClient: already connected!");
            return;
        }
        // An attempt that still waits for its answer is given up.
        Peer?.Forget();
        CloseSocket();
        Log.Info("KcpClient: connect to {0}:{1}", host, port);
        // The time-out begins now. Data that is sent before the address is known gets lost, and is sent again.
        Peer = new KcpPeer(this, ITransportClient.Connection, new SocketAddress(AddressFamily.Unspecified), cookie: 0);
        Peer.SendHandshakeToServer(Transport.CreateIdentity());
        Open(Peer, host, port).Forget();
    }

    private async Task Open(KcpPeer peer, string host, ushort port)
    {
        try
        {
            // An address needs no look-up, and connects in this frame.
            var addresses = IPAddress.TryParse(host, out var known) ? [known] : await Dns.GetHostAddressesAsync(host);
            if (Peer == peer)
                Open(new FirstToAnswer(addresses, address => Transport.Network.Connect(new IPEndPoint(address, port), Transport.Config)));
        }
        catch (Exception error) when (error is SocketException or ArgumentException)
        {
            Log.Info("Failed to resolve host: {0} reason: {1}", host, error.Message);
            if (Peer != peer)
                return;
            Fail(peer.Id, ErrorCode.DnsResolve, $"Failed to resolve host: {host}");
            peer.Disconnect(KcpDisconnectReason.Error);
        }
    }
}
