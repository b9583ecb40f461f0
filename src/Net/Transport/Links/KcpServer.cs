using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// A server's socket, with a connection for each address that has completed the handshake. The address may be forged, so it is sent
/// only the answer to the handshake until it has returned the cookie.
/// </summary>
internal sealed class KcpServer(KcpTransport transport) : KcpEnd(transport), ITransportServer
{
    /// <summary>With more unproven addresses, most must be forged, so the oldest are dropped.</summary>
    private const int MostUnproven = 10_000;

    /// <summary>
    /// Just enough for the longest message. Pieces that arrive out of order are kept, so an attacker could fill the memory with them.
    /// </summary>
    private const int LargestReceiveWindow = 256;

    /// <summary>In bytes, with all that is kept for the connection's player, but without the messages that wait.</summary>
    public const int SizeOfConnection = 20_000;

    private readonly Dictionary<int, KcpPeer> connections = [];
    private readonly Queue<int> newcomers = [];
    private TimeSpan lastTick;

    public bool IsActive => Socket is not null;

    public Uri Address => new UriBuilder(KcpTransport.Scheme, Dns.GetHostName(), Transport.Port).Uri;

    public IReadOnlyCollection<KcpPeer> Connections => connections.Values;

    public override KcpPeerConfig Config =>
        base.Config with { ReceiveWindowSize = Math.Min(base.Config.ReceiveWindowSize, LargestReceiveWindow) };

    public KcpPeer? Find(int connection) => connections.GetValueOrDefault(connection);

    public void Start()
    {
        if (IsActive)
            Log.Warning("KcpServer: already started!");
        else
            Open(Transport.Network.Listen(Transport.Port, Transport.Config));
    }

    public void Stop()
    {
        foreach (var peer in connections.Values)
        {
            peer.Forget();
            peer.Share?.Dispose();
        }
        connections.Clear();
        newcomers.Clear();
        CloseSocket();
    }

    public string GetClientAddress(int connection) => Find(connection) is { } peer ? $"{AddressOf(peer)}" : "";

    public void SetUser(int connection, long userId)
    {
        if (Find(connection) is { } peer)
            peer.Share?.GiveTo(NetworkAddress.Of(AddressOf(peer)), userId);
    }

    public override void Disconnect(int connection) => Find(connection)?.Disconnect();

    public override void TickIncoming()
    {
        var isAllRead = ReadDatagrams();
        if (lastTick + TimeSpan.FromMilliseconds(Config.AfkTime) <= Clock.WallTime)
            MissAll();
        lastTick = Clock.WallTime;
        foreach (var peer in connections.Values)
        {
            if (peer.IsProven)
                peer.TickIncoming();
            if (peer.State != KcpState.Disconnected && (peer.IsProven || !peer.IsSilent))
                continue;
            connections.Remove(peer.Id);
            peer.Share?.Dispose();
        }
        IsCatchingUp &= !isAllRead;
    }

    public override void TickOutgoing()
    {
        foreach (var peer in connections.Values)
        {
            if (peer.IsProven)
                peer.TickOutgoing();
        }
    }

    public override void Authenticate(KcpPeer peer)
    {
        connections.Add(peer.Id, peer);
        peer.SendHandshake();
        peer.TickOutgoing();
        newcomers.Enqueue(peer.Id);
        if (newcomers.Count > MostUnproven && Find(newcomers.Dequeue()) is { IsProven: false } oldest)
            connections.Remove(oldest.Id);
    }

    public override void Connect(KcpPeer peer)
    {
        Log.Info("KcpServer: OnConnected({0})", peer.Id);
        base.Connect(peer);
        peer.Share = Transport.Budget.Open(NetworkAddress.Of(AddressOf(peer)), SizeOfConnection, () =>
        {
            Transport.TellCrowded(peer.Id);
            peer.Disconnect();
        });
    }

    public override void Close(KcpPeer peer, KcpDisconnectReason reason)
    {
        Log.Info("KcpServer: OnDisconnected({0}): {1}", peer.Id, reason);
        base.Close(peer, reason);
    }

    protected override void SendData(int connection, ReadOnlySpan<byte> data, Channel channel) => Find(connection)?.SendData(data, channel);

    protected override bool IsKnown(KcpPeer peer) => Find(peer.Id) == peer;

    protected override void Take(ReadOnlySpan<byte> datagram, SocketAddress sender)
    {
        // Never negative, because -1 is the client's own connection.
        var id = sender.GetHashCode() & int.MaxValue;
        // Two addresses may have the same hash, so each has a second id.
        var second = id ^ 1;
        if ((FindOwn(id) ?? FindOwn(second)) is { } peer)
            peer.RawInput(datagram);
        else if (Find(id) is null)
            Meet(id, datagram, sender);
        else if (Find(second) is null)
            Meet(second, datagram, sender);

        KcpPeer? FindOwn(int id) => Find(id) is { } peer && peer.Address.Equals(sender) ? peer : null;
    }

    protected override void ReceiveFailed(SocketException error) => Log.Info("KcpServer: ReceiveFrom failed: {0}", error.Message);

    private static IPAddress AddressOf(KcpPeer peer)
    {
        var any = peer.Address.Family == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any;
        var address = ((IPEndPoint)new IPEndPoint(any, 0).Create(peer.Address)).Address;
        return address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address;
    }

    /// <summary>Called when the server stood still. All players are reported as silent at once, which shows that the server was the reason.</summary>
    private void MissAll()
    {
        IsCatchingUp = true;
        foreach (var peer in connections.Values)
        {
            if (peer.IsProven)
                peer.Miss();
        }
    }

    /// <summary>Keeps a new connection only if its first datagram completes the handshake.</summary>
    private void Meet(int id, ReadOnlySpan<byte> datagram, SocketAddress sender)
    {
        // Two addresses are equal only if their buffers are, too. An IPv4 address takes only a part of its buffer.
        var address = new SocketAddress(sender.Family, sender.Buffer.Length) { Size = sender.Size };
        sender.Buffer.CopyTo(address.Buffer);
        var stranger = new KcpPeer(this, id, address, Transport.Generation.HasCookies ? CreateCookie() : 0);
        stranger.RawInput(datagram);
        stranger.TickIncoming();
    }

    private static uint CreateCookie()
    {
        Span<byte> bytes = stackalloc byte[sizeof(uint)];
        // A client without a cookie sends 0.
        do
            RandomNumberGenerator.Fill(bytes);
        while (BitConverter.ToUInt32(bytes) == 0);
        return BitConverter.ToUInt32(bytes);
    }
}
