using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>What online games need of the network, on a device and on the game server.</summary>
public interface IOnlineNetwork : INetworkManager
{
    /// <summary>The connection of a player has ended, by player id and match.</summary>
    event Action<uint, Guid>? OnAnyClientDisconnected;

    /// <summary>A player leaves and may say why, in a message of <see cref="Binary.QuitSerializer"/>.</summary>
    event Action<uint, Guid, byte[]?>? OnAnyClientDisconnectedWithInfo;
}

/// <summary>The network of the game server, as its games see it.</summary>
public interface IServerNetwork : IOnlineNetwork
{
    /// <summary>Begins to listen to the players of a match.</summary>
    IMessengerServer OpenServerMessenger(Guid matchId);
}

/// <summary>The network of a device, as its online games see it.</summary>
public interface IDeviceNetwork : IOnlineNetwork, IChatNetwork
{
    /// <summary>Another player has fallen silent (true) or is back, by player id. The last number counts the silent players.</summary>
    event Action<bool, uint, int>? OnAnyClientAfk;

    event Action<uint, ConnectionIssueType>? OnClientConnectionIssue;

    /// <summary>The game server has not answered for some seconds, or does so again.</summary>
    event Action<bool>? OnServerSilent;

    event Action? OnGameStartTimedOut;

    event Action? OnGameRestartTimedOut;

    event Action<NetworkErrorData>? OnNetworkError;

    /// <summary>Begins to listen to the game server.</summary>
    IMessengerClient OpenClientMessenger(Guid matchId);
}
