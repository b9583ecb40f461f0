using System.Globalization;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Development;

/// <summary>Makes the data of a match from what the developer has typed in, like the backend's data of a room.</summary>
internal sealed class MarketplaceMockServerProxy(IReadOnlyList<MockInputUI> allSeats, MockInputGameMode gameModeInput, MockInputMatch matchInput)
{
    /// <summary>
    /// Offline, this device has the first seat, and computer players have all others.
    /// Online, each device has the seat that was chosen on it, and the player on the first
    /// seat is the host of a private match. Two seats with the same user id are an error.
    /// </summary>
    /// <param name="isOffline">Whether the match runs on this device, without a server.</param>
    /// <param name="own">The cards and the table of this device's player. Offline, the computer players have the same.</param>
    public ClientData GetConnectionData(bool isOffline, GameCosmeticData own)
    {
        var seats = allSeats.Take(gameModeInput.Seats).ToList();
        var me = isOffline ? seats[0] : seats.Find(seat => seat.Role == SeatRole.You)
            ?? throw new InvalidOperationException("None of the seats is yours. Press the button beside a face until it says “Sits here”.");
        var avatars = new OrderedDictionary<string, AvatarData>();
        var cosmetics = new OrderedDictionary<string, GameCosmeticData>();
        foreach (var (i, seat) in seats.Index())
        {
            if (!avatars.TryAdd(seat.GetUserID(), new AvatarData(
                seat.GetUserName(), UserHash: seat.GetUserID(), IsGuest: false, i + 1, Items.Equipped(InventoryItemType.Avatar, seat.SelectedImage))))
                throw new InvalidOperationException($"Two seats have the user id {seat.GetUserID()}. Give each one its own.");
            cosmetics.Add(seat.GetUserID(), isOffline || seat == me ? own : Items.DefaultCosmetics);
        }
        var (mode, ids) = (gameModeInput.Mode, avatars.Keys.ToList());
        var isPrivate = isOffline || matchInput.IsPrivate;
        var isHost = isPrivate && me == seats[0];
        if (!isPrivate && seats.Any(seat => seat.Role == SeatRole.Computer))
            throw new InvalidOperationException("Only a private match has computer players. Make it private, or let people join on all seats.");

        var data = OfflineClientDataFactory.Get(
            new GamesData(1, mode.GetGameCode(), gameModeInput.Seats), me.GetUserID(), new GeneratedVisualData(avatars, cosmetics, me.GetChatData()));
        data = data with { UserData = data.UserData with { IsHost = isHost } };
        if (isOffline)
            return data;
        var (host, port) = matchInput.GetNetAddress();
        return data with
        {
            RoomData = new RoomConnectionData(host, matchInput.GetMatchID(), port, isPrivate, mode, seats.Count, 1, mode.GetGameCode()),
            BotsData =
            [
                .. seats.Where(seat => seat.Role == SeatRole.Computer)
                    .Select(seat => new BotClientData(seat.GetUserID(), OfflineClientDataFactory.GetTeamID(mode, ids, seat.GetUserID()))),
            ],
        };
    }

    /// <summary>The data with which a device without a screen joins a match. The device only knows its own player, and no teams.</summary>
    /// <param name="gameCode">The game's code, as the backend writes it.</param>
    /// <param name="gameServerAddress">The game server's host, without a port.</param>
    /// <param name="matchID">The last three characters of the match's id.</param>
    /// <param name="portString">The game server's port.</param>
    /// <param name="roomIDString">The backend's number for the room.</param>
    /// <param name="userId">The id of this device's user.</param>
    /// <param name="userName">The name of that user.</param>
    public static ClientData GetHeadlessClientData(
        string gameCode, string gameServerAddress, string matchID, string portString, string roomIDString, string userId, string userName)
    {
        var mode = GameModeExtensions.GetGameMode(gameCode);
        var game = Games.Of(mode);
        var data = ClientData.Empty with
        {
            RoomData = new RoomConnectionData(
                gameServerAddress, MockInputMatch.ToMatchID(matchID), ushort.Parse(portString, CultureInfo.InvariantCulture), isPrivateRoom: true,
                mode, game.Players, long.Parse(roomIDString, CultureInfo.InvariantCulture), mode.GetGameCode()),
            UserData = new UserConnectionData(userId, UserAge: 21, $"No team for {userId}", AllowOfflineIfNoConnection: false, IsHost: false),
        };
        return game.Players > 1 ? data : data with
        {
            AvatarDatas = new Dictionary<string, AvatarData>
            {
                [userId] = new(userName, UserHash: "", IsGuest: false, Position: 1, Items.CreateDefaultItem(InventoryItemType.Avatar)),
            },
            GameCosmeticDatas = new Dictionary<string, GameCosmeticData> { [userId] = Items.DefaultCosmetics },
        };
    }
}
