namespace Tavorin.Zorvik.Net.Transport;

/// <summary>Who connects. This is for the log and for listeners, and gives no rights.</summary>
/// <param name="ClientId">A new random number for each attempt to connect.</param>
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

/// <summary>A connection has timed out. The other end's identity is null if it is not known.</summary>
public delegate void TimedOut(int connection, ZorvikTransportHandshakeData? identity, ZorvikTimeoutReason reason);

/// <summary>
/// What rooms need of a transport besides messages: how a connection is doing. The transport only reports that; its listeners
/// decide whether to disconnect. The client's connection has the id <see cref="ITransportClient.Connection"/>.
/// Times are in milliseconds.
/// </summary>
public interface IZorvikTransport
{
    /// <summary>Nothing was received for the whole time-out. Raised again after each further time-out.</summary>
    event TimedOut? OnTimedOut;

    /// <summary>The other end receives too slowly. The data that waited for it was thrown away.</summary>
    event Action<int>? OnChocked;

    /// <summary>Some data was sent again and again, but never acknowledged.</summary>
    event Action<int>? OnDeadlinkDetected;

    /// <summary>A server has no memory left for a connection, and closes it after this.</summary>
    event Action<int>? OnCrowded;

    /// <summary>Nothing was received from the other end for a while (true), or it is back.</summary>
    event Action<int, bool>? OnAfk;

    /// <summary>Whether the transport may draw its debug panel.</summary>
    bool DebugGUI { get; set; }

    void SetTimeOutServer(int connection, int timeout);

    void SetTimeOutClient(int timeout);

    /// <summary>Applies to all connections, also to those that are open.</summary>
    void ChangeDefaultTimeOut(int timeout);

    /// <summary>Applies to all connections, also to those that are open.</summary>
    void ChangeDefaultAfkTime(int afkTime);

    void ServerDisconnect(int connection);

    /// <summary>Tells a server which user has proved to be at the other end. Users with accounts may share a network address.</summary>
    void SetUser(int connection, long userId);

    bool ClientConnected();

    void ClientConnect(string address);

    /// <summary>Closes the client's connection if it is open.</summary>
    void ClientDisconnect();

    /// <summary>Tells the client's listeners that it is disconnected, whether that is so or not.</summary>
    void InvokeClientDisconnectEvent();

    /// <summary>Applies to the next start or connection.</summary>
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
