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
    public HostDTO? Host { get; set; }
}

/// <summary>What whoever runs the backend says of themselves. All of it may be missing.</summary>
public sealed class HostDTO : TransferRecord
{
    /// <summary>An e-mail address, or a page on the web, where people can write to them.</summary>
    public string? Contact { get; set; }

    /// <summary>Whether they write news to those who want some.</summary>
    public bool SendsNews { get; set; }

    /// <summary>Whether the backend can send letters, such as one for a forgotten password.</summary>
    public bool SendsLetters { get; set; }

    /// <summary>Their pages on the web, by the names "facebook", "twitter", "instagram", "youtube" and "website".</summary>
    public Dictionary<string, string>? Links { get; set; }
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
