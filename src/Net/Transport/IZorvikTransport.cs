namespace Tavorin.Zorvik.Net.Transport;

/// <summary>Who connects. It serves the log and whoever watches connections; nothing is allowed because of it.</summary>
/// <param name="ClientId">Chosen anew for each attempt to connect.</param>
/// <param name="UserId">The user's id at the backend.</param>
/// <param name="RoomId">The room's id at the backend.</param>
public sealed record ZorvikTransportHandshakeData(int ClientId, long UserId, long RoomId)
{
    public override string ToString() => $"[clientId: {ClientId}, userId: {UserId}, roomId: {RoomId}]";
}

public enum ZorvikTimeoutReason
{
    Timeout,

    /// <summary>The other end never answered at all.</summary>
    ServerDidNotReturnHandshake,
}

/// <summary>Who timed out, as far as it is known.</summary>
public delegate void TimedOut(int connection, ZorvikTransportHandshakeData? identity, ZorvikTimeoutReason reason);

/// <summary>
/// What the rooms need of a transport beyond messages: how a connection is doing. The transport only tells; whoever listens
/// decides whether to disconnect. The client's connection has the id <see cref="ITransportClient.Connection"/>.
/// Times are in milliseconds.
/// </summary>
public interface IZorvikTransport
{
    /// <summary>Nothing was received for the whole time-out. It is told again each time that this has passed once more.</summary>
    event TimedOut? OnTimedOut;

    /// <summary>The other end takes less than is sent; what waited is thrown away.</summary>
    event Action<int>? OnChocked;

    /// <summary>Something was sent again and again and never acknowledged.</summary>
    event Action<int>? OnDeadlinkDetected;

    /// <summary>Nothing has been heard of the other end for a while, or it is back.</summary>
    event Action<int, bool>? OnAfk;

    /// <summary>Whether the transport may draw its debug panel.</summary>
    bool DebugGUI { get; set; }

    void SetTimeOutServer(int connection, int timeout);

    void SetTimeOutClient(int timeout);

    /// <summary>Holds for all connections, those that stand included.</summary>
    void ChangeDefaultTimeOut(int timeout);

    /// <summary>Holds for all connections, those that stand included.</summary>
    void ChangeDefaultAfkTime(int afkTime);

    void ServerDisconnect(int connection);

    bool ClientConnected();

    void ClientConnect(string address);

    /// <summary>Closes the client's connection if it stands.</summary>
    void ClientDisconnect();

    /// <summary>Tells the client's listeners of a disconnection, whatever the connection does.</summary>
    void InvokeClientDisconnectEvent();

    /// <summary>Counts for the next start or connection.</summary>
    void ChangePort(ushort port);

    ushort GetPort();

    /// <summary>Whether the client is connecting or connected.</summary>
    bool HasClientConnection();

    bool IsConnected();

    /// <summary>Closes the client's connection, also while it is still connecting.</summary>
    void DisconnectClientImmediate();

    /// <summary>How many pieces of messages wait for the client's connection to take them.</summary>
    int GetSendQueueCount();

    bool IsServerActive();
}
