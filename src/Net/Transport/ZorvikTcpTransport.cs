using Tavorin.Zorvik.Net.Transport.Tcp;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>
/// Carries messages over TCP. It doesn't tell how a connection is doing, so rooms
/// cannot use it.
/// </summary>
public sealed class ZorvikTcpTransport : Component, ITransport
{
    public const string Scheme = "tcp4";

    private readonly TcpClientEnd client;
    private readonly TcpServer server;

    public ZorvikTcpTransport()
    {
        client = new TcpClientEnd(this);
        server = new TcpServer(this);
    }

    public ITransportClient Client => client;

    public ITransportServer Server => server;

    public ushort Port { get; set; } = 7777;

    public bool NoDelay { get; init; } = true;

    /// <summary>In bytes. A connection that announces a longer message is closed.</summary>
    public int ServerMaxMessageSize { get; set; } = 16384;

    public int ClientMaxMessageSize { get; set; } = 16384;

    /// <summary>Further messages wait for the next frame.</summary>
    public int ServerMaxReceivesPerTick { get; init; } = 10000;

    public int ClientMaxReceivesPerTick { get; init; } = 1000;

    public override string ToString() =>
        server.IsActive ? $"TCP Server port: {Port}"
        : client.IsConnected || client.IsConnecting ? $"TCP Client ip: {client.ServerAddress}"
        : "TCP (inactive/disconnected)";

    protected override void Created()
    {
        GameLoop.Current.FrameEnded += Tick;
        Log.Info("TcpTransport initialized!");
    }

    protected override void Destroyed()
    {
        GameLoop.Current.FrameEnded -= Tick;
        Log.Info("TcpTransport Shutdown()");
        client.Disconnect();
        server.Stop();
    }

    private void Tick()
    {
        if (!IsActive)
            return;
        server.Accept();
        client.Tell(ClientMaxReceivesPerTick);
        server.Tell(ServerMaxReceivesPerTick);
    }
}
