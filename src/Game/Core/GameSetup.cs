using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Everything that a game is put together from: the match, its rules, and tables of its players by user id.</summary>
/// <param name="Match">The match and who plays in it.</param>
/// <param name="Rules">The rules that the host chose, and those that feature flags set.</param>
/// <param name="Avatars">The avatars of all players, computer players included.</param>
/// <param name="Cosmetics">How the cards and tables of all players look.</param>
/// <param name="Chat">What the local player can say.</param>
public sealed record GameSetup(
    ClientsConnectedData Match,
    IReadOnlyList<GameRuleSetting> Rules,
    IReadOnlyDictionary<string, AvatarData> Avatars,
    IReadOnlyDictionary<string, GameCosmeticData> Cosmetics,
    ChatData Chat)
{
    /// <summary>The badges of the players. A player who isn't listed has none.</summary>
    public IReadOnlyDictionary<string, AchievementCosmeticsData> Achievements { get; init; } = new Dictionary<string, AchievementCosmeticsData>();

    /// <summary>The user of this device; empty on the game server.</summary>
    public string LocalUserId { get; init; } = "";

    /// <summary>The whole game runs on this device.</summary>
    public bool IsOffline { get; init; }

    public bool IsPrivate { get; init; }

    public bool IsHost { get; init; }

    /// <summary>The backend's number of the game, for its records; 0 for none.</summary>
    public long GameId { get; init; }

    /// <summary>Decides all chance of the game. The same seed gives the same game.</summary>
    public Random Random { get; init; } = Random.Shared;

    /// <summary>The computer players of an online room.</summary>
    public IReadOnlyList<BotClientData> Bots { get; init; } = [];
}

/// <summary>How a player's cards and table look. Without an item, the default is shown.</summary>
public sealed record GameCosmeticData(UserInventoryItemData? Front, UserInventoryItemData? Back, UserInventoryItemData? Table);

/// <summary>The badges that a player has earned.</summary>
public sealed record AchievementCosmeticsData(IReadOnlyList<UserInventoryItemData> Badges)
{
    public static readonly AchievementCosmeticsData None = new([]);
}

/// <summary>A computer player of an online room, which the game server plays.</summary>
public sealed record BotClientData(string UserID, string TeamID);
