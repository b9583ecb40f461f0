namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>An online room for one: there is nobody to wait for.</summary>
/// <param name="match">That of the room that the user is in.</param>
public sealed class SoloGameController(ClientData match) : IGameRoom
{
    public Task<GameRoomResult> WaitForReady(CancellationToken ct) => Task.FromResult(new GameRoomResult(match, IsOffline: false));
}
