using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>How the wait in a room ended: with a match to play, or because the user has left the room.</summary>
public sealed record GameRoomResult(ClientData ClientData, bool IsOffline, bool Cancel = false)
{
    public static readonly GameRoomResult Left = new(ClientData.Empty, IsOffline: true, Cancel: true);
}

/// <summary>A place where players meet before a game.</summary>
public interface IGameRoom
{
    Task<GameRoomResult> WaitForReady(CancellationToken ct);
}

/// <summary>A room against computer players, who are always ready.</summary>
public sealed class BotGameController(GamesData game, BotDataGenerator players) : IGameRoom
{
    public async Task<GameRoomResult> WaitForReady(CancellationToken ct)
    {
        var seated = await players.GenerateVisualDataWithMyPlayer(game, ct);
        // The local player sits first.
        var me = seated.AvatarDatas.Keys.First();
        return new GameRoomResult(OfflineClientDataFactory.Get(game, me, seated), IsOffline: true);
    }
}
