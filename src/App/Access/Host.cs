using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Access;

/// <summary>The people who run the backend, and what they offer to its users. Screens show only what is offered here.</summary>
public sealed record Host
{
    /// <summary>For an app with its backend within: it has no users on other devices, and sends nothing anywhere.</summary>
    public static readonly Host Alone = new() { IsAlone = true };

    public bool IsAlone { get; private init; }

    /// <summary>An e-mail address or a web page where users can write to the people who run the backend; null if there is none.</summary>
    public string? Contact { get; init; }

    /// <summary>Whether a newsletter is sent to users who want it.</summary>
    public bool SendsNews { get; init; }

    /// <summary>Whether the backend can send e-mails, such as to replace a forgotten password.</summary>
    public bool SendsLetters { get; init; }

    /// <summary>The web pages of the people who run the backend, by the names in <see cref="HostDTO.Links"/>.</summary>
    public IReadOnlyDictionary<string, string> Links { get; init; } = new Dictionary<string, string>();

    public static Host Of(HostDTO? host) => new()
    {
        Contact = string.IsNullOrWhiteSpace(host?.Contact) ? null : host.Contact,
        SendsNews = host is { SendsNews: true },
        SendsLetters = host is { SendsLetters: true },
        Links = host?.Links ?? [],
    };
}
