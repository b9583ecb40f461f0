using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

// These keep what a record of the backend held when they were made.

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

/// <summary>Whoever changes one of the lists sends both back.</summary>
public sealed record UserPreferencesData(List<Notifications> EnabledNotifications, List<Marketing> EnabledMarketing);

/// <summary>Something that a store offer contains.</summary>
public sealed record StoreInventoryItemData(InventoryItemData InventoryItem, int Amount);

/// <summary>A file that the backend keeps.</summary>
public sealed record AssetData(long MediaId, string? Url, long SizeInBytes);

/// <summary>The addresses of one picture in six sizes.</summary>
public sealed record AssetSizeBundleData(
    string? Uri32px, string? Uri80px, string? Uri96px, string? Uri144px, string? Uri256px, string? Uri440px);

public sealed record AvatarImageData(long AvatarId, AssetSizeBundleData AssetSizeBundle);

/// <summary>What somebody has typed to get an account.</summary>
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

/// <summary>What a guest has typed to keep the account.</summary>
public sealed record GuestUpgradeData(string Email, string Password, bool MarketingMails, UserProfilePublicData? Referral);

/// <summary>The ids of the items or store offers that each user has seen, by the user's hash. Kept on the device.</summary>
public sealed class SeenItems<TId>
{
    public Dictionary<string, List<TId>>? SeenIdsPerUserHash { get; set; }
}
