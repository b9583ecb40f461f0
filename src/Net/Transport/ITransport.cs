using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Transport;

/// <summary>What can go wrong with a connection.</summary>
public enum ErrorCode : byte
{
    /// <summary>The name of the server leads nowhere.</summary>
    DnsResolve,

    Timeout,

    /// <summary>More waits than the connection can carry.</summary>
    Congestion,

    InvalidReceive,
    InvalidSend,
    ConnectionClosed,
    Unexpected,
}

/// <summary>
/// Carries messages between a server and its clients. One object plays either role, or both. It works on its own in every
/// frame: what has arrived comes first, and what is handed over by the end of <see cref="GameLoop.Sending"/> leaves at once.
/// </summary>
public interface ITransport
{
    ITransportClient Client { get; }

    ITransportServer Server { get; }
}

public interface ITransportEnd : IConnections
{
    /// <summary>Tells what was handed over, whether or not it could leave.</summary>
    event DataReceived? Sent;

    /// <summary>Something went wrong with a connection, or before it stood. Unless it disconnects as well, it goes on.</summary>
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

    /// <summary>Closes a connection that stands.</summary>
    void Disconnect();
}

public interface ITransportServer : ITransportEnd
{
    bool IsActive { get; }

    Uri Address { get; }

    void Start();

    /// <summary>Forgets all connections; nobody is told.</summary>
    void Stop();

    /// <summary>Empty for a connection that is not there.</summary>
    string GetClientAddress(int connection);
}
