namespace Tavorin.Zorvik.Service;

/// <summary>A request, over HTTP or within an app.</summary>
/// <param name="Method">The HTTP method.</param>
/// <param name="Server">Scheme, host and port, as the sender knows them.</param>
/// <param name="Path">The path, still escaped.</param>
/// <param name="Authorization">The value of the header "Authorization".</param>
/// <param name="ContentType">The content type of the body.</param>
/// <param name="Body">Empty if there is none.</param>
public sealed record Request(HttpMethod Method, string Server, string Path, string? Authorization, string? ContentType, byte[] Body)
{
    /// <summary>The network address of the sender; null within an app.</summary>
    public string? Sender { get; init; }

    /// <summary>Whether it comes from an app on the server's machine, and not through a proxy there.</summary>
    public bool IsFromHere { get; init; }

    /// <summary>
    /// Whether the sender's network address can get or send another picture. If too much is on the way, it can't. Within an app it can.
    /// </summary>
    public Func<bool> HasRoom { get; init; } = () => true;

    /// <summary>The query after the path, with its "?" and still escaped.</summary>
    public string Query { get; init; } = "";

    /// <summary>The value of the header <see cref="Configuration.FriendLinkHeader"/>.</summary>
    public string? FriendLink { get; init; }

    /// <summary>Whether it comes with a name and a password in place of a token.</summary>
    internal bool HasPassword => Authorization?.StartsWith("Basic ", StringComparison.OrdinalIgnoreCase) == true;

    /// <summary>Whether it changes nothing in the database. That is so for every GET, except those for tokens and codes.</summary>
    internal bool OnlyReads => Method == HttpMethod.Get && !Target.StartsWith("/auth/", StringComparison.Ordinal);

    internal string BasePath => Server + ZorvikRemoteConfig.ServicePath;

    /// <summary>The path below that of the service; empty if the request is not for it.</summary>
    internal string Target => Path.StartsWith(ZorvikRemoteConfig.ServicePath + "/", StringComparison.Ordinal)
        ? Path[ZorvikRemoteConfig.ServicePath.Length..]
        : "";
}

public sealed record Reply(int Status, string ContentType, byte[] Body)
{
    /// <summary>The answer to a network address that asks for much and reads none of it.</summary>
    public static readonly Reply Busy = Refusal.Busy.Reply;

    internal static Reply Json(int status, object? value) => new(status, "application/json", value is null ? [] : RecordJson.Write(value));
}
