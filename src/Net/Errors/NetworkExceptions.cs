namespace Tavorin.Zorvik.Net.Errors;

/// <summary>A room already holds a player with this id.</summary>
public sealed class NetworkClientAlreadyInRoomException(string? message = null, Exception? inner = null) : Exception(message, inner);

/// <summary>A room has no free seat.</summary>
public sealed class NetworkRoomFullException(string? message = null, Exception? inner = null) : Exception(message, inner);

/// <summary>The game of a room has already begun.</summary>
public sealed class NetworkRoomInProgressException(string? message = null, Exception? inner = null) : Exception(message, inner);

/// <summary>A game server could not be reached at its address.</summary>
public abstract class NoConnectionException(string? message, Exception? inner, string ip, int port) : Exception(message, inner)
{
    public string Ip => ip;

    public int Port => port;
}

/// <summary>Nothing answers at the address.</summary>
public sealed class NoGameServerRunningException(string? message = null, Exception? inner = null, string ip = "", int port = 0)
    : NoConnectionException(message, inner, ip, port);

/// <summary>There is no way to the address.</summary>
public sealed class UnreachableNetworkException(string? message = null, Exception? inner = null, string ip = "", int port = 0)
    : NoConnectionException(message, inner, ip, port);

/// <summary>The connection failed for any other reason.</summary>
public sealed class UndefinedNetworkException(string? message = null, Exception? inner = null, string ip = "", int port = 0)
    : NoConnectionException(message, inner, ip, port);

/// <summary>The thread that receives messages was interrupted.</summary>
public sealed class NetworkThreadInterruptedException(string? message = null, Exception? inner = null) : Exception(message, inner);

/// <summary>The thread that receives messages was ended.</summary>
public sealed class NetworkThreadAbortedException(string? message = null, Exception? inner = null) : Exception(message, inner);
