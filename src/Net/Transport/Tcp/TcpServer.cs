/*
 * Accepts TCP clients and keeps their connections by number. Start opens the listener, and Accept
 * takes the waiting clients without blocking and runs each connection on the thread pool. Their
 * events come back through the queue in TcpEnd, whose Tell calls Forget to drop an ended
 * connection from the dictionary.
 */
using System.Net;
using System.Net.Sockets;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

internal sealed class TcpServer(ZorvikTcpTransport transport) : TcpEnd(transport), ITransportServer
{
    /// <summary>
    /// Bounds one call of Accept: 250 waiting clients are taken as 100, 100 and 50.
    /// </summary>
    private const int MostNewInOneFrame = 100;

    private readonly Dictionary<int, TcpConnection> connections = [];
    private TcpListener? listener;
    private TimeSpan nextWarning;
    private int lastId;

    public bool IsActive => listener is not null;

    public Uri Address => new UriBuilder(ZorvikTcpTransport.Scheme, Dns.GetHostName(), Transport.Port).Uri;

    protected override int MaxMessageSize => Transport.ServerMaxMessageSize;

    public void Start()
    {
        if (IsActive)
            return;
        BeginAnew();
        Log.Info($"Server: Start port={Transport.Port}");
        var opening = TcpListener.Create(Transport.Port);
        opening.Start();
        // Set only once the port is open, so that IsActive stays false if Start throws.
        listener = opening;
    }

    public void Stop()
    {
        if (!IsActive)
            return;
        Log.Info("Server: stopping...");
        listener?.Dispose();
        listener = null;
        // Comes before the closing, so the ends of these connections meet a completed queue and
        // raise no Disconnected. Numbers can then begin at 1 again without old events reaching new
        // clients.
        BeginAnew();
        foreach (var connection in connections.Values)
            connection.Close();
        connections.Clear();
        lastId = 0;
    }

    /// <summary>Accepts the connections that wait.</summary>
    public void Accept()
    {
        try
        {
            for (var left = MostNewInOneFrame; left > 0 && listener?.Pending() == true; left--)
            {
                var socket = listener.AcceptSocket();
                socket.NoDelay = Transport.NoDelay;
                var connection = new TcpConnection(++lastId, socket, MaxMessageSize, Happened.Writer);
                connections.Add(lastId, connection);
                Task.Run(connection.Run).Forget();
            }
        }
        catch (SocketException error)
        {
            // The client has left already, or there are too many connections. Those that still wait are accepted in a later frame.
            if (Clock.WallTime < nextWarning)
                return;
            nextWarning = Clock.WallTime + TimeSpan.FromSeconds(10);
            Log.Warning($"Server Exception: {error.Message}");
        }
    }

    public override void Disconnect(int connection)
    {
        if (Find(connection) is not { } found)
            return;
        // The entry stays in the dictionary until the queued end is raised and Forget removes it.
        found.Close();
        Log.Info($"Server.Disconnect connectionId:{connection}");
    }

    /// <summary>
    /// An IPv4 client on an IPv6 socket has a mapped address, which is given in its plain IPv4
    /// form. An unknown connection gives an empty text.
    /// </summary>
    public string GetClientAddress(int connection) => Find(connection)?.Address is IPEndPoint { Address: var address }
        ? (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).ToString()
        : "";

    protected override TcpConnection? Find(int connection) => connections.GetValueOrDefault(connection);

    protected override void Forget(int connection) => connections.Remove(connection);
}
