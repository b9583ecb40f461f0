namespace Tavorin.Zorvik.Net.Messages;

/// <summary>How a message travels. The numbers are those that transports know.</summary>
public enum Channel
{
    /// <summary>Everything arrives, once and in order.</summary>
    Reliable = 0,

    /// <summary>May get lost, come twice or late; never waits for anything before it.</summary>
    Unreliable = 1,
}

public delegate void DataReceived(int connection, ReadOnlySpan<byte> data, Channel channel);

/// <summary>
/// One end of a transport, as far as messages need it: a server's connections by their ids, or a client's only one.
/// All of it happens on the main thread.
/// </summary>
public interface IConnections
{
    /// <summary>A connection stands, and the transport knows that the other end is where it says it is.</summary>
    event Action<int>? Connected;

    event DataReceived? Received;

    event Action<int>? Disconnected;

    /// <summary>The most bytes that arrive as one piece.</summary>
    int GetLargestMessage(Channel channel);

    /// <summary>The most bytes to collect before they are sent.</summary>
    int GetBatchThreshold(Channel channel);

    /// <summary>When this returns, the bytes belong to the caller again.</summary>
    void Send(int connection, ReadOnlySpan<byte> data, Channel channel);

    /// <summary>Closes a connection after what was sent before.</summary>
    void Disconnect(int connection);
}
