namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>An online room for one player, which is ready at once.</summary>
/// <param name="match">The match of the user's room.</param>
public sealed class SoloGameController(ClientData match) : IGameRoom
{
    public Task<GameRoomResult> WaitForReady(CancellationToken ct) => Task.FromResult(new GameRoomResult(match, IsOffline: false));
}
