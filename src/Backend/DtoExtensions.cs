/*
 * Builds new app objects from backend records through overloads of one name, so the compiler picks
 * the translation by static type and larger records reach their nested ones through the same name.
 * A profile, for example, leads to its items, and each item to its type. Enumerations are checked
 * by Known before their numbers are shifted, and one failure there aborts the whole enclosing
 * conversion.
 */
using System.Diagnostics.CodeAnalysis;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

/// <summary>
/// Translates the backend's records to the app's types, and back. An enumeration's value that is missing or unknown throws an exception.
/// </summary>
public static class DtoExtensions
{
    /// <summary>
    /// A missing inventory becomes an empty list and a missing picture stays null, but the flags
    /// must be present. The currencies are passed on as the backend's own record, without
    /// translation.
    /// </summary>
    public static UserProfileData Convert(this UserProfileDTO user) => new(
        user.UserId,
        user.UserHash,
        user.DisplayName,
        user.ProfileImage.Convert(),
        user.ProfileImageVerifiedStatus.Convert(),
        user.UserStatus.Convert(),
        user.Email,
        user.FirstName,
        user.LastName,
        user.DateOfBirth,
        user.UserFlags!.Convert(),
        user.Guest,
        user.UserCurrencies,
        [.. (user.UserInventoryItems ?? []).Select(Convert)],
        user.RoomId);

    public static UserFlags Convert(this UserFlagsDTO flags) => new(flags.Enabled, flags.Activated, flags.NeedsLetter);

    /// <summary>
    /// Both lists must be present, though they may be empty. The result has lists of its own, so
    /// changing them leaves the backend's record as it was.
    /// </summary>
    public static UserPreferencesData Convert(this UserPreferencesDTO preferences) =>
        new([.. preferences.EnabledNotifications!.Select(Convert)], [.. preferences.EnabledMarketing!.Select(Convert)]);

    public static UserPreferencesDTO Convert(this UserPreferencesData preferences) => new()
    {
        EnabledNotifications = [.. preferences.EnabledNotifications.Select(Convert)],
        EnabledMarketing = [.. preferences.EnabledMarketing.Select(Convert)],
    };

    /// <summary>
    /// As an extension method it can be called on null, which lets a profile without a picture pass
    /// through without a check at the call.
    /// </summary>
    [return: NotNullIfNotNull(nameof(asset))]
    public static AssetData? Convert(this AssetDTO? asset) =>
        asset is null ? null : new AssetData(asset.MediaId, asset.Url, asset.SizeInBytes);

    /// <summary>
    /// The avatar may be null, but an avatar that is present must have its bundle of pictures.
    /// </summary>
    [return: NotNullIfNotNull(nameof(avatar))]
    public static AvatarImageData? Convert(this AvatarImageDTO? avatar) =>
        avatar is null ? null : new AvatarImageData(avatar.AvatarId, avatar.AssetSizeBundle!.Convert());

    /// <summary>
    /// All six arguments have the same type, so the compiler would not notice two sizes in the
    /// wrong order.
    /// </summary>
    public static AssetSizeBundleData Convert(this AssetSizeBundleDTO picture) =>
        new(picture.Uri32px, picture.Uri80px, picture.Uri96px, picture.Uri144px, picture.Uri256px, picture.Uri440px);

    /// <summary>
    /// A missing name or description becomes empty text, while a missing content address stays
    /// null. That address becomes the RemoteContentId by which the picture or text is found.
    /// </summary>
    public static InventoryItemData Convert(this InventoryItemDTO item) =>
        new(item.Id, item.Name ?? "", item.Description ?? "", item.RemoteContentUrl, item.Type.Convert());

    /// <summary>Every item counts as new here. The inventory corrects that for items that the user has seen.</summary>
    public static UserInventoryItemData Convert(this UserInventoryItemDTO item) =>
        new(item.InventoryItem!.Convert(), item.Active, item.Amount, IsNew: true);

    public static StoreInventoryItemData Convert(this StoreItemInventoryItemDTO item) => new(item.InventoryItem!.Convert(), item.Amount);

    public static List<StoreInventoryItemData> Convert(this IEnumerable<StoreItemInventoryItemDTO> items) => [.. items.Select(Convert)];

    public static UserCredentialsData Convert(this UserLoginDTO login) => new(login.Username, login.Password);

    public static UserLoginDTO Convert(this UserCredentialsData credentials) =>
        new() { Username = credentials.UserName, Password = credentials.Password };

    /// <summary>The app doesn't ask for a date of birth, so it sends the earliest date.</summary>
    public static UserSignupDTO Convert(this UserSignupData person) => new(person.Email, person.Password)
    {
        FirstName = person.FirstName,
        LastName = person.LastName,
        Address = person.Address,
        MarketingEmails = person.MarketingMails,
        ReferralUserId = person.Referral?.UserId ?? 0,
    };

    /// <summary>
    /// A guest without a referral sends 0 as the referring user's id.
    /// </summary>
    public static GuestUpgradeDTO Convert(this GuestUpgradeData person) => new()
    {
        Email = person.Email,
        Password = person.Password,
        MarketingEmails = person.MarketingMails,
        ReferralUserId = person.Referral?.UserId ?? 0,
    };

    public static UserProfilePublicData Convert(this UserProfilePublicDTO user) => new(user);

    public static GamesData Convert(this GameDTO game) => new(game);

    public static RoomData Convert(this RoomDTO room) => new(room);

    public static RoomPlayersData Convert(this PlayersDTO players) => new(players);

    public static RoomPlayerData Convert(this PlayerDTO player) => new(player);

    public static RoomBotData Convert(this RoomBotDTO bot) => new(bot);

    public static TeamsData Convert(this TeamsDTO teams) => new(teams);

    public static RoomInviteData Convert(this RoomInviteDTO invite) => new(invite);

    public static FriendInviteData Convert(this FriendInviteDTO invite) => new(invite);

    /// <summary>
    /// The backend's enumeration numbers its values one higher than the app's, hence the
    /// subtraction. Only the incoming value is checked, not the result, so both enumerations must
    /// keep the same members in the same order; a member inserted in just one of them would
    /// silently shift those after it.
    /// </summary>
    public static ProfileImageStatus Convert(this ProfileImageStatusEnumDTO profileImageStatus) =>
        (ProfileImageStatus)(Known(profileImageStatus, nameof(profileImageStatus)) - 1);

    public static UserStatus Convert(this UserStatusEnumDTO userStatus) => (UserStatus)(Known(userStatus, nameof(userStatus)) - 1);

    public static Notifications Convert(this NotificationsEnumDTO notifications) =>
        (Notifications)(Known(notifications, nameof(notifications)) - 1);

    /// <summary>
    /// Reverses the shift of the overload above: the app's value 0 is sent as 1, and 1 comes back
    /// as 0.
    /// </summary>
    public static NotificationsEnumDTO Convert(this Notifications notifications) =>
        (NotificationsEnumDTO)(Known(notifications, nameof(notifications)) + 1);

    public static Marketing Convert(this MarketingEnumDTO marketing) => (Marketing)(Known(marketing, nameof(marketing)) - 1);

    public static MarketingEnumDTO Convert(this Marketing marketing) => (MarketingEnumDTO)(Known(marketing, nameof(marketing)) + 1);

    public static RoomType Convert(this RoomTypeEnumDTO roomType) => (RoomType)(Known(roomType, nameof(roomType)) - 1);

    /// <summary>
    /// The backend's 4, for example, becomes 3, which is Emote.
    /// </summary>
    public static InventoryItemType Convert(this InventoryItemTypeDTO type) => (InventoryItemType)(Known(type, nameof(type)) - 1);

    public static PeriodLimit Convert(this PeriodLimitEnumDTO periodLimit) => (PeriodLimit)(Known(periodLimit, nameof(periodLimit)) - 1);

    public static ProgressionState Convert(this EventGoalProgressionStateDTO dto) => (ProgressionState)(Known(dto, nameof(dto)) - 1);

    /// <summary>
    /// Compares instead of shifting, because several states may fall together here: each defined
    /// value other than Claimed gives Unclaimed.
    /// </summary>
    public static RewardState Convert(this RewardStateEnumDTO dto) =>
        Known(dto, nameof(dto)) == (int)RewardStateEnumDTO.Claimed ? RewardState.Claimed : RewardState.Unclaimed;

    /// <summary>A random item of a type; null if there is none.</summary>
    public static UserInventoryItemData? SelectItemOfType(this IEnumerable<UserInventoryItemData> items, InventoryItemType type)
    {
        // The list is made once, so that the count and the index refer to the same matches. An
        // entry whose InventoryItem is null matches no type.
        var matching = items.Where(item => item.InventoryItem?.Type == type).ToList();
        // With three matches the index is 0, 1 or 2. The check for zero must come first, since an
        // empty list has no valid index.
        return matching.Count == 0 ? null : matching[Random.Shared.Next(matching.Count)];
    }

    /// <summary>
    /// Gives the number behind a defined value and throws for others, with the caller's parameter
    /// name in the exception. System.Convert is written in full because plain Convert means this
    /// class's own methods here.
    /// </summary>
    private static int Known<T>(T value, string name)
        where T : struct, Enum =>
        Enum.IsDefined(value) ? System.Convert.ToInt32(value) : throw new ArgumentOutOfRangeException(name, value, null);
}
