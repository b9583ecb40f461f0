using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What the backend knows of a room: what is played there, and who has a seat.</summary>
/// <param name="MatchID">What it is called here.</param>
/// <param name="GameMode">The game.</param>
/// <param name="IsPrivate">Whether its players were invited.</param>
/// <param name="HostUserID">Who may say how a private game is played.</param>
/// <param name="TeamIDs">The people, each with his team.</param>
/// <param name="Bots">The computer players.</param>
public sealed record RoomRecord(
    Guid MatchID,
    GameMode GameMode,
    bool IsPrivate,
    string HostUserID,
    IReadOnlyDictionary<string, string> TeamIDs,
    IReadOnlyList<BotClientData> Bots)
{
    /// <summary>Whether all seats were taken, and everybody was ready to come.</summary>
    public bool IsComplete { get; init; }

    /// <summary>
    /// Puts what is known in the place of what a device says. Of that, only the rules of a private room count: strangers play by the
    /// server's own.
    /// </summary>
    /// <exception cref="InvalidDataException">The user has no seat in this room.</exception>
    public AddZorvikClientMessage Correct(AddZorvikClientMessage join) =>
        join.MatchID != MatchID || !TeamIDs.TryGetValue(join.UserID, out var team)
            ? throw new InvalidDataException("There is no seat for him in this match.")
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
