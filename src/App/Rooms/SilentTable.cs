using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>
/// An online table that hears nothing from its game server waits, since the connection
/// may come back. But once the backend no longer has the user in the room, the game
/// server is gone. Then the table gives up, so that the user can begin another game.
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
            // Some matches have no room at the backend, such as those of the developers' tools.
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
