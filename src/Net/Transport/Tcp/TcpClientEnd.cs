using System.Net.Sockets;
using System.Threading.Channels;
using Tavorin.Zorvik.Net.Errors;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

internal sealed class TcpClientEnd(ZorvikTcpTransport transport) : TcpEnd(transport), ITransportClient
{
    private volatile TcpConnection? connection;
    private Socket? connecting;

    public bool IsConnecting => connecting is not null && !IsConnected;

    public bool IsConnected => connection is not null;

    public System.Net.EndPoint? ServerAddress => connection?.Address;

    protected override int MaxMessageSize => Transport.ClientMaxMessageSize;

    public void Connect(string address) => Connect(address, Transport.Port);

    public void Connect(Uri address) => Connect(address.Host, TransportAddress.GetPort(address, ZorvikTcpTransport.Scheme, Transport.Port));

    public void Disconnect()
    {
        if (connection is { } open)
            open.Close();
        else
            connecting?.Dispose();
        connection = null;
    }

    public override void Disconnect(int connection) => Disconnect();

    protected override TcpConnection? Find(int connection) => this.connection;

    protected override void Forget(int connection) => (this.connection, connecting) = (null, null);

    private void Connect(string host, ushort port)
    {
        if (connecting is not null)
        {
            Log.Warning("TCP Client can not create connection because an existing connection is connecting or connected");
            return;
        }
        BeginAnew();
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = Transport.NoDelay };
        connecting = socket;
        var happened = Happened.Writer;
        Task.Run(() => Run(socket, host, port, happened)).Forget();
    }

    private async Task Run(Socket socket, string host, ushort port, ChannelWriter<TcpMessage> happened)
    {
        TcpConnection open;
        try
        {
            await socket.ConnectAsync(host, port);
            connection = open = new TcpConnection(ITransportClient.Connection, socket, MaxMessageSize, happened);
        }
        catch (Exception error)
        {
            socket.Dispose();
            if (error is SocketException { SocketErrorCode: not SocketError.OperationAborted } failure)
                Log.Exception(Explain(failure, host, port), "Client Recv Exception");
            await TcpConnection.TellEnd(happened, ITransportClient.Connection);
            return;
        }
        await open.Run();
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
}
