/*
 * Runs the client's single TCP connection. Connect begins a fresh event queue and starts Run on
 * the thread pool, which opens the socket and then carries messages until the end. What happens
 * goes into the queue, and Tell in TcpEnd raises it for listeners. The field attempt holds the
 * state: null is idle, an attempt without a connection is connecting, and one with a connection is
 * connected.
 */
using System.Net.Sockets;
using System.Threading.Channels;
using Tavorin.Zorvik.Net.Errors;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

internal sealed class TcpClientEnd(ZorvikTcpTransport transport) : TcpEnd(transport), ITransportClient
{
    private Attempt? attempt;

    public bool IsConnecting => attempt is { Connection: null };

    public bool IsConnected => attempt is { Connection: not null };

    public System.Net.EndPoint? ServerAddress => attempt?.Connection?.Address;

    protected override int MaxMessageSize => Transport.ClientMaxMessageSize;

    public void Connect(string address) => Connect(address, Transport.Port);

    public void Connect(Uri address) => Connect(address.Host, TransportAddress.GetPort(address, ZorvikTcpTransport.Scheme, Transport.Port));

    public void Disconnect()
    {
        // An open connection still sends its waiting messages before it closes. One that is still
        // connecting has its socket disposed, which makes ConnectAsync in Run fail. Either way the
        // end is still queued, and a new Connect before it is raised discards it with the old
        // queue.
        if (attempt?.Connection is { } open)
            open.Close();
        else
            attempt?.Socket.Dispose();
        attempt = null;
    }

    public override void Disconnect(int connection) => Disconnect();

    protected override TcpConnection? Find(int connection) => attempt?.Connection;

    /// <summary>
    /// Tell calls this before it raises Disconnected, so a listener can connect again at once.
    /// </summary>
    protected override void Forget(int connection) => attempt = null;

    private void Connect(string host, ushort port)
    {
        if (attempt is not null)
        {
            Log.Warning("TCP Client can not create connection because an existing connection is connecting or connected");
            return;
        }
        BeginAnew();
        var next = new Attempt(new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = Transport.NoDelay });
        attempt = next;
        // Taken before the task starts: read later, Happened might already be the queue of a newer
        // attempt, and the events of both would mix.
        var happened = Happened.Writer;
        Task.Run(() => Run(next, host, port, happened)).Forget();
    }

    private async Task Run(Attempt attempt, string host, ushort port, ChannelWriter<TcpMessage> happened)
    {
        try
        {
            await attempt.Socket.ConnectAsync(host, port);
            // IsConnected turns true here, before the Connected event is raised from the queue.
            attempt.Connection = new TcpConnection(ITransportClient.Connection, attempt.Socket, MaxMessageSize, happened);
        }
        catch (Exception error)
        {
            attempt.Socket.Dispose();
            // An attempt that was given up on purpose is not logged.
            if (error is not (ObjectDisposedException or SocketException { SocketErrorCode: SocketError.OperationAborted }))
                Log.Exception(error is SocketException failure ? Explain(failure, host, port) : error, "Client Recv Exception");
            // The connection's own Run has not started, so the end must be told here.
            await TcpConnection.TellEnd(happened, ITransportClient.Connection);
            return;
        }
        await attempt.Connection.Run();
    }

    private static NoConnectionException Explain(SocketException error, string host, int port) => error.SocketErrorCode switch
    {
        SocketError.ConnectionRefused => new NoGameServerRunningException(
            $"Can not connect, there is no server running on {host} on port {port}.", error, host, port),
        SocketError.NetworkUnreachable => new UnreachableNetworkException(
            "Can not connect, network is unreachable.", error, host, port),
        _ => new UndefinedNetworkException(
            $"Client Recv: failed to connect to ip={host} port={port} reason={error.Message}", error, host, port),
    };

    /// <summary>An attempt keeps its own connection, so that one that was given up cannot disturb the next.</summary>
    private sealed class Attempt(Socket socket)
    {
        public Socket Socket => socket;

        public TcpConnection? Connection { get; set; }
    }
}
