namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>An online room for one: there is nobody to wait for.</summary>
/// <param name="getClientData">The match of the room that the user is in.</param>
public sealed class SoloGameController(Func<CancellationToken, Task<ClientData>> getClientData) : IGameRoom
{
    public async Task<GameRoomResult> WaitForReady(CancellationToken ct) => new(await getClientData(ct), IsOffline: false);
}
