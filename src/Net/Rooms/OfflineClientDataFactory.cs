/*
 * Builds the ClientData of a match without a game server from generated players. Get fills in a
 * new match id and fixed connection values, and hands the keys of AvatarDatas to GetTeamID, which
 * turns a player's index among them into a team. The order of those keys therefore decides who are
 * partners.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Makes the data of a match that runs on this device alone.</summary>
public static class OfflineClientDataFactory
{
    /// <summary>A made-up age, because nothing uses the real one.</summary>
    private const int UserAge = 21;

    public static ClientData Get(GamesData game, string myUserId, GeneratedVisualData players)
    {
        var mode = GameModeExtensions.GetGameMode(game.GameCode);
        return new ClientData(
            new RoomConnectionData("offline game", Guid.NewGuid(), 80, IsPrivateRoom: true, mode, game.PlayersMax, 1, game.GameCode),
            new UserConnectionData(
                myUserId, UserAge, GetTeamID(mode, [.. players.AvatarDatas.Keys], myUserId), AllowOfflineIfNoConnection: false, IsHost: false),
            players.AvatarDatas,
            [],
            players.GameCosmeticDatas,
            players.ChatData)
        {
            AchievementData = players.AvatarDatas.Keys.ToDictionary(userId => userId, _ => AchievementCosmeticsData.None),
        };
    }

    /// <summary>The team of a player, where the game has partners.</summary>
    public static string GetTeamID(GameMode gameMode, IReadOnlyList<string> ids, string myId)
    {
        // The text contains the id, so players with different ids never share a team here.
        if (!Games.Of(gameMode).HasTeams)
            return $"No team for {myId}";
        if (ids.Count != 4)
            throw new InvalidOperationException("Only support teams for 4 players");
        // Indexes 0 and 1 are Team1, 2 and 3 are Team2. In [a, b, c, d], c has index 2 and gets
        // Team2.
        return ids.ToList().IndexOf(myId) switch
        {
            < 0 => throw new InvalidOperationException($"No team id could be found for user {myId}"),
            < 2 => "Team1",
            _ => "Team2",
        };
    }
}
