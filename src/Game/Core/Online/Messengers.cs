namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>
/// One match on the game server: what travels between it and the devices of its players. The sender's id is that of the
/// connection. Messages arrive in the order in which they were sent, each once. After it is disposed, none arrive.
/// </summary>
public interface IMessengerServer : IDisposable
{
    /// <summary>A game message with the id of the player who sent it.</summary>
    event Action<uint, byte[]>? OnBinaryMessage;

    /// <summary>A short text with the id of the player who sent it.</summary>
    event Action<uint, string>? OnActionMessage;

    /// <summary>Sends one player a message. It is dropped if the player has left, or is a computer player.</summary>
    void Send(uint receiver, byte[] data);

    void Send(uint receiver, string action);
}

/// <summary>The same match on the device of one player: what travels between it and the game server.</summary>
public interface IMessengerClient : IDisposable
{
    event Action<byte[]>? OnBinaryMessage;

    event Action<string>? OnActionMessage;

    void Send(byte[] data);

    void Send(string action);
}

/// <summary>The texts with which a match begins. They travel and never change.</summary>
public static class MessengerConstants
{
    /// <summary>The game server asks whether a device has built its table.</summary>
    public const string HandshakeToClientFromServer = "Hello client";

    public const string HandshakeToServerFromClient = "Hello server";

    /// <summary>The game server asks whether the game runs on a device.</summary>
    public const string ServerReadyMessage = "ServerReady";

    public const string ClientReadyMessage = "ClientReady";
}
