namespace Tavorin.Zorvik.Backend.Model;

public sealed class GetApplicationInfoParamsDTO : TransferRecord
{
    public string? Platform { get; set; }
    public string? Version { get; set; }
}

/// <summary>What the gatekeeper says to apps of some platforms and versions.</summary>
public sealed class ApplicationInfoDTO : TransferRecord
{
    public int Id { get; set; }
    public string? PlatformRegex { get; set; }
    public string? VersionRegex { get; set; }
    public ServerStatusEnumDTO ServerStatus { get; set; }
    public string? Message { get; set; }

    /// <summary>Where the backend is, if not where the app looks for it.</summary>
    public string? BasePath { get; set; }
    public string? Comment { get; set; }

    /// <summary>Switches features on and off, by the texts "true" and "false".</summary>
    public Dictionary<string, string>? Flags { get; set; }
}

public sealed class CreateApplicationInfoParamsDTO : TransferRecord
{
    public string? PlatformRegex { get; set; }
    public string? VersionRegex { get; set; }
    public int Priority { get; set; }
    public ServerStatusEnumDTO ServerStatus { get; set; }
    public string? Message { get; set; }
    public string? BasePath { get; set; }
    public string? Comment { get; set; }
    public Dictionary<string, string>? Flags { get; set; }
}
