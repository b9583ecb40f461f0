using Tavorin.Zorvik.Net.Messages;
using TcpQueue = System.Threading.Channels.Channel<Tavorin.Zorvik.Net.Transport.Tcp.TcpMessage>;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

/// <summary>The connections of a server or a client. It raises their events on the main thread.</summary>
internal abstract class TcpEnd(ZorvikTcpTransport transport) : ITransportEnd
{
    private const int LongestQueue = 10_000;

    public event Action<int>? Connected;

    public event DataReceived? Received;

    public event DataReceived? Sent;

    public event Action<int>? Disconnected;

    /// <summary>Never raised: a problem is logged, and ends the connection.</summary>
    public event Action<int, ErrorCode, string>? Failed
    {
        add { }
        remove { }
    }

    protected ZorvikTcpTransport Transport => transport;

    /// <summary>Each start makes a new queue, so that no old events are raised afterwards.</summary>
    protected TcpQueue Happened { get; private set; } = NewQueue();

    protected abstract int MaxMessageSize { get; }

    public int GetLargestMessage(Channel channel) => transport.ServerMaxMessageSize;

    public int GetBatchThreshold(Channel channel) => GetLargestMessage(channel);

    public void Send(int connection, ReadOnlySpan<byte> data, Channel channel)
    {
        if (Find(connection) is not { } found)
            Log.Warning("Client.Send: not connected!");
        else if (data.Length > MaxMessageSize)
            Log.Error($"Client.Send: message too big: {data.Length}. Limit: {MaxMessageSize}");
        else
            found.Send(data);
        Sent?.Invoke(connection, data, channel);
    }

    public abstract void Disconnect(int connection);

    /// <summary>Raises at most so many of the waiting events. It stops if a listener switches the transport off.</summary>
    public void Tell(int most)
    {
        for (; most > 0 && transport.IsActive && Happened.Reader.TryRead(out var message); most--)
        {
            try
            {
                Tell(message);
            }
            catch (Exception error)
            {
                // A listener has failed, which ends only this connection.
                Log.Exception(error);
                Disconnect(message.Connection);
            }
            message.Return();
        }
    }

    protected abstract TcpConnection? Find(int connection);

    protected abstract void Forget(int connection);

    protected void BeginAnew()
    {
        Happened.Writer.TryComplete();
        Happened = NewQueue();
    }

    private void Tell(TcpMessage message)
    {
        if (message.Type == EventType.Connected)
        {
            Connected?.Invoke(message.Connection);
        }
        else if (message.Type == EventType.Data)
        {
            Received?.Invoke(message.Connection, message.Data, Channel.Reliable);
        }
        else
        {
            Forget(message.Connection);
            Disconnected?.Invoke(message.Connection);
        }
    }

    private static TcpQueue NewQueue() => System.Threading.Channels.Channel.CreateBounded<TcpMessage>(LongestQueue);
}
