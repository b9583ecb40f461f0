using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>What can go wrong with a connection.</summary>
public enum ErrorCode : byte
{
    /// <summary>The server's name has no address.</summary>
    DnsResolve,

    Timeout,

    /// <summary>More data waits than the connection can carry.</summary>
    Congestion,

    InvalidReceive,
    InvalidSend,
    ConnectionClosed,
    Unexpected,
}

/// <summary>
/// Carries messages between a server and its clients. One object plays either role, or both. In every frame, it first
/// hands on what has arrived. What is handed over by the end of <see cref="GameLoop.Sending"/> is sent in the same frame.
/// </summary>
public interface ITransport
{
    ITransportClient Client { get; }

    ITransportServer Server { get; }
}

public interface ITransportEnd : IConnections
{
    /// <summary>Raised for all data that was to be sent, even if sending it failed.</summary>
    event DataReceived? Sent;

    /// <summary>A connection has a problem, or could not be opened. It goes on unless it is reported as disconnected, too.</summary>
    event Action<int, ErrorCode, string>? Failed;
}

public interface ITransportClient : ITransportEnd
{
    /// <summary>The id of a client's only connection.</summary>
    const int Connection = -1;

    bool IsConnected { get; }

    /// <summary>Begins to connect to a host, at the port that the transport is set to.</summary>
    void Connect(string address);

    void Connect(Uri address);

    /// <summary>Closes the connection if it is open.</summary>
    void Disconnect();
}

public interface ITransportServer : ITransportEnd
{
    bool IsActive { get; }

    Uri Address { get; }

    void Start();

    /// <summary>Drops all connections, without a message to the clients.</summary>
    void Stop();

    /// <summary>Empty if there is no such connection.</summary>
    string GetClientAddress(int connection);
}
