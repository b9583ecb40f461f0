namespace Tavorin.Zorvik.Net.Messages;

/// <summary>One connection of a <see cref="MessageHub"/>.</summary>
public sealed class MessageConnection
{
    private readonly IConnections connections;
    private readonly MessageWriter writer;
    private readonly Outbox reliable;
    private readonly Outbox unreliable;

    internal MessageConnection(int id, IConnections connections, MessageWriter writer)
    {
        Id = id;
        this.connections = connections;
        this.writer = writer;
        reliable = new Outbox(connections, id, Channel.Reliable);
        unreliable = new Outbox(connections, id, Channel.Unreliable);
        Inbox = new Inbox(isNarrow: connections.GetLargestMessage(Channel.Reliable) < MessageWriter.LargestMessage);
    }

    private static long Now => (long)(Clock.Time * 1000);

    public int Id { get; }

    public bool IsOpen { get; internal set; } = true;

    /// <summary>How many milliseconds the latest answered ping was on its way.</summary>
    public int RoundTripTime { get; private set; }

    internal Inbox Inbox { get; }

    /// <summary>Sends a message at the end of the frame. Throws if it cannot be written. A closed connection ignores it.</summary>
    public void Send<T>(T message)
        where T : struct
    {
        if (!IsOpen)
            return;
        writer.Clear();
        writer.Take(Outbox.HeadSize);
        writer.Write(MessageType<T>.Id);
        writer.Write(message);
        (MessageType<T>.Channel == Channel.Reliable ? reliable : unreliable).Add(writer.Written);
    }

    /// <summary>Measures the <see cref="RoundTripTime"/> once.</summary>
    public void Ping() => Send(new PingMessage(Now));

    /// <summary>Closes the connection after everything before was sent. Messages that still arrive are dropped.</summary>
    public void Disconnect()
    {
        if (!IsOpen)
            return;
        Flush();
        IsOpen = false;
        connections.Disconnect(Id);
    }

    internal void Answered(PongMessage pong) => RoundTripTime = (int)Math.Clamp(Now - pong.SentAt, 0, int.MaxValue);

    internal void Flush()
    {
        reliable.Flush();
        unreliable.Flush();
    }
}
