using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Access;

/// <summary>
/// Who runs the backend that the app uses, and what they offer. Screens show nothing that isn't offered here, and promise nothing of it.
/// </summary>
public sealed record Host
{
    /// <summary>For an app that has its backend within: there is nobody else to meet, and nothing leaves the device.</summary>
    public static readonly Host Alone = new() { IsAlone = true };

    public bool IsAlone { get; private init; }

    /// <summary>An e-mail address, or a page on the web, where people can write to them; null if there is none.</summary>
    public string? Contact { get; init; }

    /// <summary>Whether they write news to those who want some.</summary>
    public bool SendsNews { get; init; }

    /// <summary>Whether a forgotten password can be replaced, for which a letter is sent.</summary>
    public bool SendsLetters { get; init; }

    /// <summary>Their pages on the web, by the names that <see cref="HostDTO.Links"/> tells.</summary>
    public IReadOnlyDictionary<string, string> Links { get; init; } = new Dictionary<string, string>();

    public static Host Of(HostDTO? host) => new()
    {
        Contact = string.IsNullOrWhiteSpace(host?.Contact) ? null : host.Contact,
        SendsNews = host is { SendsNews: true },
        SendsLetters = host is { SendsLetters: true },
        Links = host?.Links ?? [],
    };
}
