using System.Runtime.CompilerServices;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Whether a process is a game server, a client of one, both or neither.</summary>
public enum INetworkManagerMode
{
    Offline,
    ServerOnly,
    ClientOnly,
    Host,
}

/// <summary>
/// The network of a device or of the game server. In the scene, it also notices when the app is minimised or closed.
/// </summary>
public class MatchNetworkManager : Component, IMatchNetworkManager
{
    private const float UnhealthySendQueueCount = 40;

    private readonly Dictionary<Guid, SceneObject?> gameRoots = [];
    private readonly Dictionary<Guid, Action<string, bool>> pauseListeners = [];
    private readonly ITransport transport;
    private readonly IZorvikTransport health;
    private readonly ClientConnection client;
    private readonly ServerMessageHandler server;
    private readonly Action flush;

    /// <summary>Null on a device, and on a game server without an account at a backend.</summary>
    private readonly ApiScoreSendingHelper? reports;

    private string offlineUserId = "";

    /// <param name="transport">Carries the messages; it has to tell how its connections are doing.</param>
    /// <param name="backend">Receives reports of the games on this server, if the server has an account there.</param>
    /// <param name="reportFile">Keeps the reports that the backend has not received yet.</param>
    public MatchNetworkManager(ITransport transport, ApiClient? backend = null, string? reportFile = null)
    {
        this.transport = transport;
        health = transport as IZorvikTransport ?? throw new ArgumentException(
            $"No valid transport was passed to the network. Valid transports need to implement the interface: " +
            $"{nameof(IZorvikTransport)}", nameof(transport));

        var (clients, servers) = (new MessageHub(transport.Client), new MessageHub(transport.Server, isServer: true));
        flush = clients.Flush;
        flush += servers.Flush;
        GameLoop.Current.Sending += flush;

        var networkErrorHelper = new NetworkErrorMessageHelper();
        client = new ClientConnection(clients, transport.Client, health, networkErrorHelper);
        client.OnAllReady += NotifyStartGame;
        client.OnDisconnected += matchId =>
        {
            RequestCloseGameRoom(matchId);
            OnDisconnected?.Invoke();
        };
        client.OnNetworkError += error => OnNetworkError?.Invoke(error);
        client.OnServerSilent += isSilent => OnServerSilent?.Invoke(isSilent);
        client.OnGameStartTimedOut += () => OnGameStartTimedOut?.Invoke();
        client.OnGameRestartTimedOut += () => OnGameRestartTimedOut?.Invoke();
        client.OnAnyClientAfk += (isAfk, player, count) => OnAnyClientAfk?.Invoke(isAfk, player, count);
        client.OnMessageReceived += (player, message) => OnMessageReceived?.Invoke(player, message);
        client.OnAnyClientDisconnected += (player, matchId) => OnAnyClientDisconnected?.Invoke(player, matchId);
        client.OnClientDisconnectedWithInfo += (player, matchId, info) => OnAnyClientDisconnectedWithInfo?.Invoke(player, matchId, info);
        client.OnClientConnectionIssue += (player, issue) => OnClientConnectionIssue?.Invoke(player, issue);
        client.OnGamePaused += TellPaused;

        server = new ServerMessageHandler(servers, health, Rooms, networkErrorHelper);
        server.OnGameReadyToStart += room => NotifyStartGame(room.GetClientData(), room.Players);
        server.OnRoomClosed += CloseRoom;
        server.OnAnyClientDisconnected += (player, matchId) => OnAnyClientDisconnected?.Invoke(player, matchId);
        server.OnClientDisconnectedWithInfo += (player, matchId, info) => OnAnyClientDisconnectedWithInfo?.Invoke(player, matchId, info);
        server.OnClientConnectionIssue += (player, issue) => OnClientConnectionIssue?.Invoke(player, issue);
        server.OnGamePaused += TellPaused;
        if (!string.IsNullOrEmpty(backend?.Configuration.Username))
            reports = new ApiScoreSendingHelper(new PendingReports(new ServerAccount(backend), reportFile));
    }

    public event Action? OnDisconnected;

    public event Action<AllClientsConnectedResponse>? OnAllClientsConnected;

    public event Action<Guid>? OnGameRoomClosed;

    public event Action<NetworkErrorData>? OnNetworkError;

    public event Action<uint, Guid>? OnAnyClientDisconnected;

    public event Action<uint, Guid, byte[]?>? OnAnyClientDisconnectedWithInfo;

    public event Action<bool, uint, int>? OnAnyClientAfk;

    public event Action<uint, ConnectionIssueType>? OnClientConnectionIssue;

    public event Action<bool>? OnServerSilent;

    public event Action<uint, string>? OnMessageReceived;

    public event Action? OnGameStartTimedOut;

    public event Action? OnGameRestartTimedOut;

    public event Action? OnServerStopped;

    /// <summary>The rooms of this game server.</summary>
    public MatchRooms Rooms { get; } = new();

    /// <summary>With so many connections, the server refuses new ones.</summary>
    public int MaxConnections
    {
        set => server.MaxConnections = value;
    }

    /// <summary>Asks the backend for a room by its number. A server without this lets every user into every room.</summary>
    public Func<long, Task<RoomRecord>>? FindRecord
    {
        set => server.FindRecord = value;
    }

    /// <summary>Tells the backend which users have not come to their public game, by the number of the room.</summary>
    public Func<long, IReadOnlyList<string>, Task> TellMissing
    {
        set => server.TellMissing = value;
    }

    /// <summary>Receives the faults of the game server that a device notices. By default they go to the log.</summary>
    public Action<string> ReportError
    {
        set => client.ReportError = value;
    }

    /// <summary>The password that the backend signs with. If it is set, a user needs a <see cref="Backend.SeatToken"/> to join.</summary>
    public string? SeatPassword
    {
        set => server.SeatPassword = value;
    }

    /// <summary>The time of a message to the game server and back, in milliseconds.</summary>
    public int Ping => client.Ping;

    /// <summary>Ends when the backend has received the reports of all games on this server.</summary>
    public Task ReportsSent => reports?.AllSent ?? Task.CompletedTask;

    private bool IsServer => transport.Server.IsActive;

    public INetworkManagerMode GetMode() => (IsServer, client.IsActive) switch
    {
        (true, true) => INetworkManagerMode.Host,
        (true, false) => INetworkManagerMode.ServerOnly,
        (false, true) => INetworkManagerMode.ClientOnly,
        _ => INetworkManagerMode.Offline,
    };

    /// <summary>How much waits for a device's connection. Offline this is endless, because nothing can be sent.</summary>
    public int GetSendQueueCount() => GetMode() switch
    {
        INetworkManagerMode.Offline => int.MaxValue,
        INetworkManagerMode.ClientOnly => health.GetSendQueueCount(),
        _ => 0,
    };

    /// <summary>From 0, when far too much waits for the connection, to 1.</summary>
    public float GetNormalizedHealth() => 1 - Math.Min(GetSendQueueCount() / UnhealthySendQueueCount, 1);

    /// <summary>Lets the transport draw how its connections are doing.</summary>
    public void ShowNetworkDebugConsole(bool show) => health.DebugGUI = show;

    public void ConnectClient(ClientData data) => client.ConnectClient(data);

    /// <summary>Joins the last match again.</summary>
    public void ReconnectClient() => client.ReconnectClient();

    public void DisconnectClient(byte[]? info = null) => client.DisconnectClient(info);

    /// <summary>Ends the connection at once. The other players are told no reason, and no event is raised.</summary>
    public void EndConnection() => client.EndConnection();

    public void GiveUpServer() => client.GiveUp();

    public void RestartGameTimeoutTimer() => client.RestartGameTimeoutTimer();

    public void RestartGameRestartTimer() => client.RestartGameRestartTimer();

    public void SendChatMessage(string message)
    {
        if (GetMode() != INetworkManagerMode.ClientOnly)
            throw new InvalidOperationException("Only clients can send chat messages!");
        client.SendChatMessage(message);
    }

    public IMessengerServer OpenServerMessenger(Guid matchId) => new MatchMessengerServer(Rooms.Room(matchId, nameof(OpenServerMessenger)));

    public IMessengerClient OpenClientMessenger(Guid matchId) => new MatchMessengerClient(client, matchId);

    public void AddGamePausedListener(Guid matchId, Action<string, bool> listener) => pauseListeners[matchId] = listener;

    public void RemoveGamePausedListener(Guid matchId) => pauseListeners.Remove(matchId);

    /// <summary>Online, this only asks the game server to pause the game. Offline, the game pauses at once.</summary>
    public void PauseGame(bool pause)
    {
        if (client.IsActive)
        {
            client.PauseGame(pause);
            return;
        }
        foreach (var listener in pauseListeners.Values.ToArray())
            listener(offlineUserId, pause);
    }

    public void StartAsServer()
    {
        if (IsServer)
        {
            Log.Error("A server is already running!");
            return;
        }
        transport.Server.Start();
        if (reports is null)
            Log.Info("This game server has no account at a backend, so its games are not reported.");
        Log.Info($"MATCH GAMESERVER version {GetType().Assembly.GetName().Version}: Started at {transport.Server.Address}");
    }

    public void StopServer()
    {
        if (!IsServer)
            return;
        // The games end because the server stops. So none of the players may be reported as the one who left.
        foreach (var room in Rooms.All)
        {
            room.MarkGameAsEnded();
            RequestCloseGameRoom(room.MatchID);
        }
        server.DisconnectAll();
        transport.Server.Stop();
        OnServerStopped?.Invoke();
    }

    public void RequestOfflineGameMatch(ClientData data)
    {
        offlineUserId = data.UserData.UserID;
        // The player of this device sits first. The others have teams only as computer players of a room.
        NotifyStartGame(data, [.. data.AvatarDatas.Keys.Select((userId, i) => new MatchPlayer(
            (uint)i + 1, userId, i == 0 ? data.UserData.TeamID : data.BotsData.FirstOrDefault(bot => bot.UserID == userId)?.TeamID))]);
    }

    public void RequestCloseGameRoom(Guid matchId)
    {
        if (!gameRoots.Remove(matchId, out var root))
            return;
        OnGameRoomClosed?.Invoke(matchId);
        root?.Destroy();
    }

    public void SendErrorToClients(Guid matchId, NetworkErrorType errorType)
    {
        if (!IsServerActive())
            return;
        server.SendErrorToClients(matchId, errorType);
        // The game has failed. If that were reported later, the first player to leave would count as the loser.
        if (Rooms.TryGetRoom(matchId, out var room))
            BreakOff(room, RoomEndMethod.RoomError);
    }

    public Task BeginGameScore(Guid matchId, CancellationToken ct)
    {
        if (FindRoom(matchId, "not started!") is { } room)
        {
            room.MarkGameAsBegun();
            if (GetMode() == INetworkManagerMode.ServerOnly)
                reports?.BeginGameScore(room);
        }
        return Task.CompletedTask;
    }

    public Task RestartGameScore(Guid matchId, CancellationToken ct)
    {
        FindRoom(matchId, "not restarted!")?.ResetRoomData();
        return Task.CompletedTask;
    }

    public async Task<IReadOnlyList<RankingData>> EndGameScore(
        Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct)
    {
        if (FindRoom(matchId, "not ended!") is not { } room)
            return [];
        if (room.IsGameCompleted)
        {
            NetworkLogger.LogError(matchId, "Game is already flagged as completed, not sending score.");
            return [];
        }
        room.MarkGameAsEnded();
        // The game hears of a lost connection some seconds later than of a player who quits. The room knows who was first.
        if (endMethod == RoomEndMethod.PlayerDisconnected && room.EndByLeaving is { } end)
            (endMethod, disconnectedUserId) = end;
        return reports is not null && GetMode() == INetworkManagerMode.ServerOnly
            ? await reports.EndGameScore(room, positions, endMethod, disconnectedUserId)
            : [];
    }

    protected override void AppPaused(bool paused)
    {
        if (!paused)
            client.Resumed();
    }

    protected override void Destroyed() => GameLoop.Current.Sending -= flush;

    /// <summary>Says goodbye, so that the other ends need not wait for a time-out.</summary>
    protected override void AppQuitting()
    {
        client.CloseApp();
        StopServer();
    }

    /// <summary>
    /// When a room closes, its game ends. If no one has reported that yet, this does. Otherwise the backend would think that it goes on.
    /// </summary>
    private void CloseRoom(MatchRoomData room)
    {
        RequestCloseGameRoom(room.MatchID);
        var (endMethod, disconnectedUserId) = room.EndByLeaving ?? (RoomEndMethod.PlayerDisconnected, null);
        BreakOff(room, endMethod, disconnectedUserId);
    }

    private void BreakOff(MatchRoomData room, RoomEndMethod endMethod, string? disconnectedUserId = null)
    {
        if (!room.IsGameInProgress || room.IsGameCompleted)
            return;
        room.MarkGameAsEnded();
        reports?.EndGameScore(room, new Dictionary<string, int>(), endMethod, disconnectedUserId).Forget();
    }

    private MatchRoomData? FindRoom(Guid matchId, string consequence, [CallerMemberName] string operation = "")
    {
        if (!IsServerActive(operation))
            return null;
        if (!Rooms.TryGetRoom(matchId, out var room))
            NetworkLogger.LogError(matchId, $"No room found with this matchId, {consequence}");
        return room;
    }

    private bool IsServerActive([CallerMemberName] string operation = "")
    {
        if (!IsServer)
            Log.Warning($"server-only operation '{operation}' called when server was not active");
        return IsServer;
    }

    private void TellPaused(Guid matchId, string userId, bool isPaused)
    {
        if (pauseListeners.TryGetValue(matchId, out var listener))
            listener(userId, isPaused);
        else
            Log.Error("MatchNetworkManager::OnGamePausedMsgClientSide:There was no 'onGamePaused' event to be invoked!");
    }

    private void NotifyStartGame(ClientData data, IReadOnlyList<MatchPlayer> players) =>
        OnAllClientsConnected?.Invoke(AllClientsConnectedResponse.Of(data, players, GetGameRoot(data.MatchID, data.GameMode)));

    /// <summary>The object in the scene that holds the match; null on the game server, which draws nothing.</summary>
    private SceneObject? GetGameRoot(Guid matchId, GameMode gameMode)
    {
        if (!gameRoots.TryGetValue(matchId, out var root))
        {
            gameRoots[matchId] = root = GetMode() == INetworkManagerMode.ServerOnly
                ? null
                : new SceneObject($"{gameMode}GameSubScene({matchId})", GameLoop.Current.Scene.Root).Fill();
        }
        return root;
    }
}
