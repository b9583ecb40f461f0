using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Makes the data of a match from what a developer typed in, as the backend's record of a room would.</summary>
internal sealed class MarketplaceMockServerProxy(IReadOnlyList<MockInputUI> seats, MockInputGameMode gameModeInput)
{
    /// <summary>An offline match, whose host sits on the first seat. Two seats with one user id are a mistake.</summary>
    public ClientData GetConnectionData()
    {
        var avatars = new OrderedDictionary<string, AvatarData>();
        var cosmetics = new OrderedDictionary<string, GameCosmeticData>();
        foreach (var (i, seat) in seats.Take(gameModeInput.Seats).Index())
        {
            if (!avatars.TryAdd(seat.GetUserID(), new AvatarData(
                seat.GetUserName(), UserHash: "", IsGuest: false, i + 1, Items.Equipped(InventoryItemType.Avatar, seat.SelectedImage))))
                throw new InvalidOperationException($"Two seats have the user id {seat.GetUserID()}. Give each one its own.");
            cosmetics.Add(seat.GetUserID(), Items.DefaultCosmetics);
        }
        var game = new GamesData(1, gameModeInput.Mode.GetGameCode(), gameModeInput.Seats);
        var data = OfflineClientDataFactory.Get(game, seats[0].GetUserID(), new GeneratedVisualData(avatars, cosmetics, ChatData.Default));
        return data with { UserData = data.UserData with { IsHost = true } };
    }
}
