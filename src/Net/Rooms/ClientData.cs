using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The address of a match, and the game that is played there.</summary>
public sealed record RoomConnectionData(
    string NetworkAddress, Guid MatchID, ushort Port, bool IsPrivateRoom, GameMode GameMode, int MaxClientsInRoom, long RoomID, string GameCode)
{
    /// <summary>Takes the match id as text, as the backend writes it.</summary>
    public RoomConnectionData(
        string networkAddress, string matchId, ushort port, bool isPrivateRoom, GameMode gameMode, int maxClientsInRoom, long roomId, string gameCode)
        : this(networkAddress, Parse(matchId), port, isPrivateRoom, gameMode, maxClientsInRoom, roomId, gameCode)
    {
    }

    private static Guid Parse(string matchId)
    {
        if (!Guid.TryParse(matchId, out var id))
            Log.Error($"The string lobbyID: {matchId} was not a valid Guid string and could not be parsed!");
        return id;
    }
}

/// <summary>The user who joins from this device.</summary>
public sealed record UserConnectionData(string UserID, int UserAge, string TeamID, bool AllowOfflineIfNoConnection, bool IsHost);

/// <summary>
/// Everything that one device needs to join a match, to build its table and to draw it. The tables of players are by
/// user id.
/// </summary>
/// <param name="RoomData">Where the match is.</param>
/// <param name="UserData">The user of this device.</param>
/// <param name="AvatarDatas">The avatars of all players, in seat order.</param>
/// <param name="BotsData">The computer players of an online room.</param>
/// <param name="GameCosmeticDatas">How the cards and tables of all players look.</param>
/// <param name="ChatData">What the local player can say.</param>
public sealed record ClientData(
    RoomConnectionData RoomData,
    UserConnectionData UserData,
    IReadOnlyDictionary<string, AvatarData> AvatarDatas,
    IReadOnlyList<BotClientData> BotsData,
    IReadOnlyDictionary<string, GameCosmeticData> GameCosmeticDatas,
    ChatData ChatData)
{
    /// <summary>The name of a player whose name is not known.</summary>
    public const string NoName = "NoName";

    /// <summary>No match yet. The game server begins with this, and fills in the data of each complete room.</summary>
    public static readonly ClientData Empty = new(
        new RoomConnectionData("", Guid.Empty, 0, false, GameMode.DEFAULT, 0, 0, ""),
        new UserConnectionData("", 0, "", false, false),
        new Dictionary<string, AvatarData>(),
        [],
        new Dictionary<string, GameCosmeticData>(),
        new ChatData([], []));

    /// <summary>Proves to the game server which user joins; empty for a match without a backend.</summary>
    public string SeatProof { get; init; } = "";

    /// <summary>The badges of the players. A player who isn't listed has none.</summary>
    public IReadOnlyDictionary<string, AchievementCosmeticsData> AchievementData { get; init; } = new Dictionary<string, AchievementCosmeticsData>();

    /// <summary>The chosen rules, each with a key of its own.</summary>
    public IReadOnlyList<GameRuleSetting> GameRuleSettings { get; init; } = [];

    public Guid MatchID => RoomData.MatchID;

    public GameMode GameMode => RoomData.GameMode;

    /// <summary>The content id of the local player's table; empty for the default one.</summary>
    public string MyTableSpriteID => GameCosmeticDatas.GetValueOrDefault(UserData.UserID)?.Table?.InventoryItem?.RemoteContentId ?? "";

    /// <summary>Adds rules. A rule that was chosen already stays as it is.</summary>
    public ClientData AddGameRuleSettings(IReadOnlyDictionary<string, string> settings) => this with
    {
        GameRuleSettings =
        [
            .. GameRuleSettings,
            .. settings.Where(added => GameRuleSettings.All(chosen => chosen.SettingKey != added.Key))
                .Select(added => new GameRuleSetting(added.Key, added.Value)),
        ],
    };

    /// <summary>Replaces the expected players by those at the table. A player who has left the room by now gets the default avatar.</summary>
    /// <param name="room">The room as it was read last.</param>
    /// <param name="userIds">The players at the table.</param>
    public ClientData WithPlayers(ClientData room, IEnumerable<string> userIds)
    {
        var unknown = userIds.Where(userId => !room.AvatarDatas.ContainsKey(userId)).ToList();
        return this with
        {
            AvatarDatas = With(room.AvatarDatas, new AvatarData(NoName, UserHash: "", IsGuest: true, Position: 0)),
            BotsData = room.BotsData,
            GameCosmeticDatas = With(room.GameCosmeticDatas, Items.DefaultCosmetics),
            AchievementData = room.AchievementData,
        };

        Dictionary<string, T> With<T>(IReadOnlyDictionary<string, T> known, T plain) =>
            known.Concat(unknown.Select(userId => KeyValuePair.Create(userId, plain))).ToDictionary();
    }

    /// <summary>
    /// Takes over the data of a complete room. Its rules replace all others; if a rule comes twice,
    /// the later one counts.
    /// </summary>
    public ClientData UpdateWithResponse(AllClientsConnectedResponse response) => this with
    {
        RoomData = response.RoomData,
        UserData = response.UserData,
        BotsData = response.BotsData,
        GameRuleSettings = [.. response.GameRuleSettings.GroupBy(rule => rule.SettingKey).Select(same => same.Last())],
    };
}

/// <summary>A player of a match that begins, with the team if there is one.</summary>
public sealed record MatchPlayer(uint ID, string UserID, string? TeamID);

/// <summary>A match that all players have joined, so that its game can be put together.</summary>
public sealed record AllClientsConnectedResponse(
    ClientsConnectedData ClientsConnectedData,
    RoomConnectionData RoomData,
    UserConnectionData UserData,
    IReadOnlyList<BotClientData> BotsData,
    IReadOnlyList<GameRuleSetting> GameRuleSettings)
{
    /// <summary>Names the players whose avatars are known. The game server knows none of them.</summary>
    internal static AllClientsConnectedResponse Of(ClientData data, IReadOnlyList<MatchPlayer> players, SceneObject? root)
    {
        var users = new OrderedDictionary<uint, UserData>();
        var teams = new OrderedDictionary<string, IReadOnlyList<uint>>();
        foreach (var (player, userId, team) in players)
        {
            users.Add(player, new UserData(data.AvatarDatas.GetValueOrDefault(userId)?.UserName ?? ClientData.NoName, userId));
            if (team is not null)
                teams[team] = [.. teams.GetValueOrDefault(team, []), player];
        }
        var match = new ClientsConnectedData(
            data.MatchID, root, users, teams, data.GameMode, [.. CardUtils.GetDecks(1)], data.RoomData.GameCode);
        return new AllClientsConnectedResponse(match, data.RoomData, data.UserData, data.BotsData, data.GameRuleSettings);
    }
}
