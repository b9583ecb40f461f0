using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Errors;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// One match on the game server, with its players and its progress. The first player to join brings the settings of the room. When the
/// host joins, the host's settings replace them.
/// </summary>
public sealed class MatchRoomData(AddZorvikClientMessage first)
{
    private readonly List<MatchClient> clients = [];
    private AddZorvikClientMessage wishes = first;

    /// <summary>A player has sent a message to the game. The number is the player's id.</summary>
    public event Action<uint, byte[]>? OnBytesReceived;

    public event Action<uint, string>? OnActionReceived;

    public Guid MatchID { get; } = first.MatchID;

    /// <summary>The backend's number of the room.</summary>
    public long RoomID { get; } = first.RoomID;

    public GameMode GameMode => wishes.GameMode;

    public string GameCode => wishes.GameCode;

    public bool IsPrivateRoom => wishes.IsPrivateRoom;

    public IReadOnlyList<GameRuleSetting> Settings => wishes.Settings;

    /// <summary>All players in the room, computer players included, in the order in which they joined.</summary>
    public IReadOnlyList<MatchClient> Clients => clients;

    public IEnumerable<MatchClient> People => clients.Where(client => !client.IsBot);

    public IReadOnlyList<MatchPlayer> Players => [.. clients.Select(client => new MatchPlayer(client.ID, client.UserID, client.TeamID))];

    public MatchClient? Host { get; private set; }

    /// <summary>The number of players that the game needs. What a device says doesn't count.</summary>
    public int MaxClientsInRoom => Games.Of(GameMode).Players;

    public bool IsRoomFull => IsFullFor(GameMode);

    /// <summary>The users who have to come to this public game. Empty for a private one.</summary>
    public IReadOnlyList<string> Expected { get; set; } = [];

    /// <summary>Set when all players have joined. From then on, no other player gets in.</summary>
    public bool IsGameInProgress { get; private set; }

    /// <summary>Set when the game begins on all tables. From then on, leaving it counts as a loss.</summary>
    public bool HasBegun { get; private set; }

    /// <summary>
    /// How the first player to leave has ended the game, and who it was. Players who leave later don't count. Null while all are
    /// there.
    /// </summary>
    public (RoomEndMethod Method, string? UserID)? EndByLeaving { get; private set; }

    /// <summary>The end of the game was reported.</summary>
    public bool IsGameCompleted { get; private set; }

    public void AddClientToRoom(MatchClient client) => Add(client, GameMode);

    /// <summary>Adds the host, whose settings count from now on. There is only one host.</summary>
    public void AddHostToRoom(MatchClient client, AddZorvikClientMessage hostWishes)
    {
        Add(client, hostWishes.GameMode);
        (Host, wishes) = (client, hostWishes);
    }

    /// <summary>Notes that a player has said goodbye, or has lost the connection.</summary>
    public void NoteLeaving(MatchClient client)
    {
        if (IsGameInProgress)
            EndByLeaving ??= client.IsExcused ? (RoomEndMethod.RoomError, null) : (RoomEndMethod.PlayerDisconnected, client.UserID);
    }

    /// <summary>Removes a player. If it is the host, the computer players go, too.</summary>
    public void RemoveClientFromRoom(MatchClient client)
    {
        NoteLeaving(client);
        clients.Remove(client);
        client.Room = null;
        if (client != Host)
            return;
        Host = null;
        clients.RemoveAll(member => member.IsBot);
    }

    public void MarkGameAsStarted() => IsGameInProgress = true;

    public void MarkGameAsBegun() => (IsGameInProgress, HasBegun) = (true, true);

    public void MarkGameAsEnded() => IsGameCompleted = true;

    public void ResetRoomData() => (IsGameInProgress, IsGameCompleted) = (true, false);

    /// <summary>The room from the host's point of view, or from the first player's.</summary>
    public ClientData GetClientData()
    {
        var host = Host ?? clients[0];
        return ClientData.Empty with
        {
            RoomData = new RoomConnectionData("", MatchID, 0, IsPrivateRoom, GameMode, MaxClientsInRoom, RoomID, GameCode),
            UserData = new UserConnectionData(host.UserID, int.MaxValue, host.TeamID, AllowOfflineIfNoConnection: false, IsHost: host == Host),
            BotsData = [.. clients.Where(client => client.IsBot).Select(bot => new BotClientData(bot.UserID, bot.TeamID))],
            GameRuleSettings = Settings,
        };
    }

    /// <summary>Sends a message to all players in the room, or to all but one.</summary>
    public void Send<T>(T message, MatchClient? except = null)
        where T : struct
    {
        foreach (var client in clients)
        {
            if (client != except)
                client.Connection?.Send(message);
        }
    }

    internal void Receive(MatchClient sender, byte[] data) => OnBytesReceived?.Invoke(sender.ID, data);

    internal void Receive(MatchClient sender, string action) => OnActionReceived?.Invoke(sender.ID, action);

    private bool IsFullFor(GameMode game) => clients.Count >= Games.Of(game).Players;

    private void Add(MatchClient client, GameMode game)
    {
        // An account has only one seat, so that one user can't fill a room alone.
        if (!client.IsBot && client.UserID.Length > 0 && clients.Any(member => member.UserID == client.UserID))
            throw new NetworkClientAlreadyInRoomException();
        if (IsFullFor(game))
            throw new NetworkRoomFullException();
        if (IsGameInProgress)
            throw new NetworkRoomInProgressException();
        clients.Add(client);
        client.Room = this;
    }
}
