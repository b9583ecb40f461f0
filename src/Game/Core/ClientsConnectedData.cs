using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>A match that all its players have joined.</summary>
/// <param name="MatchId">Names the match in every message.</param>
/// <param name="GameRoot">Where the table is built; none on the game server, which draws nothing.</param>
/// <param name="ClientIdAndUserData">The players by id, in the order in which they joined.</param>
/// <param name="Teams">The players of each team.</param>
/// <param name="GameMode">The game to play.</param>
/// <param name="Cards">The cards that it is played with.</param>
/// <param name="GameCode">The backend's name of the game.</param>
public sealed record ClientsConnectedData(
    Guid MatchId,
    SceneObject? GameRoot,
    IReadOnlyDictionary<uint, UserData> ClientIdAndUserData,
    IReadOnlyDictionary<string, IReadOnlyList<uint>> Teams,
    GameMode GameMode,
    IReadOnlyList<CardSuitFaceData> Cards,
    string GameCode)
{
    /// <summary>The players' accounts.</summary>
    public IReadOnlyDictionary<uint, string> UserIds { get; } = ClientIdAndUserData.ToDictionary(player => player.Key, player => player.Value.UserID);

    /// <summary>Turns a table by user id, such as that of the avatars, into one by player id. It needs an entry for every player.</summary>
    public IReadOnlyDictionary<uint, T> ByPlayer<T>(IReadOnlyDictionary<string, T> byUserId) =>
        UserIds.ToDictionary(player => player.Key, player => byUserId[player.Value]);

    /// <summary>The players in seat order, which is the same on all devices and the game server: partners sit opposite each other.</summary>
    public IReadOnlyList<uint> GetSeats(GameDefinition game)
    {
        uint[] players = [.. ClientIdAndUserData.Keys.Order()];
        return game.HasTeams ? SeatOrder.SortPlayersByTeam(Teams, players) : players;
    }
}
