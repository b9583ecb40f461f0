/*
 * Turns the backend's room into the ClientData of an online match. Get splits the server's
 * address, maps people with Person and computer players with Computer to the same kind of tuple,
 * sorts them all by seat position, and fills the player collections from that one list. Text makes
 * the ids, so the user, the bots and the dictionary keys match as strings.
 */
using System.Globalization;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Makes the data of a match on a game server from the backend's record of its room.</summary>
public static class OnlineClientDataFactory
{
    /// <summary>A made-up age, because nothing uses the real one.</summary>
    private const int UserAge = 21;

    /// <param name="room">The room with all players of the match.</param>
    /// <param name="myUserId">The user of this device.</param>
    /// <param name="isHost">Whether this device brings the rules and the computer players.</param>
    /// <param name="isFriend">Only friends see each other's photographs.</param>
    public static ClientData Get(RoomData? room, long myUserId, bool isHost, Func<UserProfilePublicData, bool> isFriend)
    {
        if (room is null)
            throw new InvalidOperationException("There is no room!");
        // A room without a server address becomes an empty string here, which Split rejects with a
        // FormatException.
        var (address, port) = Split(room.MatchServerInstanceURL ?? "");
        var mode = GameModeExtensions.GetGameMode(room.Game.GameCode);
        // The user's own photograph is shown without asking isFriend.
        List<(string Id, AvatarData Avatar, GameCosmeticData Cosmetics)> players =
        [
            .. room.Players.Joined.Select(player => Person(player, player.UserId == myUserId || isFriend(player.User))),
            .. room.Players.Bots.Select(Computer),
        ];
        // People come before bots in the list until this sort. It must precede the ordered
        // dictionary below, which keeps the order in which players are added.
        players.Sort((one, other) => one.Avatar.Position.CompareTo(other.Avatar.Position));
        // An id that occurs twice, even once as a person and once as a bot, throws an
        // ArgumentException when the dictionaries are filled.
        return new ClientData(
            new RoomConnectionData(
                address, room.MatchMatchId, port, room.IsPrivateGame, mode, room.Game.PlayersMax, room.RoomId, room.Game.GameCode),
            new UserConnectionData(Text(myUserId), UserAge, room.GetTeamID(myUserId), AllowOfflineIfNoConnection: room.NumberOfPlayers == 1, isHost),
            new OrderedDictionary<string, AvatarData>(players.Select(player => KeyValuePair.Create(player.Id, player.Avatar))),
            [.. room.Players.Bots.Select(bot => new BotClientData(Text(bot.FakeUserId), bot.TeamId ?? ""))],
            players.ToDictionary(player => player.Id, player => player.Cosmetics),
            ChatData.Default)
        {
            AchievementData = players.ToDictionary(player => player.Id, _ => AchievementCosmeticsData.None),
        };
    }

    /// <summary>Host and port of an address such as "udp://host:7777".</summary>
    private static (string Host, ushort Port) Split(string address)
    {
        address = address.Replace("udp://", "").TrimEnd('/');
        var colon = address.LastIndexOf(':');
        return colon > 0 && ushort.TryParse(address[(colon + 1)..], CultureInfo.InvariantCulture, out var port)
            ? (address[..colon], port)
            : throw new FormatException($"The room has no game server: \"{address}\" is no address with a port.");
    }

    /// <summary>
    /// A hidden photograph is passed on as null, just like a missing one.
    /// </summary>
    private static (string, AvatarData, GameCosmeticData) Person(RoomPlayerData player, bool showPhotograph)
    {
        var (user, items) = (player.User, player.User.EquippedItems);
        return (
            Text(player.UserId),
            new AvatarData(
                user.DisplayName ?? "", user.UserHash ?? "", user.IsGuest, player.Position, items.SelectItemOfType(InventoryItemType.Avatar),
                showPhotograph ? user.ProfileImage?.Url : null),
            new GameCosmeticData(
                items.SelectItemOfType(InventoryItemType.CardFront),
                items.SelectItemOfType(InventoryItemType.CardBack),
                items.SelectItemOfType(InventoryItemType.Table)));
    }

    /// <summary>
    /// Cards fall back to default items if the bot has none of that type. The table is the default
    /// one whatever the bot owns.
    /// </summary>
    private static (string, AvatarData, GameCosmeticData) Computer(RoomBotData bot)
    {
        // Bots have plain items, so each is wrapped as an equipped one to go through the same
        // SelectItemOfType as a person's.
        var items = bot.InventoryItems.Select(item => new UserInventoryItemData(item, IsEquiped: true, Amount: 1, IsNew: false)).ToList();
        return (
            Text(bot.FakeUserId),
            new AvatarData(
                bot.Nickname ?? "", UserHash: "", IsGuest: false, bot.Position, items.SelectItemOfType(InventoryItemType.Avatar), bot.Image?.Url),
            new GameCosmeticData(
                items.SelectItemOfType(InventoryItemType.CardFront) ?? Items.CreateDefaultItem(InventoryItemType.CardFront),
                items.SelectItemOfType(InventoryItemType.CardBack) ?? Items.CreateDefaultItem(InventoryItemType.CardBack),
                Items.CreateDefaultItem(InventoryItemType.Table)));
    }

    /// <summary>
    /// The invariant culture keeps ids the same whatever the device's language, including the sign
    /// of a negative number.
    /// </summary>
    private static string Text(long id) => id.ToString(CultureInfo.InvariantCulture);
}
