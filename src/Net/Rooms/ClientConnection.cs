/*
 * Keeps one device's connection to the game server and turns transport events and server messages
 * into events for the game. ConnectClient opens it, Join introduces the user, and OnAllReady
 * follows once AllJoined has named the players and their data is initialised. The field waitState
 * carries the reason for an end: whoever closes the connection sets it first, and Ended reads it,
 * resets it and raises the matching event. The match data outlives the connection, so that
 * ReconnectClient can use it again.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The reason to report if the connection ends now.</summary>
internal enum ConnectionWaitState
{
    /// <summary>The connection was still being made.</summary>
    Connected,

    /// <summary>
    /// Set by DisconnectClient. The end then raises OnDisconnected instead of an error.
    /// </summary>
    Disconnected,
    /// <summary>
    /// An open connection timed out within AfkKickTimeRange after the app was shown again.
    /// </summary>
    AfkKick,
    /// <summary>
    /// An open connection timed out at any other moment.
    /// </summary>
    ConnectionLost,
    /// <summary>
    /// The time-out came before the transport had a connected client.
    /// </summary>
    TimeOut,
    Choked,
    DeadLink,

    /// <summary>The player has left without a message to the other players.</summary>
    EndConnection,

    /// <summary>The reason is not known.</summary>
    None,
    /// <summary>
    /// The server's name could not be resolved.
    /// </summary>
    InvalidAddress,
}

/// <summary>A device's connection to the game server, for one match after the other. When it ends, exactly one reason is reported.</summary>
internal sealed class ClientConnection
{
    /// <summary>
    /// Seconds from joining until OnGameStartTimedOut, unless AllJoined stops the timer earlier.
    /// </summary>
    private const double GameStartTimeout = 60;
    private const double GameRestartTimeout = 15;

    /// <summary>How long the connection stays open for a last message.</summary>
    private const double LeavingSeconds = 1;

    /// <summary>
    /// Seconds between two pings, so a larger number means fewer pings.
    /// </summary>
    private const double PingFrequency = 2;

    /// <summary>After a time-out so soon after the app was shown again, the server has removed the player for being away.</summary>
    private const double AfkKickTimeRange = 5;

    /// <summary>The error for each reason. There is none if the player leaves on purpose.</summary>
    private static readonly Dictionary<ConnectionWaitState, NetworkErrorType> Errors = new()
    {
        [ConnectionWaitState.Connected] = NetworkErrorType.TimedOut,
        [ConnectionWaitState.AfkKick] = NetworkErrorType.AfkKick,
        [ConnectionWaitState.ConnectionLost] = NetworkErrorType.ConnectionLost,
        [ConnectionWaitState.TimeOut] = NetworkErrorType.TimedOut,
        [ConnectionWaitState.Choked] = NetworkErrorType.Choked,
        [ConnectionWaitState.DeadLink] = NetworkErrorType.DeadLink,
        [ConnectionWaitState.None] = NetworkErrorType.Unexpected,
        [ConnectionWaitState.InvalidAddress] = NetworkErrorType.InvalidAddress,
    };

    private readonly IZorvikTransport transport;
    private readonly NetworkErrorMessageHelper errors;
    /// <summary>
    /// The players spawned so far, by object id. The server's list of clients uses the same ids.
    /// </summary>
    private readonly OrderedDictionary<uint, MatchPlayerData> players = [];
    private readonly HashSet<uint> afkClients = [];
    /// <summary>
    /// Must be set before the connection is closed, because Ended turns the value it finds into the
    /// report.
    /// </summary>
    private ConnectionWaitState waitState = ConnectionWaitState.None;
    private ClientData data = ClientData.Empty;
    /// <summary>
    /// Null until Join and again after Forget. While IsActive is true, null means that the device
    /// is still connecting.
    /// </summary>
    private MessageConnection? server;
    /// <summary>
    /// Known only once the server has spawned the local player, which is later than the connection
    /// itself. Messages that name the player need it.
    /// </summary>
    private uint? localPlayer;

    /// <summary>All players of the match, while some of them are not ready yet.</summary>
    private uint[]? clientIdsToWaitFor;

    private ConnectionCheckingHelper? connectionCheck;
    private Timer? gameTimeout;
    private Timer? gameRestartTimeout;
    /// <summary>
    /// Starts at minus infinity, so that no time-out counts as an AFK kick before the first call of
    /// Resumed.
    /// </summary>
    private double shownAgain = double.NegativeInfinity;

    public ClientConnection(MessageHub hub, ITransportClient client, IZorvikTransport transport, NetworkErrorMessageHelper errors)
    {
        (this.transport, this.errors) = (transport, errors);
        hub.Connected += Join;
        // Also raised for a connection that never opened.
        client.Disconnected += _ => Ended();
        // Only notes the reason; the report itself follows in Ended.
        client.Failed += (_, code, _) =>
        {
            if (code == ErrorCode.DnsResolve)
                waitState = ConnectionWaitState.InvalidAddress;
        };
        transport.OnTimedOut += TimedOut;
        transport.OnAfk += (connection, isAfk) =>
        {
            if (connection == ITransportClient.Connection)
                OnServerSilent?.Invoke(isAfk);
        };
        transport.OnChocked += connection => Drop(connection, ConnectionWaitState.Choked);
        transport.OnDeadlinkDetected += connection => Drop(connection, ConnectionWaitState.DeadLink);

        hub.Register<ZorvikClientErrorMessage>((_, error) => TellError(errors.GetErrorData(error.ErrorCode)));
        hub.Register<SpawnMessage>((_, player) =>
        {
            players[player.ObjectID] = MatchPlayerData.Read(player.State);
            if (player.IsLocalPlayer)
                localPlayer = player.ObjectID;
        });
        // Changes for a player who isn't spawned are dropped. Each applied change may be the one
        // that makes the last player ready, hence the check afterwards.
        hub.Register<ChangedFieldsMessage>((_, change) =>
        {
            if (!players.TryGetValue(change.ObjectID, out var player))
                return;
            players[change.ObjectID] = player.With(change.Changes);
            StartGameOnAllReady();
        });
        hub.Register<DespawnMessage>((_, player) => players.Remove(player.ObjectID));
        hub.Register<ZorvikClientAllJoinedMessage>((_, room) => AllJoined(room));
        hub.Register<ZorvikClientDisconnectMessage>((_, quit) => OnClientDisconnectedWithInfo?.Invoke(quit.ClientID, quit.MatchID, quit.Info));
        hub.Register<ZorvikClientDisconnectedMessage>((_, gone) => OnAnyClientDisconnected?.Invoke(gone.ClientID, gone.MatchID));
        hub.Register<ZorvikClientPausedGameMessage>((_, pause) => OnGamePaused?.Invoke(pause.MatchId, pause.UserId, pause.IsPaused));
        // The set is updated before the event, so the count includes this change. A repeated
        // message for the same player doesn't count twice.
        hub.Register<ZorvikClientAfkMessage>((_, player) =>
        {
            if (player.IsAfk)
                afkClients.Add(player.AfkClientID);
            else
                afkClients.Remove(player.AfkClientID);
            OnAnyClientAfk?.Invoke(player.IsAfk, player.AfkClientID, afkClients.Count);
        });
        hub.Register<ZorvikPublicChatMessage>((_, chat) => OnMessageReceived?.Invoke(chat.PlayerID, chat.Message));
        hub.Register<ByteMessage>((_, message) => OnBytesReceived?.Invoke(message));
        hub.Register<ActionMessage>((_, message) => OnActionReceived?.Invoke(message));
        foreach (var issue in ConnectionIssue.All)
            issue.HearRelays(hub, player => OnClientConnectionIssue?.Invoke(player, issue.Type));
    }

    /// <summary>The player has left the match on purpose.</summary>
    public event Action<Guid>? OnDisconnected;

    /// <summary>All players have joined and are ready.</summary>
    public event Action<ClientData, IReadOnlyList<MatchPlayer>>? OnAllReady;

    /// <summary>
    /// Raised for errors that the server sends as well as for a connection that ends with an error,
    /// so it doesn't prove that the connection is closed.
    /// </summary>
    public event Action<NetworkErrorData>? OnNetworkError;

    public event Action<bool>? OnServerSilent;

    /// <summary>
    /// Raised by the timers alone; the connection stays as it is, and the listener decides what
    /// follows.
    /// </summary>
    public event Action? OnGameStartTimedOut, OnGameRestartTimedOut;

    public event Action<uint, Guid>? OnAnyClientDisconnected;

    public event Action<uint, Guid, byte[]?>? OnClientDisconnectedWithInfo;

    public event Action<Guid, string, bool>? OnGamePaused;

    /// <summary>
    /// Tells whether the player is away, which client it is, and how many clients are away now.
    /// </summary>
    public event Action<bool, uint, int>? OnAnyClientAfk;

    /// <summary>
    /// Raised for issues that the server relays from other players and for those found on this
    /// device.
    /// </summary>
    public event Action<uint, ConnectionIssueType>? OnClientConnectionIssue;

    public event Action<uint, string>? OnMessageReceived;

    public event Action<ByteMessage>? OnBytesReceived;

    public event Action<ActionMessage>? OnActionReceived;

    /// <summary>Reports what is wrong with the game server.</summary>
    public Action<string> ReportError { private get; set; } = error => Log.Error(error);

    /// <summary>True from the first attempt to connect until the connection has ended.</summary>
    public bool IsActive => transport.HasClientConnection();

    /// <summary>What the people who run the game server have to know if no device can connect.</summary>
    private string Silence =>
        $"Nothing comes back from {data.RoomData.NetworkAddress}, UDP port {data.RoomData.Port}. A router or a firewall may be in the way.";

    /// <summary>In milliseconds.</summary>
    public int Ping => server?.RoundTripTime ?? 0;

    /// <summary>
    /// Does nothing but log while a connection is active. Otherwise the old match is cleared first,
    /// and waitState and the time limits are set before the transport starts, so that an early
    /// failure finds them ready. The limit of a public room applies until AllJoined tells which
    /// kind of room it is.
    /// </summary>
    public void ConnectClient(ClientData match)
    {
        if (IsActive)
        {
            Log.Error(waitState switch
            {
                ConnectionWaitState.Disconnected => "Client is busy disconnecting.",
                ConnectionWaitState.Connected => "Have some patience, client is already connecting.",
                _ => "Tried to connect a client that already is connected!",
            });
            return;
        }
        Forget();
        data = match;
        waitState = ConnectionWaitState.Connected;
        transport.ChangeDefaultTimeOut(TransportTimes.TimeoutTime(isPrivateRoom: false));
        transport.ChangeDefaultAfkTime(TransportTimes.AfkTime);
        transport.ChangePort(match.RoomData.Port);
        transport.ClientConnect(match.RoomData.NetworkAddress);
    }

    public void ReconnectClient() => ConnectClient(data);

    /// <summary>Leaves the match. The game server tells the others why.</summary>
    public void DisconnectClient(byte[]? info)
    {
        if (IsActive)
        {
            Leave(
                ConnectionWaitState.Disconnected,
                player => Goodbye(player, info),
                FeatureFlags.Enabled(FeatureFlagsConstants.DisconnectClientImmediate) ? 0 : LeavingSeconds);
            return;
        }
        // With no connection there is no end to wait for, so the event is raised here and the
        // caller hears of the leaving in either case.
        waitState = ConnectionWaitState.None;
        OnDisconnected?.Invoke(data.MatchID);
    }

    /// <summary>Ends the connection at once, and tells the other players no reason.</summary>
    public void EndConnection()
    {
        if (IsActive)
        {
            Leave(
                ConnectionWaitState.EndConnection,
                player => new ZorvikClientEndConnectionMessage(data.UserData.UserID, data.MatchID, data.RoomData.NetworkAddress, player),
                afterSeconds: 0);
        }
        else
            waitState = ConnectionWaitState.None;
    }

    /// <summary>The app is closing. The other players hear at once that the player has left the table.</summary>
    public void CloseApp()
    {
        // Skipped if the player is leaving already, since a goodbye was handled then, or if the
        // player was never spawned.
        if (localPlayer is { } player && waitState is not (ConnectionWaitState.Disconnected or ConnectionWaitState.EndConnection))
            server?.Send(Goodbye(player, new QuitSerializer().Serialize(new QuitInfo(player, QuitReason.AppClosed))));
        // EndConnection has no entry in Errors and no event, so closing the app reports nothing.
        waitState = ConnectionWaitState.EndConnection;
        server?.Disconnect();
        transport.DisconnectClientImmediate();
    }

    /// <summary>Stops waiting for a server that is gone, and shows the player an error.</summary>
    public void GiveUp() => Drop(ITransportClient.Connection, waitState);

    public void PauseGame(bool pause) => Send(new ZorvikClientPausedGameMessage(data.UserData.UserID, data.MatchID, pause));

    public void SendChatMessage(string message)
    {
        if (localPlayer is { } player)
            Send(new ZorvikPublicChatMessage(data.MatchID, player, message));
    }

    /// <summary>
    /// Without a server the message is dropped with a warning; it isn't kept for a later
    /// connection.
    /// </summary>
    public void Send<T>(T message)
        where T : struct
    {
        if (server is null)
            Log.Warning("There was no connection to server, message not sent.");
        else
            server.Send(message);
    }

    public void RestartGameTimeoutTimer() => Restart(ref gameTimeout, GameStartTimeout, () => OnGameStartTimedOut?.Invoke());

    public void RestartGameRestartTimer() => Restart(ref gameRestartTimeout, GameRestartTimeout, () => OnGameRestartTimedOut?.Invoke());

    /// <summary>Notes that the app is shown again after it was minimised.</summary>
    public void Resumed() => shownAgain = Clock.Time;

    /// <summary>
    /// Stops the timer that the field holds before replacing it, so that a restart begins the full
    /// time anew and the old one can't fire as well.
    /// </summary>
    private static void Restart(ref Timer? timer, double seconds, Action onTimer)
    {
        timer?.StopTimer();
        timer = new Timer(seconds, onTimer);
        timer.StartTimer();
    }

    private void Join(MessageConnection connection)
    {
        server = connection;
        // The proof goes out ahead of the request to join. A match without a proof sends only the
        // request.
        if (data.SeatProof.Length > 0)
            connection.Send(new ZorvikSeatProofMessage(data.SeatProof));
        connection.Send(AddZorvikClientMessage.Of(data));
        // The connection is made, so an end without a stated reason now counts as Unexpected
        // rather than as a failed attempt.
        waitState = ConnectionWaitState.None;
        RestartGameTimeoutTimer();
        connectionCheck = new ConnectionCheckingHelper(Report);
        CheckPing(connection);
    }

    /// <summary>
    /// Schedules itself again every two seconds until its connection has closed. It holds that
    /// connection as a parameter, so a later match starts a loop of its own.
    /// </summary>
    private void CheckPing(MessageConnection connection)
    {
        if (!connection.IsOpen)
            return;
        connectionCheck?.CheckPingTick(connection.RoundTripTime);
        connection.Ping();
        GameLoop.Current.After(PingFrequency, () => CheckPing(connection));
    }

    private void Report(ConnectionIssueType type)
    {
        // The report needs the player's id, so issues found before the spawn or after the end are
        // left out.
        if (localPlayer is not { } player || server is null)
            return;
        OnClientConnectionIssue?.Invoke(player, type);
        ConnectionIssue.All.First(issue => issue.Type == type).Report(server);
    }

    private void AllJoined(ZorvikClientAllJoinedMessage room)
    {
        // A message for another match changes nothing, and the start timer keeps running.
        if (room.MatchID != data.MatchID)
        {
            Log.Error("The matchIDs didn't match, the game will not be started!");
            return;
        }
        // The server's mode, room kind and rules replace those the device came with, before
        // OnAllReady hands the data on.
        data = data with
        {
            RoomData = data.RoomData with { GameMode = room.GameMode, IsPrivateRoom = room.IsPrivateRoom },
            GameRuleSettings = room.Settings,
        };
        transport.SetTimeOutClient(TransportTimes.TimeoutTime(room.IsPrivateRoom));
        gameTimeout?.StopTimer();
        clientIdsToWaitFor = room.Clients;
        StartGameOnAllReady();
    }

    private void StartGameOnAllReady()
    {
        // Called after each field change and after AllJoined. With clients 3 and 4, of whom only 3
        // is initialised, it returns; the change that initialises 4 lets it pass.
        if (clientIdsToWaitFor is not { } ids || !ids.All(id => players.TryGetValue(id, out var player) && player.IsInitialized))
            return;
        // Cleared before the event, so that later field changes can't start the same match again.
        // The players are listed in the order of the server's ids.
        clientIdsToWaitFor = null;
        OnAllReady?.Invoke(data, [.. ids.Select(id => new MatchPlayer(id, players[id].UserID, players[id].TeamID))]);
    }

    private ZorvikClientDisconnectMessage Goodbye(uint player, byte[]? info) =>
        new(data.UserData.UserID, data.MatchID, data.RoomData.NetworkAddress, player, info);

    /// <summary>
    /// Shared by both ways of leaving. The state is set before anything is closed, and a second
    /// call only logs. With a server but no spawned player it disconnects and then throws, because
    /// the goodbye must name the player.
    /// </summary>
    private void Leave<T>(ConnectionWaitState state, Func<uint, T> goodbye, double afterSeconds)
        where T : struct
    {
        if (waitState is ConnectionWaitState.EndConnection or ConnectionWaitState.Disconnected)
        {
            Log.Error($"Have some patience, client is already " +
                $"{(waitState == ConnectionWaitState.Disconnected ? "disconnecting" : "ending connection")}.");
            return;
        }
        waitState = state;
        if (server is not { } connection)
        {
            // If the player gives up while the device is connecting, the device must not join later on.
            transport.DisconnectClientImmediate();
            return;
        }
        if (localPlayer is not { } player)
        {
            connection.Disconnect();
            throw new InvalidOperationException(
                $"MatchNetworkManager::{(state == ConnectionWaitState.Disconnected ? nameof(DisconnectClient) : nameof(EndConnection))}:" +
                "No client found to disconnect!");
        }
        connection.Send(goodbye(player));
        // The delayed call holds this connection itself, not the field, which may be cleared or
        // belong to another match by then.
        if (afterSeconds == 0)
            connection.Disconnect();
        else
            GameLoop.Current.After(afterSeconds, connection.Disconnect);
    }

    private void TimedOut(int connection, ZorvikTransportHandshakeData? identity, ZorvikTimeoutReason reason)
    {
        if (connection != ITransportClient.Connection)
            return;
        Log.Info($"Connection {identity} timed out: {reason}");
        if (reason == ZorvikTimeoutReason.ServerDidNotReturnHandshake)
            ReportError($"The game server did not return the handshake for connection {identity}. {Silence}");
        // If the app was shown again at second 100, a time-out at 104 gives AfkKick and one at 106
        // ConnectionLost. Without a connected client it is TimeOut, whatever the clock says.
        Drop(connection, !transport.ClientConnected() ? ConnectionWaitState.TimeOut
            : Clock.Time <= shownAgain + AfkKickTimeRange ? ConnectionWaitState.AfkKick
            : ConnectionWaitState.ConnectionLost);
    }

    /// <summary>
    /// Stores the reason first and then closes at once, since the end of the connection leads to
    /// Ended, which reads it.
    /// </summary>
    private void Drop(int connection, ConnectionWaitState why)
    {
        if (connection != ITransportClient.Connection)
            return;
        // A player who was leaving on purpose sees no error.
        if (waitState is not (ConnectionWaitState.Disconnected or ConnectionWaitState.EndConnection))
            waitState = why;
        transport.DisconnectClientImmediate();
    }

    private void Ended()
    {
        // The reason is copied and the state cleared before any event, so that a listener may
        // start a new connection without having it wiped afterwards.
        var why = waitState;
        waitState = ConnectionWaitState.None;
        Forget();
        // A router or the server's machine has refused the first datagram.
        if (why == ConnectionWaitState.Connected)
            ReportError(Silence);
        // EndConnection matches neither branch and stays silent.
        if (why == ConnectionWaitState.Disconnected)
            OnDisconnected?.Invoke(data.MatchID);
        else if (Errors.TryGetValue(why, out var error))
            OnNetworkError?.Invoke(errors.GetErrorData(error));
    }

    private void TellError(NetworkErrorData error)
    {
        // A fatal error ends the waiting, so no time-out is reported on top of it. Other errors
        // leave the timers running.
        if (error.IsFatal)
        {
            gameTimeout?.StopTimer();
            gameRestartTimeout?.StopTimer();
        }
        OnNetworkError?.Invoke(error);
    }

    /// <summary>Clears everything that belongs to the last match.</summary>
    private void Forget()
    {
        // The match data is left alone on purpose of its later use: Ended still needs the match
        // id, and ReconnectClient the address.
        players.Clear();
        afkClients.Clear();
        gameTimeout?.StopTimer();
        connectionCheck?.Dispose();
        (server, localPlayer, clientIdsToWaitFor, connectionCheck) = (null, null, null, null);
    }
}
