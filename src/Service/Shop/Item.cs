using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>A line of items.json: something that can be owned, several of these together, or coins.</summary>
/// <param name="Id">Stored in the database, so it must never change.</param>
/// <param name="Type">The kind of item.</param>
/// <param name="Name">The name in the store.</param>
/// <param name="Description">A few words in the store.</param>
/// <param name="ContentKey">Its art in the app.</param>
/// <param name="Price">In hard coins. An item without a price belongs to all users, and coins without a price are a present.</param>
/// <param name="Worn">Whether new users play with this item. For coins: whether new users get them.</param>
/// <param name="Tier">For coins: how splendid they look in the store.</param>
/// <param name="Amount">For coins: how many they are.</param>
/// <param name="Contents">The ids of the items that are sold together under this name.</param>
/// <param name="Start">When the offer begins, in UTC. Without it, it has begun.</param>
/// <param name="End">When the offer ends, in UTC. Users who have the item keep it.</param>
internal sealed record Item(
    long Id, InventoryItemTypeDTO Type, string Name, string Description, string? ContentKey = null,
    int Price = 0, bool Worn = false, string? Tier = null, int Amount = 1, IReadOnlyList<long>? Contents = null,
    DateTime? Start = null, DateTime? End = null) : IJsonOnDeserialized
{
    public const string Types = "The type can be card_back, card_deck, table, avatar or hard_coin.";

    /// <summary>How the keys of the art begin, for each type of item.</summary>
    private static readonly Dictionary<InventoryItemTypeDTO, string> Tags = new()
    {
        [InventoryItemTypeDTO.Cardback] = "Back_",
        [InventoryItemTypeDTO.Carddeck] = "Front_",
        [InventoryItemTypeDTO.Table] = "Table_",
        [InventoryItemTypeDTO.Avatar] = "Avatar_",
    };

    public DateTime? Start { get; } = InUtc(Start);

    public DateTime? End { get; } = InUtc(End);

    public InventoryItemDTO Record { get; } =
        new() { Id = Id, Type = Type, Name = Name, Description = Description, RemoteContentUrl = ContentKey };

    public bool IsCoins => Type == InventoryItemTypeDTO.Hardcoin;

    /// <summary>Whether the item belongs to all users.</summary>
    public bool IsFree => ContentKey is not null && Price == 0;

    public bool HasBegun(DateTime now) => !(now < Start);

    public bool HasEnded(DateTime now) => now >= End;

    /// <summary>Refuses a line that makes no sense.</summary>
    void IJsonOnDeserialized.OnDeserialized()
    {
        var tag = Tags.GetValueOrDefault(Type);
        var mistake =
            tag is null && !IsCoins ? Types
            : (ContentKey is null) != (IsCoins || Contents is not null) ? "It needs a contentKey, unless it has contents or is coins."
            : ContentKey?.StartsWith(tag!, StringComparison.Ordinal) == false ? $"Its contentKey has to begin with \"{tag}\"."
            : Price < (Contents is null ? 0 : 1) || Amount < 1 ? "The price or the amount is too small."
            : End <= Start ? "It ends before it begins."
            : IsFree && (Start ?? End) is not null ? "Without a price it belongs to all users for ever, so it has no start and no end."
            : null;
        if (mistake is not null)
            throw new JsonException(mistake);
    }

    /// <summary>A time without a zone is in UTC.</summary>
    private static DateTime? InUtc(DateTime? time) =>
        time is { Kind: DateTimeKind.Unspecified } plain ? DateTime.SpecifyKind(plain, DateTimeKind.Utc) : time?.ToUniversalTime();
}
