using System.ComponentModel.DataAnnotations;
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>An offer of the store, and the items that a buyer gets.</summary>
public sealed class StoreItemDTO : TransferRecord
{
    public long Id { get; init; }
    public StoreItemTypeDTO Type { get; set; }

    /// <summary>How the offer is paid; 0 for a way that this version of the app doesn't know.</summary>
    [JsonConverter(typeof(KnownOrZero<PaymentTypeDTO>))] public PaymentTypeDTO PaymentType { get; set; }
    public string? Name { get; set; }
    public string? Description { get; set; }

    /// <summary>The key of the picture that the store shows for the offer.</summary>
    public string? ImageUrl { get; set; }

    /// <summary>The place of the offer among those of its kind.</summary>
    public int Index { get; set; }
    public int HardCoins { get; set; }
    public int SoftCoins { get; set; }
    public List<StoreItemInventoryItemDTO>? InventoryItems { get; set; }

    /// <summary>When the offer ends, in UTC.</summary>
    public DateTime End { get; set; }
}

public sealed class StoreItemInventoryItemDTO : TransferRecord
{
    public InventoryItemDTO? InventoryItem { get; set; }
    public int Amount { get; set; }
}

public sealed class InventoryItemDTO : TransferRecord
{
    public long Id { get; init; }
    public InventoryItemTypeDTO Type { get; set; }
    public string? Name { get; set; }
    public string? Description { get; set; }
    public string? ImageUrl { get; set; }

    /// <summary>The key of the item's art in the content catalogs.</summary>
    [JsonPropertyName("contentKey")] public string? RemoteContentUrl { get; set; }
}

public sealed class UserInventoryItemDTO : TransferRecord
{
    public InventoryItemDTO? InventoryItem { get; set; }
    public int Amount { get; set; }

    /// <summary>Whether the user plays with the item.</summary>
    public bool Active { get; set; }
}

public sealed class ActivateInventoryItemParamsDTO : TransferRecord
{
    public long InventoryItemId { get; set; }
}

public sealed class BuyStoreItemParamsDTO : TransferRecord
{
    public long StoreItemId { get; set; }
}

public sealed class MockGiveCoinsParamsDTO : TransferRecord
{
    public long UserId { get; set; }
    public int HardCoins { get; set; }
    public int SoftCoins { get; set; }
}

/// <summary>A file that the backend keeps.</summary>
public sealed class AssetDTO : TransferRecord
{
    public long MediaId { get; init; }

    [RegularExpression(@"https?://[^/?#\s]+\S*", ErrorMessage = "Invalid value for Url, must match a pattern of {1}")]
    public string? Url { get; init; }
    public long SizeInBytes { get; init; }
}

/// <summary>The addresses of one picture in six sizes.</summary>
public sealed class AssetSizeBundleDTO : TransferRecord
{
    [JsonPropertyName("uri_32px")] public string? Uri32px { get; set; }
    [JsonPropertyName("uri_80px")] public string? Uri80px { get; set; }
    [JsonPropertyName("uri_96px")] public string? Uri96px { get; set; }
    [JsonPropertyName("uri_144px")] public string? Uri144px { get; set; }
    [JsonPropertyName("uri_256px")] public string? Uri256px { get; set; }
    [JsonPropertyName("uri_440px")] public string? Uri440px { get; set; }
}
