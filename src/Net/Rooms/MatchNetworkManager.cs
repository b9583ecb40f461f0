using System.Runtime.CompilerServices;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What leads a device or the game server into its matches and out again.</summary>
public interface IMatchNetworkManager : INetworkManager
{
    /// <summary>All players of a match are there: its game can be put together.</summary>
    event Action<AllClientsConnectedResponse>? OnAllClientsConnected;

    /// <summary>A match is over, whoever ended it, and its table goes away.</summary>
    event Action<Guid>? OnGameRoomClosed;

    event Action<NetworkErrorData>? OnNetworkError;

    /// <summary>Another player has left, by player id and match.</summary>
    event Action<uint, Guid>? OnAnyClientDisconnected;

    event Action? OnGameStartTimedOut;

    event Action? OnServerStopped;

    void ConnectClient(ClientData data);

    void StartAsServer();

    void RequestOfflineGameMatch(ClientData data);

    void RequestCloseGameRoom(Guid matchId);

    void SendErrorToClients(Guid matchId, NetworkErrorType errorType);
}

/// <summary>
/// The network of a device that plays offline: matches begin at once, and nobody is far away.
/// It has no connection yet, and says so to whoever asks for an online game.
/// </summary>
public class MatchNetworkManager : IMatchNetworkManager
{
    private readonly NetworkErrorMessageHelper networkErrorHelper = new();
    private readonly Dictionary<Guid, SceneObject> gameRoots = [];
    private readonly Dictionary<Guid, Action<string, bool>> pauseListeners = [];
    private string userId = "";

    public event Action? OnDisconnected;

    public event Action<AllClientsConnectedResponse>? OnAllClientsConnected;

    public event Action<Guid>? OnGameRoomClosed;

    public event Action<NetworkErrorData>? OnNetworkError;

    public event Action<uint, Guid>? OnAnyClientDisconnected
    {
        add { }
        remove { }
    }

    public event Action? OnGameStartTimedOut
    {
        add { }
        remove { }
    }

    public event Action? OnServerStopped
    {
        add { }
        remove { }
    }

    public void ConnectClient(ClientData data) =>
        OnNetworkError?.Invoke(networkErrorHelper.GetErrorData(NetworkErrorType.InvalidAddress));

    public void StartAsServer() => throw new NotSupportedException("This version plays offline only; it has no game server.");

    public void RequestOfflineGameMatch(ClientData data)
    {
        userId = data.UserData.UserID;
        var users = new OrderedDictionary<uint, UserData>();
        var teams = new OrderedDictionary<string, IReadOnlyList<uint>> { [data.UserData.TeamID] = [1] };
        foreach (var (userId, avatar) in data.AvatarDatas)
        {
            var player = (uint)users.Count + 1;
            users.Add(player, new UserData(avatar.UserName, userId));
            if (data.BotsData.FirstOrDefault(bot => bot.UserID == userId) is { } computerPlayer)
                teams[computerPlayer.TeamID] = [.. teams.GetValueOrDefault(computerPlayer.TeamID, []), player];
        }
        var match = new ClientsConnectedData(
            data.MatchID, GetGameRoot(data.MatchID, data.GameMode), users, teams, data.GameMode, [.. CardUtils.GetDecks(1)], data.RoomData.GameCode);
        OnAllClientsConnected?.Invoke(
            new AllClientsConnectedResponse(match, data.RoomData, data.UserData, data.BotsData, data.GameRuleSettings));
    }

    public void RequestCloseGameRoom(Guid matchId)
    {
        if (!gameRoots.Remove(matchId, out var root))
            return;
        OnGameRoomClosed?.Invoke(matchId);
        root.Destroy();
    }

    public void DisconnectClient(byte[]? info = null) => OnDisconnected?.Invoke();

    public void AddGamePausedListener(Guid matchId, Action<string, bool> listener) => pauseListeners[matchId] = listener;

    public void RemoveGamePausedListener(Guid matchId) => pauseListeners.Remove(matchId);

    /// <summary>Nobody else has to agree.</summary>
    public void PauseGame(bool pause)
    {
        foreach (var listener in pauseListeners.Values.ToArray())
            listener(userId, pause);
    }

    public void SendErrorToClients(Guid matchId, NetworkErrorType errorType) => WarnOfServerOnly();

    public Task BeginGameScore(Guid matchId, CancellationToken ct) => WarnOfServerOnly();

    public Task RestartGameScore(Guid matchId, CancellationToken ct) => WarnOfServerOnly();

    public async Task<IReadOnlyList<RankingData>> EndGameScore(
        Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct)
    {
        await WarnOfServerOnly();
        return [];
    }

    private static Task WarnOfServerOnly([CallerMemberName] string operation = "")
    {
        Log.Warning($"server-only operation '{operation}' called when server was not active");
        return Task.CompletedTask;
    }

    /// <summary>The match's own place in the scene.</summary>
    private SceneObject GetGameRoot(Guid matchId, GameMode gameMode)
    {
        if (!gameRoots.TryGetValue(matchId, out var root))
            gameRoots[matchId] = root = new SceneObject($"{gameMode}GameSubScene({matchId})", GameLoop.Current.Scene.Root).Fill();
        return root;
    }
}
