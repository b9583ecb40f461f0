using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// Reliable connections over datagrams, for a client, a server or both. It reports how each connection is doing, and its listeners
/// decide whether to close one. While it is disabled, it receives nothing.
/// </summary>
public abstract class KcpTransport : Component, ITransport, IZorvikTransport
{
    public const string Scheme = "kcp";

    private readonly KcpClient client;
    private readonly KcpServer server;

    private protected KcpTransport(LinkGeneration generation, KcpPeerConfig config)
    {
        (Generation, Config) = (generation, config);
        client = new KcpClient(this);
        server = new KcpServer(this);
    }

    public event TimedOut? OnTimedOut;

    public event Action<int>? OnChocked;

    public event Action<int>? OnDeadlinkDetected;

    public event Action<int>? OnCrowded;

    public event Action<int, bool>? OnAfk;

    public ITransportClient Client => client;

    public ITransportServer Server => server;

    /// <summary>Applies to new connections.</summary>
    public KcpPeerConfig Config { get; set; }

    /// <summary>The port on which the server listens, and to which the client connects.</summary>
    public ushort Port { get; set; } = 7777;

    public IDatagramNetwork Network { get; init; } = new UdpNetwork();

    /// <summary>The memory for the connections of the server. One processor can't serve more than 10,000, however much memory there is.</summary>
    public Budget Budget { get; init; } = Budget.OfMemory(8, TimeProvider.System, most: 10_000 * KcpServer.SizeOfConnection);

    /// <summary>Finds the id of the signed-in user; null if there is none.</summary>
    public Func<long?>? FindUserId { get; init; }

    /// <summary>Finds the id of the room that the user is in; null if there is none.</summary>
    public Func<long?>? FindRoomId { get; init; }

    public virtual bool DebugGUI { get; set; }

    internal LinkGeneration Generation { get; }

    private protected KcpPeer? ClientPeer => client.Peer;

    private protected IReadOnlyCollection<KcpPeer> ServerPeers => server.Connections;

    public void SetTimeOutServer(int connection, int timeout) => server.Find(connection)?.Timeout = timeout;

    public void SetTimeOutClient(int timeout) => client.Peer?.Timeout = timeout;

    public void ChangeDefaultTimeOut(int timeout)
    {
        Config = Config with { Timeout = timeout };
        foreach (var peer in AllPeers())
            peer.Timeout = timeout;
    }

    public void ChangeDefaultAfkTime(int afkTime)
    {
        Config = Config with { AfkTime = afkTime };
        foreach (var peer in AllPeers())
            peer.AfkTime = afkTime;
    }

    public void ServerDisconnect(int connection) => server.Disconnect(connection);

    public void SetUser(int connection, long userId) => server.SetUser(connection, userId);

    public bool ClientConnected() => client.IsConnected;

    public void ClientConnect(string address) => client.Connect(address);

    public void ClientDisconnect() => client.Disconnect();

    public void InvokeClientDisconnectEvent() => client.TellDisconnected(ITransportClient.Connection);

    public void ChangePort(ushort port) => Port = port;

    public ushort GetPort() => Port;

    public bool HasClientConnection() => client.Peer is not null;

    public bool IsConnected() => client.IsConnected;

    public void DisconnectClientImmediate() => client.Peer?.Disconnect();

    public int GetSendQueueCount() => client.Peer?.SendQueueCount ?? 0;

    public bool IsServerActive() => server.IsActive;

    internal void TellTimedOut(int connection, ZorvikTransportHandshakeData? identity, ZorvikTimeoutReason reason) =>
        OnTimedOut?.Invoke(connection, identity, reason);

    internal void TellChoked(int connection) => OnChocked?.Invoke(connection);

    internal void TellDeadLink(int connection) => OnDeadlinkDetected?.Invoke(connection);

    internal void TellCrowded(int connection) => OnCrowded?.Invoke(connection);

    internal void TellAfk(int connection, bool isAfk) => OnAfk?.Invoke(connection, isAfk);

    /// <summary>If the user or the room isn't known, the client connects all the same.</summary>
    internal ZorvikTransportHandshakeData CreateIdentity() =>
        new(Random.Shared.Next(), Find(FindUserId) ?? Clock.UtcNow.UtcTicks, Find(FindRoomId) ?? 1);

    protected override void Created() => Log.Info("KcpTransport initialized!");

    /// <summary>Closes the client's connection, and frees the server's port.</summary>
    protected override void Destroyed()
    {
        client.Peer?.Disconnect();
        server.Stop();
    }

    private protected void TickIncoming()
    {
        if (!IsActive)
            return;
        server.TickIncoming();
        client.TickIncoming();
    }

    private protected void TickOutgoing()
    {
        server.TickOutgoing();
        client.TickOutgoing();
    }

    private protected static string DescribeQueues(IReadOnlyCollection<KcpPeer> peers) =>
        $"  SendQueue: {peers.Sum(peer => peer.SendQueueCount)}\n"
        + $"  ReceiveQueue: {peers.Sum(peer => peer.ReceiveQueueCount)}\n"
        + $"  SendBuffer: {peers.Sum(peer => peer.SendBufferCount)}\n"
        + $"  ReceiveBuffer: {peers.Sum(peer => peer.ReceiveBufferCount)}";

    private static long? Find(Func<long?>? find)
    {
        try
        {
            return find?.Invoke();
        }
        catch (Exception error)
        {
            Log.Exception(error);
            return null;
        }
    }

    private IEnumerable<KcpPeer> AllPeers() => client.Peer is { } own ? server.Connections.Append(own) : server.Connections;
}
