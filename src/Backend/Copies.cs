using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

// These are copies of the backend's records, and don't change with them.

/// <summary>The signed-in user.</summary>
public sealed record UserProfileData(
    long UserId,
    string? UserHash,
    string? DisplayName,
    AssetData? ProfileImage,
    ProfileImageStatus ProfileImageVerifiedStatus,
    UserStatus UserStatus,
    string? Email,
    string? FirstName,
    string? LastName,
    DateOnly DateOfBirth,
    UserFlags UserFlags,
    bool IsGuest,
    UserCurrenciesDTO? UserCurrenciesDTO,
    IReadOnlyList<UserInventoryItemData> UserInventoryItems,
    long? RoomId);

public sealed record UserFlags(bool Enabled, bool Activated, bool NeedsLetter);

/// <summary>The kinds of messages that the user wants. When one changes, both lists are sent to the backend.</summary>
public sealed record UserPreferencesData(List<Notifications> EnabledNotifications, List<Marketing> EnabledMarketing);

/// <summary>Something that a store offer contains.</summary>
public sealed record StoreInventoryItemData(InventoryItemData InventoryItem, int Amount);

/// <summary>A file that the backend keeps.</summary>
public sealed record AssetData(long MediaId, string? Url, long SizeInBytes);

/// <summary>The addresses of one picture in six sizes.</summary>
public sealed record AssetSizeBundleData(
    string? Uri32px, string? Uri80px, string? Uri96px, string? Uri144px, string? Uri256px, string? Uri440px);

public sealed record AvatarImageData(long AvatarId, AssetSizeBundleData AssetSizeBundle);

/// <summary>The data with which a user registers.</summary>
public sealed record UserSignupData(
    string Email,
    string Password,
    string? FirstName,
    string? LastName,
    string? Address,
    long? UserAvatarMediaId,
    bool MarketingMails,
    UserProfilePublicData? Referral);

public sealed record GuestSignupData(long AvatarInventoryItemId);

/// <summary>The data with which a guest turns the guest account into a full one.</summary>
public sealed record GuestUpgradeData(string Email, string Password, bool MarketingMails, UserProfilePublicData? Referral);

/// <summary>The ids of the items or store offers that each user has seen, by the user's hash. Kept on the device.</summary>
public sealed class SeenItems<TId>
{
    public Dictionary<string, List<TId>>? SeenIdsPerUserHash { get; set; }
}
