namespace Tavorin.Zorvik.Game.Core;

/// <summary>What games need of the network: on the game server, on an online device, and on a device that plays alone.</summary>
public interface INetworkManager
{
    /// <summary>This device has left its match, online or offline.</summary>
    event Action? OnDisconnected;

    /// <summary>Leaves the match, with a last message for the game server if there is one.</summary>
    void DisconnectClient(byte[]? info = null);

    /// <summary>Listens for pauses in a match, with the id of the user who asked for each. Only the latest listener of a match counts.</summary>
    void AddGamePausedListener(Guid matchId, Action<string, bool> listener);

    void RemoveGamePausedListener(Guid matchId);

    void PauseGame(bool pause);

    Task BeginGameScore(Guid matchId, CancellationToken ct);

    Task RestartGameScore(Guid matchId, CancellationToken ct);

    /// <summary>Reports how a match ended, with positions by user id, and yields the new rankings.</summary>
    Task<IReadOnlyList<RankingData>> EndGameScore(
        Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct);
}
