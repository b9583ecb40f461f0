namespace Tavorin.Zorvik.Net.Messages;

/// <summary>
/// Sends and receives messages over the connections of one end. Each kind of message has at most one handler. A message that
/// can't be read is logged, and ends the connection that it came from.
/// </summary>
public sealed class MessageHub
{
    /// <summary>The most bytes of most messages from a device. A join with the longest names and all rules takes 840.</summary>
    private const int LongestFromDevice = 4000;

    private delegate void Handler(MessageConnection from, ref MessageReader message);

    private readonly IReadOnlyDictionary<ushort, Type> types = MessageTypes.All;
    private readonly Dictionary<ushort, Handler> handlers = [];
    private readonly Dictionary<int, MessageConnection> open = [];
    private readonly MessageWriter writer = new();
    private readonly bool isServer;

    /// <param name="connections">Carries the messages.</param>
    /// <param name="isServer">Whether the other ends are devices, which may belong to strangers.</param>
    public MessageHub(IConnections connections, bool isServer = false)
    {
        this.isServer = isServer;
        connections.Connected += id =>
        {
            var connection = new MessageConnection(id, connections, writer);
            open[id] = connection;
            Connected?.Invoke(connection);
        };
        connections.Disconnected += id =>
        {
            if (!open.Remove(id, out var connection))
                return;
            connection.IsOpen = false;
            Disconnected?.Invoke(connection);
        };
        connections.Received += Receive;
        Register<PingMessage>((from, ping) => from.Send(new PongMessage(ping.SentAt)));
        Register<PongMessage>((from, pong) => from.Answered(pong));
    }

    public event Action<MessageConnection>? Connected, Disconnected;

    public IReadOnlyDictionary<int, MessageConnection> Connections => open;

    /// <summary>
    /// Sets the handler for a kind of message. If the handler fails, the error is logged, and the connection stays open unless the
    /// message could not be read.
    /// </summary>
    public void Register<T>(Action<MessageConnection, T> handler)
        where T : struct =>
        handlers[MessageType<T>.Id] = (from, ref bytes) =>
        {
            if (isServer && bytes.Left.Length > LongestFromDevice && !MessageType<T>.MayBeLong)
                throw new InvalidDataException($"No {typeof(T).Name} has {bytes.Left.Length} bytes.");
            var message = bytes.Read<T>();
            try
            {
                handler(from, message);
            }
            catch (Exception error) when (!IsUnreadable(error))
            {
                Log.Exception(error, $"{typeof(T).Name} of connection {from.Id}");
            }
        };

    /// <summary>Sends what has been collected; the last step of a frame before the transport's own.</summary>
    public void Flush()
    {
        foreach (var connection in open.Values)
            connection.Flush();
    }

    private static bool IsUnreadable(Exception error) => error is InvalidDataException or EndOfStreamException;

    private void Receive(int id, ReadOnlySpan<byte> data, Channel channel)
    {
        if (!open.TryGetValue(id, out var connection) || !connection.IsOpen)
            return;
        try
        {
            var messages = new MessageReader(connection.Inbox.Open(data, channel));
            while (connection.IsOpen && !messages.Left.IsEmpty)
                Handle(connection, new MessageReader(messages.Take(messages.Read<uint>())));
        }
        catch (Exception error) when (IsUnreadable(error))
        {
            Log.Warning($"Connection {id} is closed, because it sent what cannot be read: {error.Message}");
            connection.Disconnect();
        }
    }

    private void Handle(MessageConnection from, MessageReader message)
    {
        var id = message.Read<ushort>();
        if (handlers.TryGetValue(id, out var handler))
            handler(from, ref message);
        else if (!types.ContainsKey(id))
            throw new InvalidDataException($"There is no message {id}.");
    }
}
