using System.Globalization;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The user of this device, as the table shows them.</summary>
public sealed record LocalPlayer(string UserId, AvatarData Avatar, GameCosmeticData Cosmetics);

/// <summary>The players at a table, by user id and in seat order.</summary>
public sealed record GeneratedVisualData(
    IReadOnlyDictionary<string, AvatarData> AvatarDatas, IReadOnlyDictionary<string, GameCosmeticData> GameCosmeticDatas, ChatData ChatData);

/// <summary>Fills the table of an offline game with computer players, each with a face and the name that belongs to it.</summary>
/// <param name="fetchMyPlayer">Tells who plays on this device, and with which cards.</param>
/// <param name="random">Chooses the computer players.</param>
public sealed class BotDataGenerator(Func<CancellationToken, Task<LocalPlayer>> fetchMyPlayer, Random? random = null)
{
    /// <summary>The first computer player's user id; the others follow it.</summary>
    private const long FirstBotId = -5;

    private readonly Random random = random ?? Random.Shared;

    public async Task<GeneratedVisualData> GenerateVisualDataWithMyPlayer(GamesData game, CancellationToken ct)
    {
        var me = await fetchMyPlayer(ct);
        var avatars = new OrderedDictionary<string, AvatarData> { [me.UserId] = me.Avatar with { Position = 1 } };
        var cosmetics = new OrderedDictionary<string, GameCosmeticData> { [me.UserId] = me.Cosmetics };
        foreach (var (i, face) in ChooseFaces(me, game.PlayersMax - 1).Index())
        {
            var id = (FirstBotId + i).ToString(CultureInfo.InvariantCulture);
            var name = face[(CardContentConstants.AvatarTag + CardContentConstants.TagDivider).Length..];
            avatars.Add(id, new AvatarData(name, UserHash: "", IsGuest: false, Position: i + 2, Items.Equipped(InventoryItemType.Avatar, face)));
            cosmetics.Add(id, FeatureFlags.Enabled(FeatureFlagsConstants.BotsWithSwag) ? Items.DefaultCosmetics : me.Cosmetics);
        }
        return new GeneratedVisualData(avatars, cosmetics, ChatData.Default);
    }

    /// <summary>Different avatars, without the local player's own one and without the default one, which has no name.</summary>
    private IEnumerable<string> ChooseFaces(LocalPlayer me, int count)
    {
        var faces = PackagedContent.Avatars.Keys
            .Except([AvatarContentConstants.DefaultId, me.Avatar.Avatar?.InventoryItem?.RemoteContentId ?? ""]).ToArray();
        random.Shuffle(faces);
        return faces.Take(count);
    }
}
