/*
 * Makes a bot generator that ignores its argument and returns a player with the given ID and fixed
 * looks.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Tests;

internal static class Players
{
    public static BotDataGenerator Of(string userId) => new(_ => Task.FromResult(new LocalPlayer(
        userId, new AvatarData("Ann", "", false, 1, Items.Equipped(InventoryItemType.Avatar, "Avatar_Mei")), Items.DefaultCosmetics)));
}
