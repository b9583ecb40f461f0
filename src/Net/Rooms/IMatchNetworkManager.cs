using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The network of a device or of the game server, as matches use it.</summary>
public interface IMatchNetworkManager : IServerNetwork, IDeviceNetwork
{
    /// <summary>All players of a match have joined, so its game can be put together.</summary>
    event Action<AllClientsConnectedResponse>? OnAllClientsConnected;

    /// <summary>A match is over, and its table is about to be removed.</summary>
    event Action<Guid>? OnGameRoomClosed;

    event Action? OnServerStopped;

    void ConnectClient(ClientData data);

    /// <summary>Ends the connection to a game server that is known to be gone.</summary>
    void GiveUpServer();

    void StartAsServer();

    /// <summary>Closes all rooms and the server.</summary>
    void StopServer();

    void RequestOfflineGameMatch(ClientData data);

    void RequestCloseGameRoom(Guid matchId);

    void SendErrorToClients(Guid matchId, NetworkErrorType errorType);
}
