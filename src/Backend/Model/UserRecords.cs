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

    /// <summary>Whether the user has proved to read mail at the address given.</summary>
    public bool Activated { get; set; }

    /// <summary>Whether no letter is under way by which the user could do so: none could be sent, or its link is too old.</summary>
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

/// <summary>What only the users themselves may see of their account.</summary>
public sealed class UserProfileDTO : TransferRecord
{
    public long UserId { get; init; }

    /// <summary>Names the user in links and in files.</summary>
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

    /// <summary>The room that the user is in, if any.</summary>
    public long? RoomId { get; set; }
}

/// <summary>What everybody may see of a user.</summary>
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

    /// <summary>The search for what somebody typed or followed a link to; null if that is too short to mean anybody.</summary>
    public static FindUserParamsDTO? For(string typed)
    {
        var text = typed.Trim();
        while (text.Length > 1 && text[0] == '#')
            text = text[1..];
        return text.Length < ShortestText ? null : new FindUserParamsDTO(text);
    }
}

/// <summary>A picture on its way to the backend. It is sent as a form, with its description beside it.</summary>
public sealed record InlineObjectDTO(Stream? File, string? FileContext);

/// <summary>A push message to try out, sent to a topic.</summary>
public sealed class InlineObject1DTO : TransferRecord
{
    public EventMessageEnumDTO Event { get; set; }

    [MaxLength(200, ErrorMessage = "Invalid value for Msg, length must be less than 200.")]
    [MinLength(1, ErrorMessage = "Invalid value for Msg, length must be greater than 1.")]
    public string? Msg { get; set; }
}

/// <summary>A push message to try out, sent to one device.</summary>
public sealed class InlineObject2DTO : TransferRecord
{
    public EventMessageEnumDTO Event { get; set; }

    [MaxLength(200, ErrorMessage = "Invalid value for Msg, length must be less than 200.")]
    [MinLength(1, ErrorMessage = "Invalid value for Msg, length must be greater than 1.")]
    public string? Msg { get; set; }
}
