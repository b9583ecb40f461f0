using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Errors;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// One match on the game server: who is in it, and how far it is. The first to join makes the room; the host's wishes replace
/// what the first one brought along.
/// </summary>
public sealed class MatchRoomData(AddZorvikClientMessage first)
{
    private readonly List<MatchClient> clients = [];
    private AddZorvikClientMessage wishes = first;

    /// <summary>What its players send to the game, with their ids.</summary>
    public event Action<uint, byte[]>? OnBytesReceived;

    public event Action<uint, string>? OnActionReceived;

    public Guid MatchID { get; } = first.MatchID;

    /// <summary>The backend's number of the room.</summary>
    public long RoomID { get; } = first.RoomID;

    public GameMode GameMode => wishes.GameMode;

    public string GameCode => wishes.GameCode;

    public bool IsPrivateRoom => wishes.IsPrivateRoom;

    public IReadOnlyList<GameRuleSetting> Settings => wishes.Settings;

    /// <summary>Everybody in the room, computer players included, in the order in which they joined.</summary>
    public IReadOnlyList<MatchClient> Clients => clients;

    public IEnumerable<MatchClient> People => clients.Where(client => !client.IsBot);

    public IReadOnlyList<MatchPlayer> Players => [.. clients.Select(client => new MatchPlayer(client.ID, client.UserID, client.TeamID))];

    public MatchClient? Host { get; private set; }

    /// <summary>A table has the seats of its game, whatever a device says.</summary>
    public int MaxClientsInRoom => Games.Of(GameMode).Players;

    public bool IsRoomFull => IsFullFor(GameMode);

    /// <summary>Who has set out for this table, as far as strangers have to wait for them.</summary>
    public IReadOnlyList<string> Expected { get; set; } = [];

    /// <summary>Set when all were there; from then on nobody else gets in.</summary>
    public bool IsGameInProgress { get; private set; }

    /// <summary>Set when the game begins on all tables; from then on it can be lost.</summary>
    public bool HasBegun { get; private set; }

    /// <summary>
    /// Why the game has ended once somebody has left it, and who that was. Whoever leaves after him had no game left to play. Null while all are
    /// there.
    /// </summary>
    public (RoomEndMethod Method, string? UserID)? EndByLeaving { get; private set; }

    /// <summary>The end of the game was reported.</summary>
    public bool IsGameCompleted { get; private set; }

    public void AddClientToRoom(MatchClient client) => Add(client, GameMode);

    /// <summary>Adds the host, whose game it is from now on. There is one host.</summary>
    public void AddHostToRoom(MatchClient client, AddZorvikClientMessage hostWishes)
    {
        Add(client, hostWishes.GameMode);
        (Host, wishes) = (client, hostWishes);
    }

    /// <summary>Somebody says goodbye, or has gone without a word.</summary>
    public void NoteLeaving(MatchClient client)
    {
        if (IsGameInProgress)
            EndByLeaving ??= client.IsExcused ? (RoomEndMethod.RoomError, null) : (RoomEndMethod.PlayerDisconnected, client.UserID);
    }

    /// <summary>Whoever leaves as the host takes the computer players along.</summary>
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

    /// <summary>The room as its host would describe it, or the first who came.</summary>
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

    /// <summary>Tells everybody in the room, or everybody but one.</summary>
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
        // One account has one seat, so nobody fills a room alone.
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
