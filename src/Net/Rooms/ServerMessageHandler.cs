using System.Globalization;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Errors;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// Lets players into their rooms on the game server, and passes on their messages to each other. The sender and the match are
/// known from the connection; a message that says otherwise is dropped.
/// </summary>
internal sealed class ServerMessageHandler
{
    /// <summary>After this time, a new player's data counts as complete.</summary>
    private const double InitializationSeconds = 1;

    /// <summary>How long the players of a public game wait for each other. Their apps may learn five seconds apart that all are ready.</summary>
    private const double SecondsToCome = 20;

    /// <summary>Connections without a seat are closed after this time.</summary>
    private const double SecondsWithoutSeat = 10;

    /// <summary>The backend is asked this often whether a silent player has left the game.</summary>
    private const double SecondsBetweenQuestions = 3;

    /// <summary>Players say phrases and emotes, which are sent by their short names.</summary>
    private const int LongestChatMessage = 200;

    private readonly MatchRooms rooms;
    private readonly IZorvikTransport transport;
    private readonly NetworkErrorMessageHelper errors;
    private readonly MessageHub hub;

    /// <summary>All players who have asked to join, whether they were let in or not, by connection.</summary>
    private readonly Dictionary<int, MatchClient> players = [];

    /// <summary>The seat tokens of the devices that are about to join, by connection.</summary>
    private readonly Dictionary<int, string> proofs = [];

    /// <summary>What will close the connections without a seat, by connection.</summary>
    private readonly Dictionary<int, ScheduledCall> ends = [];

    private readonly SilentPlayers silent = new();

    private uint lastId;

    public ServerMessageHandler(MessageHub hub, IZorvikTransport transport, MatchRooms rooms, NetworkErrorMessageHelper errors)
    {
        (this.hub, this.transport, this.rooms, this.errors) = (hub, transport, rooms, errors);
        hub.Connected += Welcome;
        hub.Disconnected += Leave;
        hub.Register<ZorvikSeatProofMessage>((from, proof) => proofs[from.Id] = proof.Token);
        hub.Register<AddZorvikClientMessage>((from, join) => Join(from, join).Forget());
        Register<ZorvikClientErrorMessage>((_, player, message) =>
        {
            if (player.MaySpeak())
                Log.Error($"Client error! {message.ErrorCode}");
        });
        Register<ZorvikClientDisconnectMessage>((room, player, message) =>
        {
            if ((message.ClientID, message.MatchID) != (player.ID, room.MatchID) || !player.MaySpeak())
                return;
            if (CanBeCalledOff(room))
            {
                // The connection ends a moment later. Until then, the player must not hear that the game was called off.
                Leave(player.Connection!);
                return;
            }
            room.NoteLeaving(player);
            OnClientDisconnectedWithInfo?.Invoke(player.ID, room.MatchID, message.Info);
            // After the last card, the others wait for the result. A message that the game can't go on would hide it.
            if (!room.IsGameCompleted)
                room.Send(message with { UserID = player.UserID });
        });
        Register<ZorvikClientPausedGameMessage>((room, player, message) =>
        {
            // Only the host of a private room may pause the game.
            if ((message.UserId, message.MatchId) != (player.UserID, room.MatchID) || !room.IsPrivateRoom || player != room.Host
                || !player.MaySpeak())
                return;
            OnGamePaused?.Invoke(room.MatchID, player.UserID, message.IsPaused);
            room.Send(message);
        });
        Register<ZorvikPublicChatMessage>((room, player, message) =>
        {
            if ((message.PlayerID, message.MatchID) != (player.ID, room.MatchID) || message.Message.Length > LongestChatMessage
                || !player.MaySpeak())
                return;
            NetworkLogger.Log(room.MatchID, $"User {player.UserID} says: {message.Message}", $"{room.RoomID}");
            room.Send(message);
        });
        Register<ByteMessage>((room, player, message) =>
        {
            if (message.MatchId == room.MatchID)
                room.Receive(player, message.Bytes);
        });
        Register<ActionMessage>((room, player, message) =>
        {
            if (message.MatchId != room.MatchID)
                return;
            player.HasTable |= message.Message == Handshake.Hello.Answer;
            room.Receive(player, message.Message);
        });
        foreach (var issue in ConnectionIssue.All)
        {
            issue.HearReports(hub, from =>
            {
                if (!players.TryGetValue(from.Id, out var player) || player.Room is not { } room || !player.MaySpeak())
                    return;
                issue.Relay(room, player);
                OnClientConnectionIssue?.Invoke(player.ID, issue.Type);
            });
        }
        transport.ChangeDefaultTimeOut(TransportTimes.TimeoutTime(isPrivateRoom: false));
        transport.ChangeDefaultAfkTime(TransportTimes.AfkTime);
        transport.OnTimedOut += (connection, _, _) => transport.ServerDisconnect(connection);
        transport.OnChocked += transport.ServerDisconnect;
        transport.OnDeadlinkDetected += transport.ServerDisconnect;
        transport.OnCrowded += connection =>
        {
            if (hub.Connections.TryGetValue(connection, out var newcomer))
                TurnAway(newcomer);
        };
        transport.OnAfk += TellAfk;
    }

    /// <summary>All seats of a room are taken.</summary>
    public event Action<MatchRoomData>? OnGameReadyToStart;

    /// <summary>The last person has left a room, or its game was called off.</summary>
    public event Action<MatchRoomData>? OnRoomClosed;

    /// <summary>A player has left, by id and match, and is no longer in the room.</summary>
    public event Action<uint, Guid>? OnAnyClientDisconnected;

    public event Action<uint, Guid, byte[]?>? OnClientDisconnectedWithInfo;

    public event Action<Guid, string, bool>? OnGamePaused;

    public event Action<uint, ConnectionIssueType>? OnClientConnectionIssue;

    public int MaxConnections { get; set; } = int.MaxValue;

    public Func<long, Task<RoomRecord>>? FindRecord { get; set; }

    public string? SeatPassword { get; set; }

    public Func<long, IReadOnlyList<string>, Task>? TellMissing { get; set; }

    public void SendErrorToClients(Guid matchId, NetworkErrorType errorType) =>
        rooms.Room(matchId, nameof(SendErrorToClients)).Send(Message(errorType));

    /// <summary>Disconnects all players, which closes all rooms.</summary>
    public void DisconnectAll()
    {
        foreach (var connection in hub.Connections.Values.ToArray())
            connection.Disconnect();
    }

    /// <summary>Handles a kind of message from players who are in a room. From others, it is ignored.</summary>
    private void Register<T>(Action<MatchRoomData, MatchClient, T> heard)
        where T : struct =>
        hub.Register<T>((from, message) =>
        {
            if (players.TryGetValue(from.Id, out var player) && player.Room is { } room)
                heard(room, player, message);
        });

    private ZorvikClientErrorMessage Message(NetworkErrorType errorType)
    {
        var error = errors.GetErrorData(errorType);
        return new ZorvikClientErrorMessage(error.Code, error.ErrorMsg);
    }

    private void Welcome(MessageConnection connection)
    {
        if (hub.Connections.Count <= MaxConnections)
        {
            CloseLater(connection);
            return;
        }
        Log.Error(Message(NetworkErrorType.ServerFull).ErrorMessage);
        TurnAway(connection);
    }

    private void CloseLater(MessageConnection connection)
    {
        if (connection.IsOpen)
            ends[connection.Id] = GameLoop.Current.After(SecondsWithoutSeat, connection.Disconnect);
    }

    /// <summary>The connection isn't closed later after all, or is closed already. Then nothing may keep its memory.</summary>
    private void ForgetEnd(MessageConnection connection)
    {
        if (ends.Remove(connection.Id, out var end))
            end.Dispose();
    }

    private void TurnAway(MessageConnection newcomer)
    {
        newcomer.Send(Message(NetworkErrorType.ServerFull));
        newcomer.Disconnect();
    }

    private async Task Join(MessageConnection connection, AddZorvikClientMessage join)
    {
        if (players.TryGetValue(connection.Id, out var known))
        {
            if (known.MaySpeak())
                connection.Send(Message(NetworkErrorType.AlreadyInRoom));
            return;
        }
        var player = new MatchClient(++lastId, join.UserID, join.TeamID, connection);
        players.Add(connection.Id, player);
        ForgetEnd(connection);
        MatchRoomData room;
        RoomRecord? record;
        try
        {
            (join, record) = await Check(connection, join);
            if (!connection.IsOpen || TakeOver(connection, join))
                return;
            player.TeamID = join.TeamID;
            room = Admit(player, join);
        }
        catch (Exception refusal)
        {
            Refuse(player, join, refusal);
            return;
        }
        if (room.IsRoomFull)
            Start(room);
        else if (record is { IsPrivate: false })
            await WaitForOthers(room, record);
    }

    /// <summary>Without a backend, any user may join any match. With one, its record of the room replaces what the device says.</summary>
    private async Task<(AddZorvikClientMessage Join, RoomRecord? Record)> Check(MessageConnection connection, AddZorvikClientMessage join)
    {
        if (SeatPassword is { } password)
        {
            if (!proofs.Remove(connection.Id, out var proof) || !SeatToken.IsValid(proof, password, join.MatchID, join.UserID))
                throw new InvalidDataException("The user has not proved to have this seat.");
            if (long.TryParse(join.UserID, CultureInfo.InvariantCulture, out var userId))
                transport.SetUser(connection.Id, userId);
        }
        var record = FindRecord is null ? null : await FindRecord(join.RoomID);
        join = record?.Correct(join) ?? join;
        return Games.All.Any(game => game.Mode == join.GameMode) ? (join, record) : throw new InvalidDataException("There is no such game.");
    }

    /// <summary>
    /// If a player joins again before the game begins, the new connection replaces the old one, even if that still seems open. The other
    /// players notice nothing.
    /// </summary>
    private bool TakeOver(MessageConnection connection, AddZorvikClientMessage join)
    {
        if (SeatPassword is null || !rooms.TryGetRoom(join.MatchID, out var room) || room.IsGameInProgress
            || room.People.FirstOrDefault(member => member.UserID == join.UserID) is not { } player)
            return false;
        var old = player.Connection!;
        players.Remove(old.Id);
        silent.Remove(player);
        old.Send(Message(NetworkErrorType.AlreadyInRoom));
        old.Disconnect();
        (players[connection.Id], player.Connection) = (player, connection);
        foreach (var member in room.Clients)
            connection.Send(member.ShownTo(player));
        room.Send(new ZorvikClientAfkMessage(false, player.ID), except: player);
        NetworkLogger.Log(room.MatchID, $"Client {player.ID} with userID {player.UserID} is back on another connection.", $"{room.RoomID}");
        return true;
    }

    private MatchRoomData Admit(MatchClient player, AddZorvikClientMessage join)
    {
        if (!rooms.TryGetRoom(join.MatchID, out var room))
            rooms.AddRoom(room = new MatchRoomData(join));
        var isHost = join.IsHost && room.Host is null;
        if (isHost)
            room.AddHostToRoom(player, join);
        else
            room.AddClientToRoom(player);
        foreach (var member in room.Clients)
        {
            if (member != player)
                player.Connection!.Send(member.ShownTo(player));
        }
        Show(player, room, isHost ? " as host" : "");

        // A user who is in the room can't be a computer player, too, even if the host says so.
        foreach (var bot in isHost ? join.BotsClientData.Where(bot => room.Clients.All(member => member.UserID != bot.UserID)) : [])
        {
            if (room.IsRoomFull)
            {
                NetworkLogger.LogWarning(room.MatchID, $"There is no seat for bot {NetworkLogger.Shorten(bot.UserID)}.", $"{room.RoomID}");
                break;
            }
            var client = new MatchClient(++lastId, bot.UserID, bot.TeamID);
            room.AddClientToRoom(client);
            Show(client, room);
        }
        return room;
    }

    private static void Show(MatchClient player, MatchRoomData room, string role = "")
    {
        foreach (var member in room.People)
            member.Connection!.Send(player.ShownTo(member));
        GameLoop.Current.After(InitializationSeconds, () => Initialize(player));
        NetworkLogger.Log(
            room.MatchID,
            $"{(player.IsBot ? "Bot" : "Client")} {player.ID} with userID {player.UserID} was just added to the room{role}. " +
            $"There is(/are) now {room.Clients.Count} user(s) in this room.",
            $"{room.RoomID}");
    }

    private void Refuse(MatchClient player, AddZorvikClientMessage join, Exception refusal)
    {
        var error = refusal switch
        {
            NetworkClientAlreadyInRoomException => NetworkErrorType.AlreadyInRoom,
            NetworkRoomFullException => NetworkErrorType.RoomFull,
            NetworkRoomInProgressException => NetworkErrorType.JoinedInProgressGame,
            _ => NetworkErrorType.Unexpected,
        };
        var message = Message(error);
        NetworkLogger.LogError(
            join.MatchID,
            $"UserID: {NetworkLogger.Shorten(player.UserID)}. {(error == NetworkErrorType.Unexpected ? refusal.Message : message.ErrorMessage)}",
            $"{join.RoomID}");
        // The device needs to know its own player to leave properly. The other players are not told.
        player.Connection!.Send(player.ShownTo(player));
        SendAway(player.Connection, message);
    }

    /// <summary>Tells a device why it has no seat. It normally ends the connection itself.</summary>
    private void SendAway(MessageConnection connection, ZorvikClientErrorMessage reason)
    {
        connection.Send(reason);
        CloseLater(connection);
    }

    private static void Initialize(MatchClient player)
    {
        player.IsInitialized = true;
        player.Room?.Send(new ChangedFieldsMessage(player.ID, MatchPlayerData.Initialized));
    }

    /// <summary>Calls a public game off if players don't come in time. The time begins with the first player after all were ready.</summary>
    private async Task WaitForOthers(MatchRoomData room, RoomRecord record)
    {
        if (record.IsComplete && room.Expected.Count == 0)
            room.Expected = [.. record.TeamIDs.Keys];
        await Clock.FrameDelay(SecondsToCome);
        if (!record.IsComplete && room.Expected.Count > 0)
            return;
        // If a user has given up the seat since, the others were right to stay in the room, and are not missing.
        // While the backend is away, nobody is.
        var missing = await Ask(room) is { IsComplete: true } now && room.Expected.All(now.TeamIDs.ContainsKey)
            ? room.Expected.Except(room.People.Select(player => player.UserID))
            : [];
        // If all players have left meanwhile, and others have come since, these have a new room for the same match, and a wait of their own.
        var isReplaced = rooms.TryGetRoom(room.MatchID, out var current) && current != room;
        if (!room.IsGameInProgress && !isReplaced)
            await CallOff(room, [.. missing]);
    }

    /// <summary>Whether this is a public game that has not begun yet.</summary>
    private static bool CanBeCalledOff(MatchRoomData room) => room.Expected.Count > 0 && !room.HasBegun && !room.IsGameCompleted;

    /// <summary>
    /// Ends a game that can't begin. The backend first gives the seats of the missing players to others. Then the players who are here go
    /// back to their room, and wait there for the new ones.
    /// </summary>
    private async Task CallOff(MatchRoomData room, IReadOnlyList<string> missing)
    {
        // From now on, no player gets in, and leaving doesn't count as a loss.
        room.MarkGameAsStarted();
        room.MarkGameAsEnded();
        OnRoomClosed?.Invoke(room);
        // If the server could not be reached, the missing players are not to blame.
        if (room.People.Any(player => player.IsExcused))
            missing = [];
        NetworkLogger.Log(room.MatchID, $"The game can't begin. Missing: {string.Join(", ", missing)}", $"{room.RoomID}");
        try
        {
            if (missing.Count > 0 && TellMissing is not null)
                await TellMissing(room.RoomID, missing);
        }
        catch (Exception error)
        {
            NetworkLogger.LogError(room.MatchID, $"The backend can't be told who is missing: {error.Message}", $"{room.RoomID}");
        }
        if (!room.People.Any())
            return;
        rooms.RemoveRoom(room.MatchID);
        foreach (var player in room.People)
        {
            player.Room = null;
            SendAway(player.Connection!, Message(NetworkErrorType.GameStartTimeout));
        }
    }

    private void Start(MatchRoomData room)
    {
        // If another player joined now, the same game would begin again.
        room.MarkGameAsStarted();
        foreach (var person in room.People)
            transport.SetTimeOutServer(person.Connection!.Id, TransportTimes.TimeoutTime(room.IsPrivateRoom));
        room.Send(new ZorvikClientAllJoinedMessage(
            room.GameMode, room.MatchID, [.. room.Settings], room.IsPrivateRoom, [.. room.Clients.Select(client => client.ID)]));
        OnGameReadyToStart?.Invoke(room);
        if (CanBeCalledOff(room))
            WaitForTables(room).Forget();
    }

    /// <summary>Calls a public game off if some of its devices have joined, but don't build their tables in time.</summary>
    private async Task WaitForTables(MatchRoomData room)
    {
        await Clock.FrameDelay(SecondsToCome);
        var missing = room.People.Where(player => !player.HasTable).Select(player => player.UserID).ToList();
        // If no device has built its table, none has kept the others waiting.
        if (CanBeCalledOff(room) && missing.Count > 0 && missing.Count < room.People.Count())
            await CallOff(room, missing);
    }

    private void Leave(MessageConnection connection)
    {
        proofs.Remove(connection.Id);
        ForgetEnd(connection);
        if (!players.Remove(connection.Id, out var player))
            return;
        silent.Forget(player);
        if (player.Room is not { } room)
            return;
        room.RemoveClientFromRoom(player);
        var (matchId, roomId) = (room.MatchID, $"{room.RoomID}");
        if (room.People.Any())
        {
            NetworkLogger.Log(
                matchId,
                $"Client {player.ID} with userID {player.UserID} disconnected from room. The room is not yet empty... " +
                $"There are still {room.Clients.Count} players in the room.",
                roomId);
            if (CanBeCalledOff(room))
            {
                CallOff(room, player.IsExcused ? [] : [player.UserID]).Forget();
                return;
            }
            room.Send(new DespawnMessage(player.ID));
            room.Send(new ZorvikClientDisconnectedMessage(player.ID, matchId));
        }
        else
        {
            OnRoomClosed?.Invoke(room);
            rooms.RemoveRoom(matchId);
            NetworkLogger.Log(
                matchId, $"Client with userID {player.UserID} disconnected from room. The room is now empty so closing it...", roomId);
        }
        OnAnyClientDisconnected?.Invoke(player.ID, matchId);
    }

    private void TellAfk(int connection, bool isAfk)
    {
        if (!players.TryGetValue(connection, out var player))
            return;
        if (isAfk)
            silent.Add(player, players.Count);
        else
            silent.Remove(player);
        if (player.Room is not { } room)
            return;
        NetworkLogger.Log(room.MatchID, $"User with id {player.UserID} is {(isAfk ? "now afk." : "no longer afk..")}");
        room.Send(new ZorvikClientAfkMessage(isAfk, player.ID), except: player);
        if (isAfk && room.HasBegun && FindRecord is not null)
            AskForSilent(player, room).Forget();
    }

    /// <summary>Asks the backend how a room is now; null if it doesn't answer.</summary>
    private async Task<RoomRecord?> Ask(MatchRoomData room)
    {
        var answer = FindRecord!(room.RoomID);
        await Task.WhenAny(answer);
        return answer.IsCompletedSuccessfully ? await answer : null;
    }

    /// <summary>
    /// Ends the connection of a silent player once the backend knows that the user has left the game. An app that has died says so when it is
    /// started again. The others needn't wait for the time-out then.
    /// </summary>
    private async Task AskForSilent(MatchClient player, MatchRoomData room)
    {
        var since = silent.Since(player);
        while (true)
        {
            await Clock.FrameDelay(SecondsBetweenQuestions);
            if (silent.Since(player) != since)
                return;
            if (await Ask(room) is not { } record || silent.Since(player) != since || !record.HaveLeft.Contains(player.UserID))
                continue;
            transport.ServerDisconnect(player.Connection!.Id);
            return;
        }
    }
}
