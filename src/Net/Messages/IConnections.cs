namespace Tavorin.Zorvik.Net.Messages;

/// <summary>How a message travels. Transports use the same numbers.</summary>
public enum Channel
{
    /// <summary>Everything arrives, once and in order.</summary>
    Reliable = 0,

    /// <summary>Messages may get lost, come twice or late, but never wait for earlier ones.</summary>
    Unreliable = 1,
}

public delegate void DataReceived(int connection, ReadOnlySpan<byte> data, Channel channel);

/// <summary>
/// One end of a transport: a server's connections by their ids, or a client's only one.
/// All of it happens on the main thread.
/// </summary>
public interface IConnections
{
    /// <summary>A connection is open, and the other end has proved its address.</summary>
    event Action<int>? Connected;

    event DataReceived? Received;

    event Action<int>? Disconnected;

    /// <summary>The most bytes that arrive as one piece.</summary>
    int GetLargestMessage(Channel channel);

    /// <summary>The most bytes to collect before they are sent.</summary>
    int GetBatchThreshold(Channel channel);

    /// <summary>The caller may change the bytes again when this returns.</summary>
    void Send(int connection, ReadOnlySpan<byte> data, Channel channel);

    /// <summary>Closes a connection after what was sent before.</summary>
    void Disconnect(int connection);
}
