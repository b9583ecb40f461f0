using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>
/// Whoever hears nothing at an online table waits, since the connection may come back. But once the backend has the user in no room any
/// more, the game server is gone, and another game can begin.
/// </summary>
public static class SilentTable
{
    public static void Watch(IMatchNetworkManager network, RoomManager rooms, ApiClient backend)
    {
        var asking = new Poller(AppConstants.CHECK_FOR_LOBBY_ROOM_DELAY, async ct =>
        {
            var room = (await backend.Call(RoomApi.CheckForLobbyRoom)).Room;
            if (!ct.IsCancellationRequested && room?.RoomId != rooms.RoomDto?.RoomId)
                network.GiveUpServer();
        });
        network.OnServerSilent += isSilent =>
        {
            asking.Stop();
            // Not every match is one of the backend's.
            if (isSilent && rooms.IsInRoom)
                asking.Start();
        };
        network.OnNetworkError += _ => asking.Stop();
        network.OnDisconnected += asking.Stop;
        EventController.RoomOccupancyChanged += () =>
        {
            if (asking.IsRunning)
                asking.Start();
        };
    }
}
