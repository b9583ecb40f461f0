using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>A line of items.json: something that can be owned, several of these together, or coins as a present.</summary>
/// <param name="Id">Stands in the database, so it never changes.</param>
/// <param name="Type">What it is.</param>
/// <param name="Name">What the store calls it.</param>
/// <param name="Description">A few words about it.</param>
/// <param name="ContentKey">Its art in the app.</param>
/// <param name="Price">In hard coins. What costs nothing belongs to everybody from the start, except coins.</param>
/// <param name="Worn">Whether everybody begins to play with it. Such coins are those of a new user.</param>
/// <param name="Tier">How splendid the store shows coins.</param>
/// <param name="Amount">How many coins.</param>
/// <param name="Contents">The ids of what is sold together under this name.</param>
/// <param name="Start">When the store begins to offer it, in UTC; without it, it always has.</param>
/// <param name="End">When that is over, in UTC. Who has it keeps it.</param>
internal sealed record Item(
    long Id, InventoryItemTypeDTO Type, string Name, string Description, string? ContentKey = null,
    int Price = 0, bool Worn = false, string? Tier = null, int Amount = 1, IReadOnlyList<long>? Contents = null,
    DateTime? Start = null, DateTime? End = null) : IJsonOnDeserialized
{
    /// <summary>How the keys of the art begin for what can be owned.</summary>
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

    /// <summary>Everybody has it.</summary>
    public bool IsFree => ContentKey is not null && Price == 0;

    public bool HasBegun(DateTime now) => !(now < Start);

    public bool HasEnded(DateTime now) => now >= End;

    /// <summary>Refuses a line that makes no sense, before anybody pays for it.</summary>
    void IJsonOnDeserialized.OnDeserialized()
    {
        var tag = Tags.GetValueOrDefault(Type);
        var mistake =
            tag is null && !IsCoins ? "Nobody can own anything of this type."
            : (ContentKey is null) != (IsCoins || Contents is not null) ? "It needs a contentKey, unless it has contents or is coins."
            : ContentKey?.StartsWith(tag!, StringComparison.Ordinal) == false ? $"Its contentKey has to begin with \"{tag}\"."
            : Price < (Contents is null ? 0 : 1) || Amount < 1 ? "The price or the amount is too small."
            : End <= Start ? "It ends before it begins."
            : null;
        if (mistake is not null)
            throw new JsonException(mistake);
    }

    /// <summary>A time that doesn't say where it holds is meant like that.</summary>
    private static DateTime? InUtc(DateTime? time) =>
        time is { Kind: DateTimeKind.Unspecified } plain ? DateTime.SpecifyKind(plain, DateTimeKind.Utc) : time?.ToUniversalTime();
}
