namespace Tavorin.Zorvik.Backend.Model;

public sealed class GetApplicationInfoParamsDTO : TransferRecord
{
    public string? Platform { get; set; }
    public string? Version { get; set; }
}

/// <summary>The gatekeeper's answer to apps of some platforms and versions.</summary>
public sealed class ApplicationInfoDTO : TransferRecord
{
    public int Id { get; set; }
    public string? PlatformRegex { get; set; }
    public string? VersionRegex { get; set; }
    public ServerStatusEnumDTO ServerStatus { get; set; }
    public string? Message { get; set; }

    /// <summary>The backend's address; null if it is the one that the app already uses.</summary>
    public string? BasePath { get; set; }
    public string? Comment { get; set; }

    /// <summary>Feature flags with the values "true" and "false".</summary>
    public Dictionary<string, string>? Flags { get; set; }
    public HostDTO? Host { get; set; }
}

/// <summary>The operator of the backend. Each value may be missing.</summary>
public sealed class HostDTO : TransferRecord
{
    /// <summary>The names of the pages that apps show.</summary>
    public static readonly IReadOnlyList<string> LinkNames = ["facebook", "twitter", "instagram", "youtube", "website"];

    /// <summary>An e-mail address or a web page for questions to the operator.</summary>
    public string? Contact { get; set; }

    /// <summary>Whether the operator sends newsletters.</summary>
    public bool SendsNews { get; set; }

    /// <summary>Whether the backend can send e-mails, such as one for a forgotten password.</summary>
    public bool SendsLetters { get; set; }

    /// <summary>The operator's pages on the web, by <see cref="LinkNames"/>.</summary>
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
