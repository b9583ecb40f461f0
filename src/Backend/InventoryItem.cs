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

/// <summary>Something that can be owned. Its picture or text is found under the content id.</summary>
public sealed record InventoryItemData(long Id, string Name, string Description, string? RemoteContentId, InventoryItemType Type);

/// <summary>Something that a player owns.</summary>
public sealed record UserInventoryItemData(InventoryItemData? InventoryItem, bool IsEquiped, int Amount, bool IsNew)
{
    public bool IsNew { get; set; } = IsNew;
}
