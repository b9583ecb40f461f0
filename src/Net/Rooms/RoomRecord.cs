using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What the backend knows of a room: its game, and the users who have a seat.</summary>
/// <param name="MatchID">The id of its match on the game server.</param>
/// <param name="GameMode">The game.</param>
/// <param name="IsPrivate">Whether its players were invited.</param>
/// <param name="HostUserID">The user who chooses the rules of a private game.</param>
/// <param name="TeamIDs">The team of each user.</param>
/// <param name="Bots">The computer players.</param>
public sealed record RoomRecord(
    Guid MatchID,
    GameMode GameMode,
    bool IsPrivate,
    string HostUserID,
    IReadOnlyDictionary<string, string> TeamIDs,
    IReadOnlyList<BotClientData> Bots)
{
    /// <summary>Whether all seats were taken, and all users were ready to play.</summary>
    public bool IsComplete { get; init; }

    /// <summary>The users who have left the game that is being played.</summary>
    public IReadOnlyList<string> HaveLeft { get; init; } = [];

    /// <summary>
    /// Replaces what a device says by what the backend knows. Only the rules of a private room are taken from the device; public games
    /// use the server's own.
    /// </summary>
    /// <exception cref="InvalidDataException">The user has no seat in this room.</exception>
    public AddZorvikClientMessage Correct(AddZorvikClientMessage join) =>
        join.MatchID != MatchID || !TeamIDs.TryGetValue(join.UserID, out var team)
            ? throw new InvalidDataException("The user has no seat in this match.")
            : join with
            {
                GameMode = GameMode,
                GameCode = GameMode.GetGameCode(),
                TeamID = team,
                Settings = IsPrivate
                    ? join.Settings
                    : [.. FeatureFlagsRuleSettings.Get(GameMode).Select(rule => new GameRuleSetting(rule.Key, rule.Value))],
                IsPrivateRoom = IsPrivate,
                IsHost = join.UserID == HostUserID,
                BotsClientData = [.. Bots],
            };
}
