namespace Tavorin.Zorvik.Backend;

public enum InventoryItemType
{
    None,
    SoftCoin,
    HardCoin,
    Emote,
    Phrase,
    CardFront,
    CardBack,
    Table,
    Avatar,
}

/// <summary>An item that a user can own. Its picture or text is found by the content id.</summary>
public sealed record InventoryItemData(long Id, string Name, string Description, string? RemoteContentId, InventoryItemType Type);

/// <summary>An item that a user owns.</summary>
public sealed record UserInventoryItemData(InventoryItemData? InventoryItem, bool IsEquiped, int Amount, bool IsNew)
{
    public bool IsNew { get; set; } = IsNew;
}
