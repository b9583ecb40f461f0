using System.ComponentModel.DataAnnotations;
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

public sealed class UserDTO : TransferRecord
{
    public long UserId { get; init; }
    public UserFlagsDTO? UserFlags { get; set; }
    public AssetDTO? ProfileImage { get; set; }
}

public sealed class UserFlagsDTO : TransferRecord
{
    public bool Enabled { get; set; }

    /// <summary>Whether the user has confirmed the e-mail address.</summary>
    public bool Activated { get; set; }

    /// <summary>Whether a new e-mail is needed to confirm the address: none could be sent, or its link has expired.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingDefault)] public bool NeedsLetter { get; set; }
}

public sealed class UserPreferencesDTO : TransferRecord
{
    public List<NotificationsEnumDTO>? EnabledNotifications { get; set; }
    public List<MarketingEnumDTO>? EnabledMarketing { get; set; }
}

public sealed class UserProfile1DTO : TransferRecord
{
    public string? Email { get; set; }
    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    public DateOnly DateOfBirth { get; set; }
    public UserFlagsDTO? UserFlags { get; set; }
    public UserCurrenciesDTO? UserCurrencies { get; set; }
    public long? RoomId { get; set; }
}

/// <summary>The profile that only the user can see.</summary>
public sealed class UserProfileDTO : TransferRecord
{
    public long UserId { get; init; }

    /// <summary>A text that stands for the user in links and files.</summary>
    public string? UserHash { get; init; }
    public string? DisplayName { get; set; }
    public bool Guest { get; set; }
    public AssetDTO? ProfileImage { get; set; }
    public ProfileImageStatusEnumDTO ProfileImageVerifiedStatus { get; set; }
    public UserStatusEnumDTO UserStatus { get; set; }
    public List<UserInventoryItemDTO>? UserInventoryItems { get; set; }
    public string? Email { get; set; }
    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    public DateOnly DateOfBirth { get; set; }
    public UserFlagsDTO? UserFlags { get; set; }
    public UserCurrenciesDTO? UserCurrencies { get; set; }

    /// <summary>The room that the user is in; null if there is none.</summary>
    public long? RoomId { get; set; }
}

/// <summary>The part of a user's profile that everyone can see.</summary>
public sealed class UserProfilePublicDTO : TransferRecord
{
    public long UserId { get; init; }
    public string? UserHash { get; init; }
    public string? DisplayName { get; set; }
    public bool Guest { get; set; }
    public AssetDTO? ProfileImage { get; set; }
    public ProfileImageStatusEnumDTO ProfileImageVerifiedStatus { get; set; }
    public UserStatusEnumDTO UserStatus { get; set; }
    public List<UserInventoryItemDTO>? UserInventoryItems { get; set; }
}

public sealed class UserStatsDTO : TransferRecord
{
    public long GameId { get; set; }
    public long Points { get; set; }
    public long Ranking { get; set; }
    public long GamesPlayed { get; set; }
}

public sealed class UserCurrenciesDTO : TransferRecord
{
    public int HardCoins { get; set; }
    public int SoftCoins { get; set; }
}

public sealed class SetAvatarParamsDTO : TransferRecord
{
    public long MediaId { get; set; }
}

public sealed class SetDisplayNameDTO : TransferRecord
{
    public string? DisplayName { get; set; }
}

public sealed class AvatarImageDTO : TransferRecord
{
    public long AvatarId { get; set; }
    public AssetSizeBundleDTO? AssetSizeBundle { get; set; }
}

public sealed class FileContextDTO : TransferRecord
{
    public string? Filename { get; set; }
}

/// <summary>Looks for a user by id or hash.</summary>
public sealed class FindUserParamsDTO : TransferRecord
{
    private const int ShortestText = 5;

    public FindUserParamsDTO(string freeText) => FreeText = Required(freeText);

    [JsonConstructor]
    internal FindUserParamsDTO()
    {
    }

    [MinLength(ShortestText, ErrorMessage = "Invalid value for FreeText, length must be greater than 5.")]
    public string? FreeText { get; set; }

    /// <summary>Makes a search from a text that the user has typed, or from a link. Null if it is too short to find a user.</summary>
    public static FindUserParamsDTO? For(string typed)
    {
        var text = typed.Trim();
        while (text.Length > 1 && text[0] == '#')
            text = text[1..];
        return text.Length < ShortestText ? null : new FindUserParamsDTO(text);
    }
}

/// <summary>A picture that is uploaded. It is sent as a form, together with its description.</summary>
public sealed record InlineObjectDTO(Stream? File, string? FileContext);

/// <summary>A push message that is sent to a topic as a test.</summary>
public sealed class InlineObject1DTO : TransferRecord
{
    public EventMessageEnumDTO Event { get; set; }

    [MaxLength(200, ErrorMessage = "Invalid value for Msg, length must be less than 200.")]
    [MinLength(1, ErrorMessage = "Invalid value for Msg, length must be greater than 1.")]
    public string? Msg { get; set; }
}

/// <summary>A push message that is sent to one device as a test.</summary>
public sealed class InlineObject2DTO : TransferRecord
{
    public EventMessageEnumDTO Event { get; set; }

    [MaxLength(200, ErrorMessage = "Invalid value for Msg, length must be less than 200.")]
    [MinLength(1, ErrorMessage = "Invalid value for Msg, length must be greater than 1.")]
    public string? Msg { get; set; }
}
