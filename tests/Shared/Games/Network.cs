/*
 * Records score, pause and disconnect requests as text in Asked, so that a test can compare them
 * with what it expects. Score requests go through Ask, which fails while IsDown is set and
 * otherwise hands out Answer, so a test can delay them with an unfinished task. RelayPause and
 * Disconnect play the other side: they call the registered listener and raise the event.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>A network that writes down what it is asked for, and fails when told to.</summary>
internal sealed class Network : INetworkManager
{
    private readonly Dictionary<Guid, Action<string, bool>> pauseListeners = [];

    public event Action? OnDisconnected;

    public List<string> Asked { get; } = [];

    public bool IsDown { get; set; }

    /// <summary>Reports wait for this.</summary>
    public Task Answer { get; set; } = Task.CompletedTask;

    public void AddGamePausedListener(Guid matchId, Action<string, bool> listener) => pauseListeners[matchId] = listener;

    public void RemoveGamePausedListener(Guid matchId) => pauseListeners.Remove(matchId);

    public void PauseGame(bool pause) => Asked.Add($"pause {pause}");

    /// <summary>
    /// Without a listener for this match, nothing happens.
    /// </summary>
    public void RelayPause(Guid matchId, bool pause) => pauseListeners.GetValueOrDefault(matchId)?.Invoke("somebody", pause);

    public void Disconnect() => OnDisconnected?.Invoke();

    public void DisconnectClient(byte[]? info = null)
    {
        // Without info the hex text is empty, and TrimEnd leaves just "disconnect".
        Asked.Add($"disconnect {Convert.ToHexString(info ?? [])}".TrimEnd());
        Disconnect();
    }

    public Task BeginGameScore(Guid matchId, CancellationToken ct) => Ask("begin");

    public Task RestartGameScore(Guid matchId, CancellationToken ct) => Ask("restart");

    public async Task<IReadOnlyList<RankingData>> EndGameScore(
        Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct)
    {
        await Ask($"end {string.Join(' ', positions.Select(user => $"{user.Key}:{user.Value}"))} {endMethod} {disconnectedUserId ?? "nobody"}");
        return [new RankingData("ann", 1, 12.5, 3, true)];
    }

    private Task Ask(string what)
    {
        // Noted before the outcome is chosen, so failed requests are in the list, too.
        Asked.Add(what);
        return IsDown ? Task.FromException(new IOException("The backend is down")) : Answer;
    }
}
