using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>Whether this version of the app still works with the backend.</summary>
public sealed class AppClientCompatibilityDTO : TransferRecord
{
    public bool ApiRequiresClientUpdate { get; init; }
    public ClientOsEnumDTO ClientAppOs { get; set; }
    public string? ClientAppVersion { get; init; }
    public string? ApiRequiresClientUpdateToVersionMinimum { get; init; }
    public string? ApiRecommendsClientUpdateToVersionLatest { get; init; }
}

/// <summary>Sent by an app when it starts, comes back to the front or closes.</summary>
public sealed class AppInfoDTO : TransferRecord
{
    public string? Device { get; set; }
    public string? Os { get; set; }
    public string? Build { get; set; }
    public string? UserId { get; set; }
    [Secret] public string? DeviceToken { get; set; }
}

public sealed class EventAppFreezeParamsDTO : TransferRecord
{
    [Secret] public string? DeviceToken { get; set; }
}

/// <summary>An error in an app.</summary>
public sealed class AppLogMessageDTO : TransferRecord
{
    public AppLogMessageDTO(string msg, string? logLevel = null) => (Msg, LogLevel) = (Required(msg), logLevel ?? "error");

    [JsonConstructor]
    internal AppLogMessageDTO()
    {
    }

    public string? Msg { get; set; }
    public string? LogLevel { get; set; }
    public string? Device { get; set; }
    public string? Os { get; set; }
    public string? Build { get; set; }
    public string? UserId { get; set; }
    [Secret] public string? DeviceToken { get; set; }
}

public sealed class AppMessageDTO : TransferRecord
{
    public AppMessageDTO(string msg, string? logLevel = null) => (Msg, LogLevel) = (Required(msg), logLevel ?? "error");

    [JsonConstructor]
    internal AppMessageDTO()
    {
    }

    public string? Msg { get; set; }
    public string? LogLevel { get; set; }
}

/// <summary>A planned update, during which the backend can't be reached.</summary>
public sealed class PlannedUpdateDTO : TransferRecord
{
    public long Id { get; set; }
    public string? Info { get; set; }
    public DateTime UpdateStartDateUtc { get; set; }
}

/// <summary>A message that the app shows when it starts.</summary>
public sealed class StartupMessageDTO : TransferRecord
{
    public long Id { get; set; }
    public StartupMessageTypeDTO Type { get; set; }
    public string? Title { get; set; }
    public string? Message { get; set; }
    public DateTime Start { get; set; }
    public DateTime End { get; set; }
    public string? ImageUrl { get; set; }
    public string? MainButtonText { get; set; }
    public string? MainButtonLink { get; set; }
    public string? SecondaryButtonText { get; set; }
    public string? SecondaryButtonLink { get; set; }
    public bool HasCloseButton { get; set; }
    public bool IsOncePerInstall { get; set; }
}

/// <summary>A device that gets push messages.</summary>
public sealed class MessageDeviceTokenDTO : TransferRecord
{
    public MessageDeviceTokenDTO(string token) => Token = Required(token);

    [JsonConstructor]
    internal MessageDeviceTokenDTO()
    {
    }

    [Secret] public string? Token { get; set; }
    public string? DeviceDescription { get; set; }
}

public sealed class DeepLinkAppendableDataParamsDTO : TransferRecord
{
    public List<DeepLinkAppendableDataDTO>? DeepLinkAppendableDataList { get; set; }
}

public sealed class DeepLinkAppendableDataDTO : TransferRecord
{
    public string? DataKey { get; set; }
    public string? DataValue { get; set; }
}

public sealed class DeepLinkDTO : TransferRecord
{
    public string? DeepLinkUrl { get; set; }
}

/// <summary>The legal documents, with the versions that a user has agreed to.</summary>
public sealed class LegalDTO : TransferRecord
{
    public LegalDocDTO? Eula { get; set; }
    public LegalDocDTO? Privacy { get; set; }
}

public sealed class LegalDocDTO : TransferRecord
{
    public bool RequiresUserAgreement { get; init; }
    public string? CurrentVersionURL { get; init; }

    /// <summary>The version that the user has agreed to; 0 for none.</summary>
    public double SignedVersionNumber { get; init; }
    public double CurrentVersionNumber { get; init; }
}
