using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Items that are in no inventory: those of computer players, and the default ones of all players.</summary>
public static class Items
{
    private const string DefaultContentId = "default";

    public static GameCosmeticData DefaultCosmetics => new(
        CreateDefaultItem(InventoryItemType.CardFront), CreateDefaultItem(InventoryItemType.CardBack), CreateDefaultItem(InventoryItemType.Table));

    public static UserInventoryItemData CreateDefaultItem(InventoryItemType type) => Equipped(type, DefaultContentId, $"Default {type}");

    public static UserInventoryItemData Equipped(InventoryItemType type, string contentId, string? name = null) =>
        new(new InventoryItemData(-1, name ?? contentId, name ?? contentId, contentId, type), IsEquiped: true, Amount: 1, IsNew: false);
}
