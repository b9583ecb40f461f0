using System.Globalization;
using Tavorin.Nimbrel.Collections;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What a player has put on: a face, and the look of cards and table. What is missing is as everybody has it.</summary>
public sealed record EquippedItems(UserInventoryItemData? Avatar, GameCosmeticData Cosmetics);

/// <summary>Makes the data of a match on the game server from the backend's record of its room.</summary>
/// <param name="getEquipped">Finds out what a user has put on.</param>
/// <param name="isFriend">Whether a user, by hash, is a friend of the local one: only friends show each other their photos.</param>
public sealed class OnlineClientDataFactory(Func<long, CancellationToken, Task<EquippedItems>> getEquipped, Func<string, bool> isFriend)
{
    /// <summary>What rooms are told; nobody asks for the real one.</summary>
    private const int UserAge = 21;

    /// <param name="room">The room that the user is in.</param>
    /// <param name="userId">Who plays on this device.</param>
    /// <param name="isHost">Whether the user says how the game is played.</param>
    /// <param name="ct">Ends the preparation.</param>
    public async Task<ClientData> GetOnlineGame(RoomData? room, long userId, bool isHost, CancellationToken ct)
    {
        if (room is null)
            throw new InvalidOperationException("There is no room!");
        var avatars = new OrderedDictionary<string, AvatarData>();
        var cosmetics = new OrderedDictionary<string, GameCosmeticData>();
        foreach (var player in room.Players.Joined)
        {
            var equipped = await getEquipped(player.UserId, ct);
            var user = player.User;
            var photo = player.UserId == userId || isFriend(user.UserHash ?? "") ? user.ProfileImage?.Url : null;
            Add(player.UserId, equipped.Cosmetics, new AvatarData(
                user.DisplayName ?? "", user.UserHash ?? "", user.IsGuest, player.Position, equipped.Avatar, photo));
        }
        foreach (var bot in room.Players.Bots)
        {
            Add(
                bot.FakeUserId,
                Items.DefaultCosmetics with { Front = Wear(InventoryItemType.CardFront), Back = Wear(InventoryItemType.CardBack) },
                new AvatarData(
                    bot.Nickname ?? "", UserHash: "", IsGuest: false, bot.Position, Wear(InventoryItemType.Avatar), bot.Image?.Url));

            UserInventoryItemData Wear(InventoryItemType type) =>
                bot.InventoryItems.Where(item => item.Type == type).ToList() is { Count: > 0 } choice
                    ? new UserInventoryItemData(choice.GetRandom(), IsEquiped: true, Amount: 1, IsNew: false)
                    : Items.CreateDefaultItem(type);
        }

        var (host, port) = ReadAddress(room.MatchServerInstanceURL ?? "");
        var mode = GameModeExtensions.GetGameMode(room.Game.GameCode);
        return new ClientData(
            new RoomConnectionData(host, room.MatchMatchId, port, room.IsPrivateGame, mode, room.Game.PlayersMax, room.RoomId, room.Game.GameCode),
            new UserConnectionData($"{userId}", UserAge, room.GetTeamID(userId), AllowOfflineIfNoConnection: room.NumberOfPlayers == 1, isHost),
            avatars,
            [.. room.Players.Bots.Select(bot => new BotClientData($"{bot.FakeUserId}", bot.TeamId ?? ""))],
            cosmetics,
            ChatData.Default,
            cosmetics.Keys.ToDictionary(id => id, _ => new AchievementCosmeticsData([])));

        void Add(long id, GameCosmeticData look, AvatarData avatar)
        {
            avatars.Add($"{id}", avatar);
            cosmetics.Add($"{id}", look);
        }
    }

    /// <summary>Reads "udp://host:7777", with or without a slash at its end.</summary>
    private static (string Host, ushort Port) ReadAddress(string address)
    {
        var text = address.TrimEnd('/').Replace("udp://", "");
        var colon = text.LastIndexOf(':');
        return colon > 0 && ushort.TryParse(text[(colon + 1)..], CultureInfo.InvariantCulture, out var port)
            ? (text[..colon], port)
            : throw new FormatException($"\"{address}\" is no address of a game server.");
    }
}

/// <summary>An online room for one: there is nobody to wait for.</summary>
/// <param name="getClientData">The match of the room that the user is in.</param>
public sealed class SoloGameController(Func<CancellationToken, Task<ClientData>> getClientData) : IGameRoom
{
    public async Task<GameRoomResult> WaitForReady(CancellationToken ct) => new(await getClientData(ct), IsOffline: false);
}
